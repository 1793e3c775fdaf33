/**
 * How a text is spoken, with callbacks for its start and its end.
 */
export interface SystemVoiceOptions {
  rate: number;
  pitch: number;
  onStart(): void;
  onDone(): void;
  onStopped(): void;
  onError(): void;
}
