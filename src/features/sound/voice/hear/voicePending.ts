/** What still stands between a recording and the message that it becomes. */
export interface VoicePending {
  durationMs: number;
  status: "queued" | "transcribing" | "ready" | "confirm" | "failed";
  transcript?: string;
  confirmReason?: "transcript_disagreement" | "short_transcript" | "context_changed" | "chat_busy";
  retryable?: boolean;
  error?: string;
}
