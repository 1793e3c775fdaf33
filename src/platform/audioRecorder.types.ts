/** One recording of the microphone into a file. Made, prepared, recorded, stopped and released, in this order. */
export interface AudioRecorder {
  /** Rejects when the phone has no microphone to give. */
  prepare(): Promise<void>;
  record(): void;
  stop(): Promise<void>;
  /** Gives the microphone back; the file stays. */
  release(): void;
  /** Where the file lies; null while that is not known. */
  uri(): string | null;
  /** 0 when unknown. */
  durationMs(): number;
  /** How loud it is now, in decibels below the loudest; null when unknown. */
  level(): number | null;
}
