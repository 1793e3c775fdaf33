import { singleFlight } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { momentAfter } from "@/core/time";
import { pickDeviceForRole } from "@/features/nights/devices/roles";
import { type DeviceRoleRef, PRIMARY_ROLES } from "@/features/nights/devices/types";
import { getDeviceRoleRegistry } from "@/features/nights/devices/userDevices";
import { composeNight } from "./composeNight";
import { isOfSounds } from "./mergeNights";
import { areSleepNightsSaved, getStoredNight, loadSleepNights, sleepToldAt, upsertSleepNight } from "./nightStore";
import { areObservationsSaved, getObservationsForNight, loadObservations } from "./observationStore";
import { reloadSleepConsumption } from "./sleepRecords";
import { toldNight } from "./toldNight";
import type { NightDate, SleepNight, StoredNight } from "./types";

const changedNights = createEmitter<[SleepNight]>();
/** Called with every night that synthesis has stored anew. */
export const subscribeSynthesizedNights = changedNights.subscribe;

type NightSounds = Pick<StoredNight, "soundSummary"> & { tags: string[] };
let readNightSounds: (nightDate: NightDate) => Promise<NightSounds | null> = async () => null;

/** Who played the night's sounds tells of them here. */
export function registerNightSounds(read: typeof readNightSounds): void {
  readNightSounds = read;
}

function soundFields({ soundSummary, tags }: NightSounds, stored: StoredNight | null): Partial<StoredNight> {
  const others = (stored?.attributionTags ?? []).filter((tag) => !isOfSounds(tag));
  return { soundSummary, attributionTags: [...others, ...tags] };
}

/** What tells two syntheses of one night apart: everything but when and how often it was written. */
function content({
  id: _id,
  synthesizedAt: _at,
  version: _version,
  timezone: _zone,
  ...rest
}: Partial<StoredNight>): string {
  const entries = Object.entries(rest).filter(([, value]) => value !== undefined);
  return JSON.stringify(entries.sort(([a], [b]) => (a < b ? -1 : 1)));
}

/** Tells one sleep from another. */
const SLEEP = ["primarySource", "durationMinutes", "sleepStartTimeMs", "sleepEndTimeMs"] as const;

/** The night as stored, and whether this run changed it. */
async function rebuildNight(nightDate: NightDate, registry: DeviceRoleRef[]) {
  const observations = getObservationsForNight(nightDate);
  // A night without its observations would fall back to older ones at the next synthesis.
  if (!observations.length || !(await areObservationsSaved())) return null;
  await loadSleepNights();
  const sounds = await readNightSounds(nightDate).catch(() => null);
  const stored = getStoredNight(nightDate);
  const composed = composeNight(nightDate, observations, registry, stored);
  if (!composed) return null;
  const fields = { ...composed, ...(sounds && soundFields(sounds, stored)) };
  if (stored && content({ ...stored, ...fields }) === content(stored)) {
    // The stored night may stand in memory alone, because an earlier write failed.
    return (await areSleepNightsSaved()) ? { night: toldNight(stored), changed: false } : null;
  }
  // The night is as old as the reading of its sleep, whatever else came in since: what was told later on another phone
  // holds. Another sleep is later than the one that it replaces, or another phone's older copy could win.
  const reading = observations.find(({ id }) => id === fields.fieldSources?.sleepStages?.observationId);
  const toldAt = Date.parse(reading?.ingestedAt ?? stored?.synthesizedAt ?? "") || Date.now();
  const isSameSleep = SLEEP.every((field) => !(field in fields) || fields[field] === stored?.[field]);
  const isStillNewest = isSameSleep && stored && Date.parse(stored.synthesizedAt) >= toldAt;
  const synthesizedAt = isStillNewest ? stored.synthesizedAt : momentAfter([sleepToldAt(stored)], toldAt);
  const night = await upsertSleepNight({ ...fields, nightDate, synthesizedAt });
  return night && { night, changed: true };
}

/** Builds the stored night of a date from its observations; null when there was nothing to store. */
export async function synthesizeNight(nightDate: NightDate, registry: DeviceRoleRef[]): Promise<SleepNight | null> {
  const result = await rebuildNight(nightDate, registry);
  if (result?.changed) {
    await reloadSleepConsumption();
    changedNights.emit(result.night);
  }
  return result?.night ?? null;
}

export const synthesizeNightForDate = async (nightDate: NightDate): Promise<SleepNight | null> =>
  synthesizeNight(nightDate, await getDeviceRoleRegistry());

async function rebuildObservedNights(registry: DeviceRoleRef[]): Promise<void> {
  const dates = new Set((await loadObservations()).map(({ nightDate }) => nightDate).filter(Boolean));
  const changed: SleepNight[] = [];
  for (const nightDate of [...dates].sort()) {
    const result = await rebuildNight(nightDate, registry);
    if (result?.changed) changed.push(result.night);
  }
  if (!changed.length) return;
  await reloadSleepConsumption();
  for (const night of changed) changedNights.emit(night);
}

const mainDevices = (registry: DeviceRoleRef[]): string =>
  PRIMARY_ROLES.map((role) => pickDeviceForRole(registry, role))
    .map((device) => device && `${device.adapterId}:${device.deviceId}`)
    .join();

/** The main devices by which every night was last built: each connect changes the list, but hardly ever these. */
let builtFor: string | undefined;

/**
 * After changes of the device list: every observed night again when a main role changed hands, the screens told once. So
 * they are at each start, too: the app may have ended between a reading and its night.
 */
export const resynthesizeObservationNights = singleFlight(async (): Promise<void> => {
  for (;;) {
    const registry = await getDeviceRoleRegistry();
    const wanted = mainDevices(registry);
    if (wanted === builtFor) return;
    await rebuildObservedNights(registry);
    builtFor = wanted;
  }
});
