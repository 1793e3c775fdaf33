import { mean } from "@/core/mean";
import { twoDigits } from "@/core/time";

export { civilDaysBetween, rollCivilDays as addCivilDays } from "@/core/time";

/** Times of day as "HH:MM" and minutes of the day; what is no time is NaN, which no comparison accepts. */
const DAY = 1440;
const NOON = 720;

export const TIB_STEP_MIN = 15;

export function parseHm(text: string | null | undefined): number {
  const [, hour, minute] = /^\s*(\d{1,2}):(\d{2})\s*$/.exec(text ?? "") ?? [];
  const isTime = hour !== undefined && Number(hour) < 24 && Number(minute) < 60;
  return isTime ? Number(hour) * 60 + Number(minute) : Number.NaN;
}

export function formatHm(minutes: number): string {
  const minute = ((Math.round(minutes) % DAY) + DAY) % DAY;
  return [Math.floor(minute / 60), minute % 60].map(twoDigits).join(":");
}

export const addMinutesHm = (text: string | null | undefined, minutes: number): string =>
  formatHm(parseHm(text) + minutes);
export const roundTo15 = (minutes: number): number => Math.round(minutes / TIB_STEP_MIN) * TIB_STEP_MIN;

/** The start counts, the end does not; a range may run past midnight. Without two different ends it is empty. */
export function isWithinClockRange(text: string, start: string, end: string): boolean {
  const [at, from, to] = [parseHm(text), parseHm(start), parseHm(end)];
  if (from < to) return from <= at && at < to;
  return from > to && (at >= from || at < to);
}

export function timeInBedMinutes(bed: string | null | undefined, wake: string | null | undefined): number {
  const [from, to] = [parseHm(bed), parseHm(wake)];
  return to > from ? to - from : to - from + DAY;
}

/** How long before the wake anchor somebody goes to bed; a little after it counts as negative. */
export function bedLeadMinutes(bed: string | null | undefined, anchor: string | null | undefined): number {
  const lead = (parseHm(anchor) - parseHm(bed) + DAY) % DAY;
  return lead > 1200 ? lead - DAY : lead;
}

/** Bed times after midnight come after those of the evening. */
export const bedClockToEvening = (minute: number) => (minute < NOON ? minute + DAY : minute);

export function averageBedTime(times: (string | null | undefined)[]): string | null {
  const minutes = times.map(parseHm).filter((minute) => !Number.isNaN(minute));
  if (!minutes.length) return null;
  return formatHm(mean(minutes.map(bedClockToEvening)));
}
