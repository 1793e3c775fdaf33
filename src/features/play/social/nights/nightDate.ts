import { isCivilDate, localClock, localMoment, rollCivilDays, twoDigits } from "@/core/time";

const NOON = 12 * 60;

interface NightDateOptions {
  /** The day from which a year is guessed; today when it is left out or invalid. */
  referenceDate?: Date;
  knownNightDates?: readonly string[];
}

/** The one form of a night's date, YYYY-MM-DD; of a month and day the year is that of a known night, or guessed. */
export function toCanonicalNightDate(text: unknown, options: NightDateOptions = {}): string | null {
  if (typeof text !== "string") return null;
  if (/^\d{4}-\d{2}-\d{2}$/.test(text)) return isCivilDate(text) ? text : null;
  const [, month = "", day = ""] = /^(\d{1,2})-(\d{1,2})$/.exec(text) ?? [];
  const ending = `${twoDigits(month)}-${twoDigits(day)}`;
  if (!isCivilDate(`2000-${ending}`)) return null;
  const { referenceDate, knownNightDates = [] } = options;
  const given = referenceDate?.getTime() ?? Number.NaN;
  const reference = Number.isNaN(given) ? Date.now() : given;
  const distance = (date: string) => Math.abs(localMoment(date, NOON) - reference);
  const known = knownNightDates.filter((date) => /^\d{4}-\d{2}-\d{2}$/.test(date) && date.endsWith(`-${ending}`));
  if (known.length) return known.reduce((best, date) => (distance(date) < distance(best) ? date : best));
  const today = localClock(reference).date;
  let year = Number(today.slice(0, 4));
  // A date more than a day ahead is last year's.
  if (`${year}-${ending}` > rollCivilDays(today, 1)) year -= 1;
  while (year >= 1970 && !isCivilDate(`${year}-${ending}`)) year -= 1;
  return year >= 1970 ? `${year}-${ending}` : null;
}
