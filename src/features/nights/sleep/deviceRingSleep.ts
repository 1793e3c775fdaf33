import { asNumber, asText } from "@/core/read";
import { localMoment } from "@/core/time";
import type { DeviceRef, LiveSensorSnapshot } from "@/features/nights/devices/types";
import { currentUserDevices } from "@/features/nights/devices/userDevices";
import { comparableDeviceId } from "./ingest/observationKey";
import { byNightDate } from "./nightAnalysis";
import { getNightDateFromIso, isPlausibleNightDate } from "./nightDate";
import { getStoredNight, phoneTimeZone, storedNights } from "./nightStore";
import {
  getObservationsByType,
  getObservationsForNight,
  loadObservations,
  upsertObservationByKey,
} from "./observationStore";
import { isObjectiveNight } from "./reportMode";
import { type RingMinutes, ringSleepFingerprint } from "./ringSleepDate";
import { sanitizeSleepSummaryMinutes } from "./sleepMinutes";
import type { NightDate, SleepObservation, SleepStageEntry, StoredNight } from "./types";

/** The newest night that this very device delivered. */
export function getLatestDeviceSleepObservation({ adapterId, deviceId }: Partial<DeviceRef>): SleepObservation | null {
  if (!adapterId || !deviceId) return null;
  const id = comparableDeviceId(deviceId);
  return getObservationsByType("sleep_summary")
    .filter(
      ({ source }) => source.adapterId === adapterId && source.deviceId && comparableDeviceId(source.deviceId) === id,
    )
    .reduce<SleepObservation | null>(
      (newest, entry) => (newest && (newest.observedAt ?? "") >= (entry.observedAt ?? "") ? newest : entry),
      null,
    );
}

export async function loadLatestDeviceSleepObservation(ref: Partial<DeviceRef>): Promise<SleepObservation | null> {
  await loadObservations();
  return getLatestDeviceSleepObservation(ref);
}

function minutesOf({ payload }: SleepObservation) {
  const stages = {
    deepMinutes: asNumber(payload.deepMinutes) ?? 0,
    lightMinutes: asNumber(payload.lightMinutes) ?? 0,
    remMinutes: asNumber(payload.remMinutes) ?? 0,
    awakeMinutes: asNumber(payload.awakeMinutes) ?? 0,
  };
  return { stages, total: sanitizeSleepSummaryMinutes(asNumber(payload.totalMinutes) ?? 0, stages) };
}

export function sleepNightFromDeviceObservation(observation: SleepObservation): StoredNight {
  const { payload, source, observedAt, ingestedAt } = observation;
  const { stages, total } = minutesOf(observation);
  const device = comparableDeviceId(source.deviceId);
  const nightDate = isPlausibleNightDate(observation.nightDate)
    ? observation.nightDate
    : getNightDateFromIso(observedAt);
  const score = asNumber(payload.score) ?? 0;
  return {
    id: `device_${source.adapterId}_${device}_${nightDate}`,
    nightDate,
    timezone: phoneTimeZone(),
    score: score > 0 && score <= 100 ? score : 0,
    durationMinutes: total,
    ...stages,
    sleepStartTimeMs: asNumber(payload.sleepStartTimeMs),
    sleepEndTimeMs: asNumber(payload.sleepEndTimeMs),
    sleepStages: Array.isArray(payload.sleepStages) ? (payload.sleepStages as SleepStageEntry[]) : undefined,
    awakenings: asNumber(payload.awakenings),
    primarySource: "device_sleep",
    confidence: "high",
    fieldSources: {},
    contributingDevices: device ? [`${source.adapterId}:${device}`] : [],
    synthesizedAt: ingestedAt,
    version: 1,
  };
}

export async function getLatestDeviceSleepNight(ref: Partial<DeviceRef>): Promise<StoredNight | null> {
  const observation = await loadLatestDeviceSleepObservation(ref);
  return observation && sleepNightFromDeviceObservation(observation);
}

