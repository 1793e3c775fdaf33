/*
 * Turns what the connected device tells right now into a night, and decides whether a screen gets
 * that one, the stored one or a merge of both. resolveSensorSleepNightDate finds the date first,
 * if need be with a trial build, and buildSleepNightFromSensor then makes the night under it.
 * resolveDisplaySleepNight drops a live night from before a history clear or from a device that
 * doesn't belong to the stored one, and leaves the choice to selectDisplaySleepNight.
 * getDisplaySleepWindow stands apart: it derives the minutes and the efficiency of a finished
 * night.
 */
import { asNumber } from "@/core/read";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { getSensorData, getSensorSourceRef } from "@/features/nights/devices/liveSensor";
import type { DeviceRef, LiveSensorSnapshot } from "@/features/nights/devices/types";
import { getPrimaryUserDeviceSync } from "@/features/nights/devices/userDevices";
import { findRepeatedNight } from "./deviceRingSleep";
import { nightAfterSleepHistoryClear } from "./historyBoundary";
import { analysisMetricValue, hasToldStages, isUsableAnalysisNight } from "./nightAnalysis";
import { getNightDateFromDate, isPlausibleNightDate } from "./nightDate";
import { phoneTimeZone } from "./nightStore";
import { findNightOfSleep } from "./sleepDating";
import {
  computeSleepScore,
  effectiveSleepDurationMinutes,
  normalizeSleepNightDuration,
  resolveSleepNightDateFromRingTimestamps,
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
} from "./sleepMinutes";
import { isDayNap, isOfEvening } from "./sleepSpan";
import type { NightDate, SleepNight, StageMetric, StoredNight } from "./types";

/**
 * One day: a start and an end further apart are not taken for one night's span.
 */
const LONGEST_SPAN_MINUTES = 1440;

export interface DisplaySleepWindow {
  asleepMinutes: number;
  awakeMinutes: number | null;
  /**
   * Null when neither a believable span nor stage minutes tell it.
   */
  inBedMinutes: number | null;
  hasStages: boolean;
  efficiencyPct: number | null;
}

/** The score a screen may show; a night that the user reported has none. */
export function getArchivedSleepScore(night: SleepNight): number | null {
  return night.primarySource === "user_self_report" ? null : (night.score ?? null);
}

export function getDisplaySleepWindow(night: SleepNight): DisplaySleepWindow {
  const asleepMinutes = effectiveSleepDurationMinutes(night);
  const isMeasured = night.primarySource !== "user_self_report";
  const hasStages = isMeasured && asleepMinutes > 0 && hasToldStages(night);
  const start = night.sleepStartTimeMs ?? 0;
  // A missing end makes this negative, so the comparison with asleepMinutes below rejects it.
  const span = ((night.sleepEndTimeMs ?? 0) - start) / 60_000;
  const awakeMinutes = hasStages ? analysisMetricValue(night, "wake") : null;
  // A span shorter than the sleep within it contradicts itself, so the time in bed then comes from
  // the stages alone.
  const spanCounts = isMeasured && start > 0 && span >= asleepMinutes && span <= LONGEST_SPAN_MINUTES;
  const told = awakeMinutes === null ? null : asleepMinutes + awakeMinutes;
  // A span from the first sleep to the last leaves out who lay awake before.
  const inBedMinutes = spanCounts ? Math.max(span, told ?? 0) : told;
  // A phone that hardly moved doesn't know how much of its time somebody slept.
  const knowsSleep = hasStages || night.primarySource !== "phone_motion";
  // With 420 minutes asleep, 30 awake and a span of 440, the time in bed is 450 and the efficiency
  // 93.3. A time in bed of null or 0 gives null, not a division by zero.
  const efficiencyPct = knowsSleep && asleepMinutes > 0 && inBedMinutes ? (100 * asleepMinutes) / inBedMinutes : null;
  return { asleepMinutes, awakeMinutes, inBedMinutes, hasStages, efficiencyPct };
}

/**
 * A missing id on either side makes this false, so two unknown devices never count as the same
 * one.
 */
const isSameDevice = (a: DeviceRef | null, b: Partial<DeviceRef> | null | undefined): boolean =>
  Boolean(a && b?.adapterId && b.deviceId) &&
  a?.adapterId === b?.adapterId &&
  normalizeBleMac(a?.deviceId) === normalizeBleMac(b?.deviceId);

