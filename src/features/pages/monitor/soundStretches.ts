import { MINUTE_MS } from "@/core/time";
import type { RecordingType, SleepRecording } from "@/features/sound/sleepMonitor";

/** Sounds of one kind that followed each other: an hour of snoring is one thing to hear, not a hundred and twenty. */
export interface SoundStretch {
  id: string;
  type: RecordingType;
  startedAt: number;
  endedAt: number;
  /** In the order in which they were heard. */
  recordings: SleepRecording[];
}

const LONGEST_PAUSE_MS = 2 * MINUTE_MS;

/** Newest first, as the recordings come. */
export function joinStretches(recordings: readonly SleepRecording[]): SoundStretch[] {
  const stretches: SoundStretch[] = [];
  for (const recording of recordings) {
    const endedAt = Date.parse(recording.timestamp);
    const startedAt = endedAt - recording.durationMillis;
    const later = stretches.at(-1);
    if (later?.type === recording.type && later.startedAt - endedAt <= LONGEST_PAUSE_MS) {
      later.startedAt = startedAt;
      later.recordings.unshift(recording);
    } else {
      stretches.push({ id: recording.id, type: recording.type, startedAt, endedAt, recordings: [recording] });
    }
  }
  return stretches;
}
