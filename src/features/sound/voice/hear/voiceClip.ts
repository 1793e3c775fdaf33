import type { SttResult } from "./sttMessages";

/** The end of a recognition that listened while the user spoke. */
export interface RealtimeFinish {
  operationId: string;
  /** Null when the recording has to be uploaded instead. Never rejects. */
  result: Promise<SttResult | null>;
  cancel(): void;
}

/** One finished recording. */
export interface VoiceClip {
  uri: string;
  durationMs: number;
  /** Only when a live recognition ran along. */
  realtime?: RealtimeFinish;
}
