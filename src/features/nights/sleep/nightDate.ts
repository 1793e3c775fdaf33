import { eveningDay, phoneDay, programmeDay, programmeNight } from "@/core/days";
import { civilDaysBetween, isCivilDate, twoDigits } from "@/core/time";
import type { NightDate } from "./types";

const OLDEST_PLAUSIBLE_DAYS = 123;
const asLabel = (month: string, day: string) => `${Number(month)}月${Number(day)}日`;

/** The calendar date in Shanghai, wherever the phone is. What the user calls last night is `getLastNightDate`. */
export const shanghaiToday = (at?: number): NightDate => programmeDay(at);

/** The programme's night, in progress or just ended. What the user calls tonight is `getTonightDate`. */
export const getSleepNightDate = (at?: number): NightDate => programmeNight(at);

export const getLastCompletedSleepNightDate = shanghaiToday;

/** The calendar date in the phone's own zone, which names nights by the time of a reading. */
export const getNightDateFromDate = (at?: number): NightDate => phoneDay(at);

/** The night that is surely over by the phone's own clock: until 04:00 the one that ended yesterday. */
export const getNightDateBeforeNow = (at?: number): NightDate => eveningDay(at);

export function getNightDateFromIso(iso: string): NightDate {
  const at = Date.parse(iso);
  return getNightDateFromDate(Number.isNaN(at) ? undefined : at);
}

/** From tomorrow back to 123 days ago; anything else is a device's broken clock. */
export function isPlausibleNightDate(nightDate: string, now?: number): boolean {
  if (!isCivilDate(nightDate)) return false;
  const age = civilDaysBetween(nightDate, getNightDateFromDate(now));
  return age >= -1 && age <= OLDEST_PLAUSIBLE_DAYS;
}

export function formatNightDateLabel(nightDate: string): string {
  const [, month = "", day = ""] = nightDate.split("-");
  return isCivilDate(nightDate) ? asLabel(month, day) : nightDate;
}

export const nightDateToLegacyDate = (nightDate: string): string =>
  isCivilDate(nightDate) ? nightDate.slice(5) : nightDate;

/** MM-DD with the given year in front; a text of another form comes back unchanged. */
export function legacyDateToNightDate(date: string, year = new Date().getFullYear()): string {
  const [, month, day] = /^(\d{1,2})-(\d{1,2})$/.exec(date) ?? [];
  if (!month || !day || Number(month) < 1 || Number(month) > 12 || Number(day) < 1 || Number(day) > 31) return date;
  return `${year}-${twoDigits(month)}-${twoDigits(day)}`;
}

export function formatLegacyRecordDate(date: string, year?: number): string {
  if (/^\d{4}-\d{2}-\d{2}$/.test(date)) return formatNightDateLabel(date);
  const nightDate = legacyDateToNightDate(date, year);
  if (isPlausibleNightDate(nightDate)) return formatNightDateLabel(nightDate);
  const [, month, day] = /^(\d{1,2})-(\d{1,2})$/.exec(date) ?? [];
  return month && day ? asLabel(month, day) : date;
}