/** The night that the connected device just told of, before synthesis has caught up; never stored. */
export function buildSleepNightFromSensor(
  snapshot: LiveSensorSnapshot,
  nightDate: NightDate = getNightDateFromDate(),
): StoredNight | null {
  // Keeps null apart from 0: recordedMetrics names a stage that was measured as 0, but not one
  // that the device left out. The sums below need plain numbers and use `stages`.
  const measured: Record<StageMetric, number | null> = {
    deepMinutes: snapshot.sleepDeepMinutes,
    lightMinutes: snapshot.sleepLightMinutes,
    remMinutes: snapshot.sleepRemMinutes,
    awakeMinutes: snapshot.sleepAwakeMinutes,
  };
  const stages = {
    deepMinutes: measured.deepMinutes ?? 0,
    lightMinutes: measured.lightMinutes ?? 0,
    remMinutes: measured.remMinutes ?? 0,
    awakeMinutes: measured.awakeMinutes ?? 0,
  };
  const durationMinutes = sanitizeSleepSummaryMinutes(snapshot.sleepTotalMinutes ?? 0, stages);
  // A missing time becomes undefined, not null, so that defined() can leave it out of a merge.
  const startMs = stageTimestampToMs(asNumber(snapshot.extra?.sleepStartTimeMs)) ?? undefined;
  const endMs = stageTimestampToMs(asNumber(snapshot.extra?.sleepEndTimeMs)) ?? undefined;
  const sleep = { startMs, endMs, minutes: durationMinutes };
  // A nap is judged in the time zone of the night that these times match, where there is one. The
  // evening check depends on nightDate, so the same snapshot can give a night under one date and
  // null under another.
  if (durationMinutes <= 0 || isDayNap(sleep, findNightOfSleep(sleep)?.timezone) || isOfEvening(sleep, nightDate))
    return null;
  const device = getSensorSourceRef();
  const asleep = stages.deepMinutes + stages.lightMinutes + stages.remMinutes;
  const recordedMetrics = (Object.keys(measured) as StageMetric[]).filter((key) => Number.isFinite(measured[key]));
  // A device that tells only a total gets a score of 0, since there are no stages to compute one
  // from.
  return {
    id: `sensor_${nightDate}`,
    nightDate,
    timezone: phoneTimeZone(),
    score: asleep > 0 ? computeSleepScore(durationMinutes, stages.deepMinutes, stages.remMinutes) : 0,
    durationMinutes,
    ...stages,
    sleepStartTimeMs: startMs,
    sleepEndTimeMs: endMs,
    primarySource: "device_sleep",
    confidence: "high",
    fieldSources: device ? { sleepStages: { ...device, role: "primary_sleep", recordedMetrics } } : {},
    contributingDevices: device ? [`${device.adapterId}:${device.deviceId}`] : [],
    synthesizedAt: new Date().toISOString(),
    version: 1,
  };
}

/** The date of the live night: that of the stored one when it is told again, also after a flight or without its times. */
export function resolveSensorSleepNightDate(
  snapshot: LiveSensorSnapshot,
  fallback: NightDate = getNightDateFromDate(),
): NightDate {
  const [start, end, day] = ["sleepStartTimeMs", "sleepEndTimeMs", "sleepDayMs"].map((field) =>
    stageTimestampToMs(asNumber(snapshot.extra?.[field])),
  );
  const isDated = (end ?? day ?? null) !== null;
  // Without an end or a day the snapshot can't date itself. A night built under the fallback date
  // then serves only for the comparison with the stored ones; if none comes of it, the search goes
  // by the times.
  const live = !isDated && buildSleepNightFromSensor(snapshot, fallback);
  const stored = live
    ? findRepeatedNight(getSensorSourceRef() ?? {}, { ...live, totalMinutes: live.durationMinutes })
    : findNightOfSleep({ startMs: start ?? undefined, endMs: end ?? undefined, minutes: 0 });
  if (stored) return stored.nightDate;
  const dated = isDated ? resolveSleepNightDateFromRingTimestamps(end ?? null, day ?? null, null) : fallback;
  // An implausible date gives way to the fallback, and an implausible fallback to the current
  // night date.
  return [dated, fallback].find((date) => isPlausibleNightDate(date)) ?? getNightDateFromDate();
}

const hasStageMinutes = (night: StoredNight) =>
  night.deepMinutes + night.lightMinutes + night.remMinutes + night.awakeMinutes > 0;

