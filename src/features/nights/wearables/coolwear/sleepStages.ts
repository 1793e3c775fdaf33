import { MINUTE_MS } from "@/core/time";
import { stageTimestampToMs } from "@/features/nights/sleep/sleepMinutes";

interface Stage {
  /** Epoch seconds, from some devices milliseconds. */
  timestamp: number;
  status: number;
}

/** No stage lasts longer: what follows is another sleep. */
const LONGEST_MS = 240 * MINUTE_MS;
const FIRST_MILLISECOND_TIMESTAMP = 1e12;

const inMs = ({ timestamp }: Stage) => (timestamp > FIRST_MILLISECOND_TIMESTAMP ? timestamp : timestamp * 1000);

/** How long a night was whose length the device doesn't tell. */
export function estimateSleepMinutesFromStages(stages: readonly Stage[] | undefined): number | undefined {
  if (!stages?.length) return undefined;
  const times = stages.map(inMs).sort((a, b) => a - b);
  const minutes = times.slice(1).map((time, place) => {
    const gap = time - (times[place] as number);
    return gap <= LONGEST_MS ? Math.max(1, Math.round(gap / MINUTE_MS)) : 1;
  });
  return minutes.reduce((sum, part) => sum + part, 0) || 1;
}

/** When the last sleep among these began and ended; nothing where the device's clock was never set. */
export function spanOfLastSleep(stages: readonly Stage[] = []) {
  const times = stages.map(({ timestamp }) => stageTimestampToMs(timestamp)).filter((time) => time !== null);
  times.sort((a, b) => b - a);
  const [end] = times;
  if (end === undefined) return {};
  const gap = times.findIndex((time, place) => time - (times[place + 1] ?? -Infinity) > LONGEST_MS);
  return { sleepStartTimeMs: times[gap], sleepEndTimeMs: end };
}
