import { isAccountDataResetting } from "@/core/accountReset";
import { randomBase36 } from "@/core/ids";
import { type ChangeOptions, createStoredState } from "@/core/storedState";
import { isCivilDate, momentAfter } from "@/core/time";
import { historyStorage, nightAfterSleepHistoryClear } from "./historyBoundary";
import { mergeNights } from "./mergeNights";
import { byNightDate, SLEEP_BUSINESS_ZONE } from "./nightAnalysis";
import { isPlausibleNightDate } from "./nightDate";
import { readNight } from "./readNight";
import { normalizeSleepNightDuration } from "./sleepMinutes";
import { toldNight } from "./toldNight";
import type { NightDate, NightUpdate, SleepNight, StoredNight } from "./types";

export const SLEEP_NIGHTS_KEY = "@velmo_sleep_nights";
const MOST_NIGHTS = 120;

export const phoneTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone || SLEEP_BUSINESS_ZONE;

/** Any list of nights from outside that a clear of the history lets in, oldest first. */
function readNights(value: unknown): StoredNight[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return value
    .map(readNight)
    .filter((night) => night !== undefined)
    .filter(nightAfterSleepHistoryClear)
    .sort(byNightDate);
}

const isPlausible = ({ nightDate }: StoredNight) => isPlausibleNightDate(nightDate);

interface History {
  shown: StoredNight[];
  /** Nights of dates that can't be: they stay stored, for it may be the phone's clock that is wrong today. */
  hidden: StoredNight[];
}

const divide = (nights: readonly StoredNight[]): History => ({
  shown: nights.filter(isPlausible),
  hidden: nights.filter((night) => !isPlausible(night)),
});

/** The newest nights, one for each date. */
function everyNight({ shown, hidden }: History): StoredNight[] {
  const byDate = new Map([...hidden, ...shown].map((night) => [night.nightDate, night]));
  return [...byDate.values()].sort(byNightDate).slice(-MOST_NIGHTS);
}

const history = createStoredState<History>({
  key: SLEEP_NIGHTS_KEY,
  storage: historyStorage,
  follows: "account",
  syncDomain: "sleep_nights",
  empty: () => ({ shown: [], hidden: [] }),
  decode(stored) {
    const list = readNights(stored);
    // A stored list of which no night can be read is no empty one.
    const isDamaged = Array.isArray(stored) && stored.length > 0 && !stored.some(readNight);
    return isDamaged ? undefined : list && divide(list);
  },
  migrate(stored) {
    const shown = stored.shown.map(normalizeSleepNightDuration);
    return shown.some((night, index) => night !== stored.shown[index]) ? { ...stored, shown } : stored;
  },
  encode: everyNight,
});

const change = (update: (list: StoredNight[]) => StoredNight[], options?: ChangeOptions): Promise<boolean> =>
  history.change((current) => {
    const shown = update(current.shown);
    return shown === current.shown ? current : { ...current, shown };
  }, options);

/** The nights as they were measured, for who files and compares them. All others tell of them, by what follows. */
export const storedNights = (): readonly StoredNight[] => history.get().shown;
export const getStoredNight = (nightDate: NightDate): StoredNight | null =>
  storedNights().find((night) => night.nightDate === nightDate) ?? null;

const toldLists = new WeakMap<readonly StoredNight[], readonly SleepNight[]>();

/** The same list until a night changes: for readers that keep what they worked out. */
export function currentNights(): readonly SleepNight[] {
  const stored = storedNights();
  const nights = toldLists.get(stored) ?? stored.map(toldNight);
  toldLists.set(stored, nights);
  return nights;
}

export async function loadSleepNights(): Promise<SleepNight[]> {
  await history.load();
  return getSleepNightsSync();
}
export const getSleepNightsForSync = async (): Promise<StoredNight[]> => everyNight(await history.load());
export const getSleepNightsSync = (): SleepNight[] => [...currentNights()];
export const getSleepNight = (nightDate: NightDate): SleepNight | null =>
  currentNights().find((night) => night.nightDate === nightDate) ?? null;
export const getLastSleepNight = (): SleepNight | null => currentNights().at(-1) ?? null;
export const getRecentSleepNights = (count: number): SleepNight[] => currentNights().slice(-Math.max(1, count));
export const resetSleepNightsMemory = () => history.forget();
export const drainSleepNightPersistence = () => history.drain();