/** The better of the stored night and the one just read, or both merged. */
export function selectDisplaySleepNight(stored: StoredNight, sensor: StoredNight): StoredNight {
  // Night dates are year-month-day texts, so comparing them as text puts them in order of time.
  if (sensor.nightDate > stored.nightDate) return sensor;
  if (sensor.nightDate < stored.nightDate || !isUsableAnalysisNight(sensor)) return normalizeSleepNightDuration(stored);
  // The sensor's values win, but what it leaves undefined stays as stored.
  if (!isUsableAnalysisNight(stored)) return { ...stored, ...defined(sensor), id: stored.id };

  const isRing = stored.primarySource === "device_sleep";
  const isReport = ["device_radar_report", "device_pillow_ble"].includes(stored.primarySource);
  // A bed report stays as it is. A ring's night gives way only when it lacks stage minutes and the
  // sensor has some.
  if (isReport || (isRing && (hasStageMinutes(stored) || !hasStageMinutes(sensor)))) {
    return normalizeSleepNightDuration(stored);
  }
  // Details that the sensor lacks, such as latency or awakenings, survive only from a ring's
  // night: those of a phone or a user would not belong to the device's minutes. A ring's score of
  // 80 stays, one of 0 is replaced.
  return normalizeSleepNightDuration({
    ...stored,
    ...defined(sensor),
    id: stored.id,
    score: isRing && stored.score > 0 ? stored.score : sensor.score,
    sleepStartTimeMs: sensor.sleepStartTimeMs ?? (isRing ? stored.sleepStartTimeMs : undefined),
    sleepEndTimeMs: sensor.sleepEndTimeMs ?? (isRing ? stored.sleepEndTimeMs : undefined),
    sleepStages: isRing ? stored.sleepStages : undefined,
    latencyMinutes: isRing ? stored.latencyMinutes : undefined,
    awakenings: isRing ? stored.awakenings : undefined,
    fieldSources: { ...stored.fieldSources, ...sensor.fieldSources },
    contributingDevices: [...new Set([...stored.contributingDevices, ...sensor.contributingDevices])],
    synthesizedAt: stored.synthesizedAt,
    version: stored.version,
  });
}

/**
 * Spreading an object copies its undefined values too, and these would wipe stored ones. Null
 * passes.
 */
const defined = (night: StoredNight): Partial<StoredNight> =>
  Object.fromEntries(Object.entries(night).filter(([, value]) => value !== undefined));

/** True when what the live device says may stand for the stored night. */
function belongsTo(stored: StoredNight | null, device: DeviceRef | null): boolean {
  if (!device) return false;
  if (!stored || ["phone_motion", "user_self_report"].includes(stored.primarySource)) return true;
  const stages = stored.fieldSources?.sleepStages;
  // The device that gave the stored stages decides; a night that doesn't name it fully is held to
  // be the primary device's.
  return isSameDevice(device, stages?.adapterId && stages.deviceId ? stages : getPrimaryUserDeviceSync());
}

export function resolveDisplaySleepNight(
  stored: StoredNight | null,
  fallbackDate: NightDate = getNightDateFromDate(),
  onlyPrimaryDevice = false,
): StoredNight | null {
  const archived = stored && normalizeSleepNightDuration(stored);
  const device = getSensorSourceRef();
  // Stands before the snapshot is read, so another device's reading has no part in the answer.
  if (onlyPrimaryDevice && !isSameDevice(device, getPrimaryUserDeviceSync())) return archived;
  const snapshot = getSensorData();
  const sensor = buildSleepNightFromSensor(snapshot, resolveSensorSleepNightDate(snapshot, fallbackDate));
  if (!sensor || !nightAfterSleepHistoryClear(sensor) || !belongsTo(stored, device)) return archived;
  if (!stored) return sensor;
  // A start alone doesn't count as a date. An undated live night shows only when nothing is
  // stored, because its date may be just the fallback.
  const isDated =
    sensor.sleepEndTimeMs !== undefined || stageTimestampToMs(asNumber(snapshot.extra?.sleepDayMs)) !== null;
  return isDated ? selectDisplaySleepNight(stored, sensor) : archived;
}

/**
 * The live night by itself, without regard to a stored one or to which device is the primary one.
 */
export function getLiveRingSleepNight(): StoredNight | null {
  const snapshot = getSensorData();
  const night = buildSleepNightFromSensor(snapshot, resolveSensorSleepNightDate(snapshot));
  return night && nightAfterSleepHistoryClear(night) ? night : null;
}
