import { localClock, localMoment, rollCivilDays } from "@/core/time";

/** A time of day by the phone's own clock. */
export interface TimeOfDay {
  hour: number;
  minute: number;
}

/** The date on which the clock shows this time next. */
export function nextDateOf({ hour, minute }: TimeOfDay, now = Date.now()): string {
  const clock = localClock(now);
  return clock.hour * 60 + clock.minute < hour * 60 + minute ? clock.date : rollCivilDays(clock.date, 1);
}

export const momentOn = (date: string, { hour, minute }: TimeOfDay): number => localMoment(date, hour * 60 + minute);

const LATE = 22;
const EARLY = 6;
/** Somebody who looks at the phone now should be asleep: what has time waits for the morning. */
export function isSleepTime(now = Date.now()): boolean {
  const { hour } = localClock(now);
  return hour >= LATE || hour < EARLY;
}
