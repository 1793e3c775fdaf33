import { createLog } from "@/core/log";

/** What a feature adds to the first tab beyond its pages. */
export interface HomeJoin {
  /** Runs whenever home comes into view, as the tasks' own checks do. */
  onVisit?: () => unknown;
  /** What tonight's ritual says of itself once it has begun. */
  ritualLabel?: () => string;
}

const log = createLog("home");
const joined: HomeJoin[] = [];

/** At the start of the app. */
export const registerHomeJoin = (part: HomeJoin): void => void joined.push(part);

export const tonightsRitual = (): string => joined.find(({ ritualLabel }) => ritualLabel)?.ritualLabel?.() ?? "";

let isRunning = false;

/** A visit that begins while the last one's work still runs adds none. */
export async function runHomeVisit(): Promise<void> {
  if (isRunning) return;
  isRunning = true;
  for (const { onVisit } of joined) {
    try {
      await onVisit?.();
    } catch (failure) {
      log.warn("a visit's work failed", failure);
    }
  }
  isRunning = false;
}
