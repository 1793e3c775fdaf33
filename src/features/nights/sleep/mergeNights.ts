import type { SleepNight } from "./types";

/** What a copy of a night knows beside the sleep itself: the user's answers, the snoring, the sounds. */
const BESIDE_SLEEP = [
  "userNote",
  "attributionTags",
  "subjectiveMood",
  "bedtimeBucket",
  "morningTags",
  "napMinutes",
  "caffeineAfter14",
  "checkInAt",
  "snoreMinutes",
  "snoreEvents",
  "pillowStopEvents",
  "pillowMoveEvents",
  "soundSummary",
] as const satisfies (keyof SleepNight)[];

const besideSleep = (night: SleepNight): Partial<SleepNight> =>
  Object.fromEntries(BESIDE_SLEEP.filter((field) => night[field] !== undefined).map((field) => [field, night[field]]));

const writtenAt = (night: SleepNight) => Date.parse(night.synthesizedAt) || 0;

function isNewer(night: SleepNight, other: SleepNight): boolean {
  const difference = writtenAt(night) - writtenAt(other);
  return difference > 0 || (difference === 0 && night.version > other.version);
}

/** Two copies of one night: the newer wins, but one without sleep never takes away the sleep that the other knows. */
export function mergeNight(local: SleepNight, incoming: SleepNight): SleepNight {
  const [hadSleep, hasSleep] = [local, incoming].map(({ durationMinutes }) => durationMinutes > 0);
  if (isNewer(incoming, local))
    return hadSleep && !hasSleep ? { ...local, ...besideSleep(incoming) } : { ...local, ...incoming };
  return hasSleep && !hadSleep ? { ...local, ...incoming, ...besideSleep(local) } : local;
}
