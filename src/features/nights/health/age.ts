import { DAY_MS } from "@/core/time";

const LONGEST_MS = 180 * DAY_MS;

/**
 * Whether a measurement or an ECG of this time is told of. What seems older, or still to come, stays stored: it may be the
 * phone's clock that is wrong today.
 */
export function isOfAge(at: number, now = Date.now()): boolean {
  return at >= now - LONGEST_MS && at <= now + DAY_MS;
}
