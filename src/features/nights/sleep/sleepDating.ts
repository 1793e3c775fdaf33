import { dateInZone } from "./nightAnalysis";
import { getNightDateFromDate } from "./nightDate";
import { getStoredNight, storedNights } from "./nightStore";
import { overlap, type SleepSpan, sleepOfNight } from "./sleepSpan";
import type { NightDate, StoredNight } from "./types";

/**
 * The stored night of this very sleep. Devices tell of a night again for days, also after a flight, when the phone's own
 * calendar would give it the date of the night before.
 */
export const findNightOfSleep = (sleep: SleepSpan): StoredNight | undefined =>
  storedNights().find(
    (night) =>
      sleep.endMs !== undefined &&
      overlap(sleep, sleepOfNight(night)) &&
      dateInZone(sleep.endMs, night.timezone) === night.nightDate,
  );

/** Under which date a sleep is filed, and by whose clock where that isn't the phone's. */
export type FiledUnder = { nightDate: NightDate; timezone?: string };

/**
 * For a sleep that ended on `own` by the phone's calendar. Where another sleep holds that date, this one is from before a
 * flight as well: it is dated by the clock by which the other was slept, but never tomorrow.
 */
export function fileSleep(sleep: SleepSpan, own: NightDate): FiledUnder {
  const known = findNightOfSleep(sleep);
  if (known) return { nightDate: known.nightDate };
  const holder = getStoredNight(own);
  const isAnother = holder && overlap(sleep, sleepOfNight(holder)) === false;
  const there = isAnother && sleep.endMs !== undefined && dateInZone(sleep.endMs, holder.timezone);
  const isElsewhere = there && there !== own && there <= getNightDateFromDate();
  return isElsewhere ? { nightDate: there, timezone: holder.timezone } : { nightDate: own };
}
