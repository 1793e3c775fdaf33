import { twoDigits } from "@/core/time";
/** A shorter touch is no recording. */
export const MIN_HOLD_MS = 280;
/** A recording ends by itself. */
export const MAX_RECORD_MS = 55_000;
/** From here the clock counts down. */
export const COUNTDOWN_FROM_MS = 45_000;

const QUIETEST_DB = -55;

/** How long a recording has run; 0 when its start is unknown or lies ahead. */
export function getRecordingDurationMs(startedAt: number, now = Date.now()): number {
  const isMeasurable = Number.isFinite(startedAt) && startedAt > 0 && Number.isFinite(now);
  return isMeasurable ? Math.max(0, now - startedAt) : 0;
}

export const isRecordingTooShort = (startedAt: number, now = Date.now()): boolean =>
  getRecordingDurationMs(startedAt, now) < MIN_HOLD_MS;

/** Whether a recognised text is too thin to be sent without asking: one character, or only hesitation. */
export function isClearlyUncertainTranscript(transcript: string): boolean {
  const words = transcript.replace(/[\s，。！？、,.!?]/g, "");
  return words.length <= 1 || /^[嗯啊哦呃额]+$/.test(words);
}

export function recordingClockLabel(elapsedMs: number): string {
  const elapsed = Math.max(0, elapsedMs);
  if (elapsed >= COUNTDOWN_FROM_MS) {
    return `还可以说 ${Math.max(0, Math.ceil((MAX_RECORD_MS - elapsed) / 1000))} 秒`;
  }
  return `0:${twoDigits(Math.floor(elapsed / 1000))}`;
}

/** How much of the meter is lit, from 0 to 1. */
export function meteringToLevel(decibels: number | null): number {
  if (decibels === null || !Number.isFinite(decibels)) return 0;
  return Math.min(1, Math.max(0, (decibels - QUIETEST_DB) / -QUIETEST_DB));
}

export const voiceDurationLabel = (durationMs: number): string => `${Math.max(1, Math.round(durationMs / 1000))}″`;