/** The stored night for the live view of a device that hasn't told one since the start. */
export function sensorSleepPatchFromObservation(observation: SleepObservation): Partial<LiveSensorSnapshot> | null {
  const { stages, total } = minutesOf(observation);
  if (total <= 0) return null;
  return {
    sleepTotalMinutes: total,
    sleepDeepMinutes: stages.deepMinutes,
    sleepLightMinutes: stages.lightMinutes,
    sleepRemMinutes: stages.remMinutes,
    sleepAwakeMinutes: stages.awakeMinutes,
  };
}

/** What is stored of this very device's nights, one for each date, oldest first. */
export function nightsToldBy({ adapterId, deviceId }: Partial<DeviceRef>): StoredNight[] {
  const id = comparableDeviceId(deviceId);
  const isMine = (ref: Partial<DeviceRef> | undefined) =>
    id !== "" && ref?.adapterId === adapterId && comparableDeviceId(ref?.deviceId) === id;
  const nights = storedNights().filter(({ fieldSources }) => isMine(fieldSources.sleepStages));
  const observed = getObservationsByType("sleep_summary").filter(({ source }) => isMine(source));
  const told = [...nights, ...observed.map(sleepNightFromDeviceObservation)];
  return [...new Map(told.map((night) => [night.nightDate, night])).values()].sort(byNightDate);
}

/** This date's night as the device tells it. Who only dozed off with it the evening before has slept since, unseen. */
export const nightToldBy = (device: Partial<DeviceRef>, date: NightDate): StoredNight | undefined =>
  nightsToldBy(device).find(
    ({ nightDate, sleepEndTimeMs = Number.POSITIVE_INFINITY }) =>
      nightDate === date && sleepEndTimeMs >= localMoment(date),
  );

/**
 * Whether any device has told this date's sleep, though another's word may hold. One that told only a pulse has not, nor has
 * the phone itself.
 */
export function isSleepTold(date: NightDate): boolean {
  const night = getStoredNight(date);
  const isHeld = isObjectiveNight(night) && night?.primarySource !== "phone_motion";
  return isHeld || currentUserDevices().some((device) => nightToldBy(device, date) !== undefined);
}

const readingOf = ({ adapterId, deviceId }: Partial<DeviceRef>, nightDate: NightDate): SleepObservation | undefined =>
  getObservationsForNight(nightDate).find(
    ({ type, source }) =>
      type === "sleep_summary" &&
      source.adapterId === adapterId &&
      comparableDeviceId(source.deviceId) === comparableDeviceId(deviceId),
  );

/** What the ring has told since that is no other night. */
const retellings = (observation: SleepObservation | undefined): string[] =>
  asText(observation?.payload.retold)?.split(" ") ?? [];
const MOST_RETELLINGS = 8;

/** Rings repeat their last night in every reading, mostly without its times: the stored night that this is. */
export function findRepeatedNight(device: Partial<DeviceRef>, told: RingMinutes): StoredNight | undefined {
  const newest = nightsToldBy(device).at(-1);
  if (!newest) return undefined;
  const known = [
    ringSleepFingerprint({ ...newest, totalMinutes: newest.durationMinutes }),
    ...retellings(readingOf(device, newest.nightDate)),
  ];
  return known.includes(ringSleepFingerprint(told)) ? newest : undefined;
}

/**
 * The night may have gone on since its times were told, or a nap have followed it. That is what the ring repeats now, also
 * after a night without the ring.
 */
export async function noteRetelling(device: Partial<DeviceRef>, told: RingMinutes): Promise<void> {
  const newest = nightsToldBy(device).at(-1);
  const known = newest && readingOf(device, newest.nightDate);
  if (!known || findRepeatedNight(device, told)) return;
  const payload = {
    ...known.payload,
    retold: [...retellings(known), ringSleepFingerprint(told)].slice(-MOST_RETELLINGS).join(" "),
  };
  await upsertObservationByKey(known.id, { ...known, payload });
}
