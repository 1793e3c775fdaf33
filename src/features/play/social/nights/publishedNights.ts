/*
 * Keeps the account's list of shared nights, each a date with the moment it was marked. Reads and
 * marks both go through `loadPublishedNights`, which loads the sleep nights before the stored
 * list, because dates without a year are completed from them. A new mark is also passed on to the
 * squad and to the notices.
 */
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { isCivilDate } from "@/core/time";
import type { ShownStore } from "@/core/useStored";
import { rescheduleDiscoverNotifications } from "@/features/mind/notices/discoverNotices";
import { getSleepNightsSync, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { getPerson } from "@/features/user/account/insightScope";
import { kv } from "@/platform/kv";
import { recordSquadUserCheckIn } from "../squad/squadStore";
import { toCanonicalNightDate } from "./nightDate";

export interface PublishedNight {
  nightDate: string;
  /** ISO */
  publishedAt: string;
}

/**
 * Reads without waiting, so it knows the nights only once `loadSleepNights` has run.
 */
const knownNightDates = () => getSleepNightsSync().map(({ nightDate }) => nightDate);
const canonical = (date: string) => toCanonicalNightDate(date, { knownNightDates: knownNightDates() });

const readNight = (stored: unknown): PublishedNight | undefined => {
  // A stored bare date is no record, so the default takes the stored value itself: "05-12" becomes
  // that date with an empty `publishedAt`, which `bringUpToDate` fills in.
  const { nightDate = stored, publishedAt } = asRecord(stored) ?? {};
  return typeof nightDate === "string" ? { nightDate, publishedAt: asText(publishedAt) ?? "" } : undefined;
};

const isWhole = ({ nightDate, publishedAt }: PublishedNight) => isCivilDate(nightDate) && publishedAt !== "";
/**
 * Of several marks for one night, the one nearest the front stays.
 */
const isFirst = ({ nightDate }: PublishedNight, index: number, nights: readonly PublishedNight[]) =>
  nights.findIndex((night) => night.nightDate === nightDate) === index;

/** Earlier versions kept bare dates, some of them without their year. */
function bringUpToDate(nights: readonly PublishedNight[]): readonly PublishedNight[] {
  if (nights.every(isWhole) && nights.every(isFirst)) return nights;
  const now = new Date().toISOString();
  return nights
    .flatMap(({ nightDate: date, publishedAt }) => {
      // A missing year is guessed from when the mark was made, not from today. If no known night
      // ends in 12-31, a "12-31" published on 2 January 2024 becomes 2023-12-31. Dates that can't
      // be read are dropped, and duplicates are filtered last, since two spellings may turn out to
      // be one night.
      const referenceDate = new Date(publishedAt || now);
      const nightDate = toCanonicalNightDate(date, { referenceDate, knownNightDates: knownNightDates() });
      return nightDate ? { nightDate, publishedAt: publishedAt || now } : [];
    })
    .filter(isFirst);
}

const store = createStoredState<readonly PublishedNight[]>({
  key: "@velmo_discover_published_nights",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, readNight),
  migrate: bringUpToDate,
});

/** The nights that the user has shared, the newest mark first. The years of old marks come from the nights that are known. */
export async function loadPublishedNights(): Promise<readonly PublishedNight[]> {
  // Has to come first: `store.load` may run `bringUpToDate`, which looks up the known nights
  // without waiting.
  await loadSleepNights();
  return store.load();
}

/** For `useStored`. */
export const publishedNights: ShownStore<readonly PublishedNight[]> = { ...store, load: loadPublishedNights };

const holds = (nights: readonly PublishedNight[], date: string) => nights.some(({ nightDate }) => nightDate === date);

/** `date` as YYYY-MM-DD, or as a month and day. */
export async function isNightPublishedOnDiscover(date: string): Promise<boolean> {
  const nights = await loadPublishedNights();
  const nightDate = canonical(date);
  return nightDate !== null && holds(nights, nightDate);
}

/** Tells the circle and the notices too, also of a night that was marked before. Answers whether the mark is kept. */
export async function markNightPublishedOnDiscover(date: string): Promise<boolean> {
  // Taken before the wait and compared after it; if the account changes meanwhile, the mark would
  // land in another person's list.
  const owner = getPerson();
  await loadPublishedNights();
  if (owner !== getPerson()) return false;
  const nightDate = canonical(date);
  if (!nightDate) return false;
  const mark = { nightDate, publishedAt: new Date().toISOString() };
  // A night already marked keeps its first `publishedAt` and its place; a new one goes to the
  // front.
  const isKept = store.change((nights) => (holds(nights, nightDate) ? nights : [mark, ...nights]));
  void recordSquadUserCheckIn(nightDate);
  // Neither follow-up is awaited, and a failure here is swallowed: the answer speaks of the stored
  // mark alone.
  void rescheduleDiscoverNotifications().catch(() => undefined);
  return isKept;
}
