import { isAccountDataResetting } from "@/core/accountReset";
import { randomBase36 } from "@/core/ids";
import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { historyStorage, nightAfterSleepHistoryClear } from "./historyBoundary";
import { byNightDate, SLEEP_BUSINESS_ZONE } from "./nightAnalysis";
import { getNightDateFromDate, isPlausibleNightDate } from "./nightDate";
import { normalizeSleepNightDuration } from "./sleepMinutes";
import type { NightDate, SleepNight } from "./types";

const MOST_NIGHTS = 120;

export const phoneTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone || SLEEP_BUSINESS_ZONE;

/** A night from storage or from the cloud; what lacks a date is none. Unknown fields are carried along. */
function readNight(value: unknown): SleepNight | undefined {
  const stored = asRecord(value);
  const nightDate = asText(stored?.nightDate);
  if (!stored || !nightDate) return undefined;
  const minutes = (field: string) => asNumber(stored[field]) ?? 0;
  return {
    ...(stored as unknown as SleepNight),
    nightDate,
    id: asText(stored.id) ?? `night_${nightDate}`,
    timezone: asText(stored.timezone) ?? SLEEP_BUSINESS_ZONE,
    score: minutes("score"),
    durationMinutes: minutes("durationMinutes"),
    deepMinutes: minutes("deepMinutes"),
    lightMinutes: minutes("lightMinutes"),
    remMinutes: minutes("remMinutes"),
    awakeMinutes: minutes("awakeMinutes"),
    fieldSources: asRecord(stored.fieldSources) ?? {},
    contributingDevices: Array.isArray(stored.contributingDevices) ? stored.contributingDevices.map(String) : [],
    synthesizedAt: asText(stored.synthesizedAt) ?? "",
    version: minutes("version"),
  };
}

const mayStay = (night: SleepNight) => isPlausibleNightDate(night.nightDate) && nightAfterSleepHistoryClear(night);

/** Any list of nights from outside: only those that may be in the store, oldest first. */
function readNights(value: unknown): SleepNight[] | undefined {
  if (!Array.isArray(value)) return undefined;
  return value
    .map(readNight)
    .filter((night) => night !== undefined)
    .filter(mayStay)
    .sort(byNightDate);
}

const nights = createStoredState<SleepNight[]>({
  key: "@velmo_sleep_nights",
  storage: historyStorage,
  follows: "account",
  syncDomain: "sleep_nights",
  empty: () => [],
  decode: readNights,
  migrate(list) {
    const normalized = list.map(normalizeSleepNightDuration);
    return normalized.some((night, index) => night !== list[index]) ? normalized : list;
  },
});

/** The loaded list itself, which is another one after every change: for readers that keep what they worked out. */
export const currentNights = (): readonly SleepNight[] => nights.get();
export const loadSleepNights = (): Promise<SleepNight[]> => nights.load();
export const getSleepNightsSync = (): SleepNight[] => [...nights.get()];
export const getSleepNight = (nightDate: NightDate): SleepNight | null =>
  nights.get().find((night) => night.nightDate === nightDate) ?? null;
export const getLastSleepNight = (): SleepNight | null => nights.get().at(-1) ?? null;
export const getRecentSleepNights = (count: number): SleepNight[] => nights.get().slice(-Math.max(1, count));
export const resetSleepNightsMemory = () => nights.forget();
export const drainSleepNightPersistence = () => nights.drain();

/** Writes what is still unwritten; false while the phone keeps a night only in memory. */
export const areSleepNightsSaved = (): Promise<boolean> => nights.change((list) => list);

export const clearSleepNights = (): Promise<boolean> => nights.change(() => [], { push: false });

function withNight(list: readonly SleepNight[], night: SleepNight): SleepNight[] {
  const others = list.filter(({ nightDate }) => nightDate !== night.nightDate);
  return [...others, night].sort(byNightDate).slice(-MOST_NIGHTS);
}

/**
 * Lays the fields that `input` names over the stored night of its date; a field named without a value is cleared.
 * Answers null when the night may not or could not be stored.
 */
export async function upsertSleepNight(input: Partial<SleepNight>): Promise<SleepNight | null> {
  if (isAccountDataResetting()) return null;
  await nights.load();
  const nightDate = input.nightDate || getNightDateFromDate();
  const newId = `night_${Date.now()}_${randomBase36(6)}`;
  const synthesizedAt = input.synthesizedAt ?? new Date().toISOString();
  const merge = (list: readonly SleepNight[]): SleepNight => {
    const stored = list.find((night) => night.nightDate === nightDate);
    return {
      ...(stored ?? emptyNight(nightDate)),
      ...input,
      nightDate,
      id: input.id ?? stored?.id ?? newId,
      version: stored ? Math.max(stored.version ?? 0, input.version ?? 0) + 1 : (input.version ?? 1),
      timezone: input.timezone ?? phoneTimeZone(),
      synthesizedAt,
    };
  };
  if (!nightAfterSleepHistoryClear(merge(nights.get()))) return null;
  const isStored = await nights.change((list) => withNight(list, merge(list)));
  return isStored ? getSleepNight(nightDate) : null;
}

const emptyNight = (nightDate: NightDate): SleepNight => ({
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

const writtenAt = (night: SleepNight) => Date.parse(night.synthesizedAt) || 0;

/** True when the night from the cloud is the newer one of the same date. */
function isNewer(incoming: SleepNight, local: SleepNight): boolean {
  const difference = writtenAt(incoming) - writtenAt(local);
  return difference > 0 || (difference === 0 && incoming.version > local.version);
}

export async function applySleepNightsFromSync(pulled: unknown): Promise<void> {
  await nights.load();
  const incoming = readNights(pulled);
  if (!incoming) return;
  await nights.change(
    (list) =>
      incoming.reduce((merged, night) => {
        const local = merged.find(({ nightDate }) => nightDate === night.nightDate);
        if (local && !isNewer(night, local)) return merged;
        return withNight(merged, normalizeSleepNightDuration({ ...local, ...night }));
      }, list),
    { push: false },
  );
}

/** Older installs made nights from their row history; the first real device night replaces them. */
export async function purgeMigratedDemoNights(): Promise<void> {
  await nights.load();
  await nights.change((list) => {
    const hasDeviceNight = list.some(({ primarySource }) => primarySource === "device_sleep");
    const kept = list.filter(({ id }) => !id.startsWith("migrated_"));
    return hasDeviceNight && kept.length < list.length ? kept : list;
  });
}