/** Writes what is still unwritten; false while the phone keeps a night only in memory. */
export const areSleepNightsSaved = (): Promise<boolean> => change((list) => list);

/** Takes out what came in while the clear of the history was lifted. */
export const dropClearedNights = (): Promise<boolean> =>
  history.change(
    ({ shown, hidden }) => ({
      shown: shown.filter(nightAfterSleepHistoryClear),
      hidden: hidden.filter(nightAfterSleepHistoryClear),
    }),
    { push: false },
  );

function withNight(list: readonly StoredNight[], night: StoredNight): StoredNight[] {
  const others = list.filter(({ nightDate }) => nightDate !== night.nightDate);
  return [...others, night].sort(byNightDate).slice(-MOST_NIGHTS);
}

/** When the night's sleep was told. A check-in alone tells none, and makes nothing older that was told before it. */
export const sleepToldAt = (night: StoredNight | null | undefined): string | undefined =>
  night && night.durationMinutes > 0 ? night.synthesizedAt : undefined;

/**
 * Lays the fields that `input` names over the stored night of its date; a field named without a value is cleared.
 * Answers null when the night may not or could not be stored.
 */
export async function upsertSleepNight(input: NightUpdate): Promise<SleepNight | null> {
  if (isAccountDataResetting()) return null;
  await history.load();
  const { nightDate } = input;
  const newId = `night_${Date.now()}_${randomBase36(6)}`;
  const synthesizedAt = input.synthesizedAt ?? new Date().toISOString();
  const merge = (list: readonly StoredNight[]): StoredNight => {
    const stored = list.find((night) => night.nightDate === nightDate);
    return {
      ...(stored ?? emptyNight(nightDate)),
      ...input,
      nightDate,
      id: input.id ?? stored?.id ?? newId,
      version: stored ? Math.max(stored.version ?? 0, input.version ?? 0) + 1 : (input.version ?? 1),
      timezone: input.timezone ?? phoneTimeZone(),
      // The new copy is later than the old one, though another phone's clock ran ahead: the old one would win again.
      synthesizedAt:
        stored && stored.synthesizedAt !== synthesizedAt
          ? momentAfter([sleepToldAt(stored)], Date.parse(synthesizedAt))
          : synthesizedAt,
    };
  };
  if (!nightAfterSleepHistoryClear(merge(storedNights()))) return null;
  const isStored = await change((list) => withNight(list, merge(list)));
  return isStored ? getSleepNight(nightDate) : null;
}

const emptyNight = (nightDate: NightDate): StoredNight => ({
  id: "",
  nightDate,
  timezone: "",
  score: 0,
  durationMinutes: 0,
  deepMinutes: 0,
  lightMinutes: 0,
  remMinutes: 0,
  awakeMinutes: 0,
  primarySource: "user_self_report",
  confidence: "low",
  fieldSources: {},
  contributingDevices: [],
  synthesizedAt: "",
  version: 0,
});

/**
 * Answers whether the phone now knows more than the cloud. Fails when the nights could not be stored: the cloud's copy
 * must then come again before anything is sent over it.
 */
export async function applySleepNightsFromSync(pulled: unknown): Promise<boolean> {
  await history.load();
  const incoming = readNights(pulled)?.filter(({ nightDate }) => isCivilDate(nightDate));
  if (!incoming) return false;
  let isAhead = false;
  const isStored = await history.change(
    (current) => {
      const merged = mergeNights(everyNight(current), incoming, MOST_NIGHTS);
      isAhead = merged.isAhead;
      return merged.isChanged ? divide(merged.nights.map(normalizeSleepNightDuration)) : current;
    },
    { push: false },
  );
  if (!isStored) throw new Error("sleep nights not stored");
  return isAhead;
}

/** Older installs made nights from their row history; the first real device night replaces them. */
export async function purgeMigratedDemoNights(): Promise<void> {
  await history.load();
  await change((list) => {
    const kept = list.filter(({ id }) => !id.startsWith("migrated_"));
    const hasDeviceNight = kept.some(({ primarySource }) => primarySource === "device_sleep");
    return hasDeviceNight && kept.length < list.length ? kept : list;
  });
}
