export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

/** China keeps one time zone without summer time, so its clock is a fixed distance from UTC. */
const SHANGHAI_OFFSET_MS = 8 * HOUR_MS;

export interface ClockReading {
  /** YYYY-MM-DD */
  date: string;
  hour: number;
  minute: number;
}

export const twoDigits = (value: number | string) => String(value).padStart(2, "0");
const printDate = (year: number, month: number, day: number) =>
  `${String(year).padStart(4, "0")}-${twoDigits(month)}-${twoDigits(day)}`;

/** The UTC+8 wall clock at a moment, whatever the phone's own zone is. */
export function shanghaiClock(at: number = Date.now()): ClockReading {
  const shifted = new Date(at + SHANGHAI_OFFSET_MS);
  return { date: utcDate(shifted.getTime()), hour: shifted.getUTCHours(), minute: shifted.getUTCMinutes() };
}

/** The wall clock of the phone's own zone. */
export function localClock(at: number = Date.now()): ClockReading {
  const moment = new Date(at);
  return {
    date: printDate(moment.getFullYear(), moment.getMonth() + 1, moment.getDate()),
    hour: moment.getHours(),
    minute: moment.getMinutes(),
  };
}

/** HH:MM on the phone's clock. */
export function clockText(at: number): string {
  const { hour, minute } = localClock(at);
  return `${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** The moment at which the phone's clock shows this date and time of day. */
export function localMoment(date: string, minuteOfDay = 0): number {
  const [year = Number.NaN, month = 1, day = 1] = date.split("-").map(Number);
  return new Date(year, month - 1, day, 0, minuteOfDay).getTime();
}

/** A time as servers and devices write it, by the phone's clock unless it names its zone: ISO, or with a blank for the T. */
export function parseTimeText(text: unknown): number | null {
  const at = typeof text === "string" ? Date.parse(text.trim().replace(" ", "T")) : Number.NaN;
  return Number.isNaN(at) ? null : at;
}

/** The UTC calendar date of a moment. */
export function utcDate(at: number = Date.now()): string {
  const moment = new Date(at);
  return printDate(moment.getUTCFullYear(), moment.getUTCMonth() + 1, moment.getUTCDate());
}

/** The moment at which a UTC+8 clock shows this date and time of day. */
export function shanghaiMoment(date: string, minuteOfDay = 0): number {
  return civilDayNumber(date) * DAY_MS - SHANGHAI_OFFSET_MS + minuteOfDay * MINUTE_MS;
}

/** Days since 1970-01-01; parts out of range roll over, a missing month or day counts as 1. */
export function civilDayNumber(date: string): number {
  const [year = Number.NaN, month = 1, day = 1] = date.split("-").map(Number);
  return Math.floor(Date.UTC(year, month - 1, day) / DAY_MS);
}

/** True for a YYYY-MM-DD text that names a day of the calendar. */
export function isCivilDate(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && utcDate(civilDayNumber(text) * DAY_MS) === text;
}

/** The date some days later; a date out of range rolls over instead of failing. */
export function rollCivilDays(date: string, days: number): string {
  return utcDate((civilDayNumber(date) + days) * DAY_MS);
}

/** The date some days later, or "" when `date` names no day of the calendar. */
export function shiftCivilDate(date: string, days: number): string {
  return isCivilDate(date) ? rollCivilDays(date, days) : "";
}

/** Whole days from one date to another (negative when `to` is earlier). */
export function civilDaysBetween(from: string, to: string): number {
  return civilDayNumber(to) - civilDayNumber(from);
}

/** The present, or the moment after the latest of these: what replaces them counts as newer, though a clock ran ahead. */
export function momentAfter(earlier: readonly (string | undefined)[], now = Date.now()): string {
  return new Date(Math.max(now, ...earlier.map((time) => (Date.parse(time ?? "") || 0) + 1))).toISOString();
}
