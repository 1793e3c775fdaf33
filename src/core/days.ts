import { localClock, rollCivilDays, shanghaiClock, utcDate } from "./time";

/*
 * Several days are "today", each for its reason. Who counts by one asks for it by the name that says whose it is; with a
 * moment, they answer that moment's. All are dates, YYYY-MM-DD.
 */

const DAWN = 4;
const NOON = 12;

/** One for all gardens and the server, wherever they are: UTC's. In China it begins at eight, when the night has fed the plants. */
export const gardenDay = (at?: number): string => utcDate(at);

/** The tasks are proposed, and their sounds counted, by the garden's day: an evening with them isn't cut in two at midnight. */
export const taskDay = (at?: number): string => utcDate(at);

/** What a day may earn is counted by the server's account, in Shanghai. */
export const energyDay = (at?: number): string => shanghaiClock(at).date;

/** The six-week programme counts by the day in Shanghai, as its server does; so do the mornings on which Velmo comes back to something. */
export const programmeDay = (at?: number): string => shanghaiClock(at).date;

/** The programme's night in progress, named by the date on which it ends in Shanghai: until noon today's, from noon on tomorrow's. */
export function programmeNight(at?: number): string {
  const { date, hour } = shanghaiClock(at);
  return hour < NOON ? date : rollCivilDays(date, 1);
}

/** What the user reads on his phone: nights, dreams and notices bear it. */
export const phoneDay = (at?: number): string => localClock(at).date;

/** Who is awake at three still lives in the evening before: until 04:00 it is yesterday's. */
export function eveningDay(at?: number): string {
  const { date, hour } = localClock(at);
  return hour < DAWN ? rollCivilDays(date, -1) : date;
}

/** A night bears the date on which it ends: until noon tonight's is today's, from noon on tomorrow's. */
export function tonightsDay(at?: number): string {
  const { date, hour } = localClock(at);
  return hour < NOON ? date : rollCivilDays(date, 1);
}
