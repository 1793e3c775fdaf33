import { isAccountDataResetting } from "@/core/accountReset";
import { randomBase36 } from "@/core/ids";
import { asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { historyStorage, recordAfterSleepHistoryClear } from "./historyBoundary";
import type { NightDate, ObservationType, SleepObservation } from "./types";

export const SLEEP_OBSERVATIONS_KEY = "@velmo_sleep_observations";
const MOST_OBSERVATIONS = 500;

export type NewObservation = Omit<SleepObservation, "id" | "ingestedAt"> & Partial<SleepObservation>;

const mayStay = ({ nightDate, observedAt }: SleepObservation) =>
  recordAfterSleepHistoryClear(nightDate, Date.parse(observedAt));

function readObservation(value: unknown): SleepObservation | undefined {
  const stored = asRecord(value);
  const isWhole =
    asText(stored?.id) && asText(stored?.nightDate) && asText(asRecord(stored?.source)?.kind) && asText(stored?.type);
  return isWhole ? ({ ...stored, payload: asRecord(stored?.payload) ?? {} } as unknown as SleepObservation) : undefined;
}

/** Newest first, by the time they came in. */
export const observations = createStoredState<SleepObservation[]>({
  key: SLEEP_OBSERVATIONS_KEY,
  storage: historyStorage,
  follows: "account",
  empty: () => [],
  decode: (stored) =>
    Array.isArray(stored)
      ? stored
          .map(readObservation)
          .filter((observation) => observation !== undefined)
          .filter(mayStay)
      : undefined,
});

export const loadObservations = (): Promise<SleepObservation[]> => observations.load();
export const getObservationsSync = (): SleepObservation[] => [...observations.get()];
export const getObservationsForNight = (nightDate: NightDate): SleepObservation[] =>
  observations.get().filter((observation) => observation.nightDate === nightDate);
export const getObservationsByType = (type: ObservationType): SleepObservation[] =>
  observations.get().filter((observation) => observation.type === type);
export const resetObservationsMemory = () => observations.forget();
export const drainSleepObservationPersistence = () => observations.drain();
/** Writes what is still unwritten; false while the phone keeps an observation only in memory. */
export const areObservationsSaved = (): Promise<boolean> => observations.change((list) => list);

const isLiveVital = ({ id, type }: SleepObservation) => type === "vital" && !id.startsWith("sleep_vital:");
/** What devices send by the minute and no night is built from. */
const isLive = (observation: SleepObservation) => observation.type === "bed_presence" || isLiveVital(observation);

/** The oldest make room, live readings before the nights, which would be gone within the hour. */
function withinLimit(list: SleepObservation[]): SleepObservation[] {
  if (list.length <= MOST_OBSERVATIONS) return list;
  const spare = list.findLastIndex(isLive);
  return list.filter((_, index) => index !== (spare > 0 ? spare : list.length - 1));
}

/** Stores the observation unless it is older than a clear of the history; the caller gets it back completed in any case. */
async function store(input: NewObservation, id: string): Promise<SleepObservation> {
  const observation: SleepObservation = { ingestedAt: new Date().toISOString(), ...input, id };
  await observations.load();
  if (isAccountDataResetting() || !mayStay(observation)) return observation;
  await observations.change(
    (list) =>
      list.some((entry) => entry.id === id)
        ? list.map((entry) => (entry.id === id ? observation : entry))
        : withinLimit([observation, ...list]),
    // The whole list is half a megabyte: a heart rate goes to the disk with whatever comes next.
    { waits: isLiveVital(observation) },
  );
  return observation;
}

export const addObservation = (input: NewObservation): Promise<SleepObservation> =>
  store(input, input.id ?? `obs_${Date.now()}_${randomBase36(6)}`);

/** Replaces the observation with the same key where it stands. */
export const upsertObservationByKey = (key: string, input: NewObservation): Promise<SleepObservation> =>
  store(input, key);

/** An early ring reported this very sleep for nights in a drawer. */
const isFalseRingSleep = ({ type, source, payload }: SleepObservation) =>
  type === "sleep_summary" &&
  source.adapterId === "coolwear-ring" &&
  payload.totalMinutes === 66 &&
  payload.deepMinutes === 1;

export async function removeLegacyBk06FalseSleep(): Promise<number> {
  const found = (await observations.load()).filter(isFalseRingSleep).length;
  if (found) await observations.change((list) => list.filter((entry) => !isFalseRingSleep(entry)));
  return found;
}
