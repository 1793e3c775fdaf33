/*
 * Fetches a bed's sleep summary and stores it among the user's nights where it belongs there. A
 * night from before the bed was bound is dropped first; the rest is stored only if it is readable,
 * comes from the main bed, and both account and consent still allow it. A finished last night also
 * gets a morning mark. The morning call takes the same path, but only while that night is still
 * owed. A failed request reaches the caller of fetchBedNight, whereas a failure to store is only
 * logged.
 */
import { createLog } from "@/core/log";
import { asNumber, asText } from "@/core/read";
import { parseTimeText } from "@/core/time";
import { normalizeIotSn } from "@/features/nights/beds/qelCatalog";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import { writeMorningMark } from "@/features/nights/deviceCore/nights/morningMarks";
import { owesLastNight, UP_FOR_GOOD_MS } from "@/features/nights/deviceCore/nights/morningSync";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import type { DeviceRef } from "@/features/nights/devices/types";
import { getDeviceForRole } from "@/features/nights/devices/userDevices";
import { ingestRingSleepSummary, type RingSleepSummary } from "@/features/nights/sleep/ingest/nights";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate, isPlausibleNightDate } from "@/features/nights/sleep/nightDate";
import { getSleepNight, getSleepNightsSync, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { computeSleepScore, sanitizeSleepSummaryMinutes } from "@/features/nights/sleep/sleepMinutes";
import type { NightDate } from "@/features/nights/sleep/types";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import { fetchMyIotDevices, fetchSleepSummary, type IotSleepSummary } from "./qel/iotApi";

const log = createLog("bedNights");

const positive = (value: unknown): number | undefined => {
  const number = asNumber(value);
  return number !== undefined && number > 0 ? number : undefined;
};

const timeOf = (text: unknown): number | undefined => parseTimeText(text) ?? undefined;

/** A bed that knows no stages gives them as 0: the night then has none. */
function stagesOf(summary: IotSleepSummary) {
  const [deepMinutes = 0, remMinutes = 0] = [asNumber(summary.deepMinutes), asNumber(summary.remMinutes)];
  // One of the two is enough: 0 deep and 40 REM minutes keep all stages, the 0 included.
  if (deepMinutes <= 0 && remMinutes <= 0) return null;
  const [lightMinutes, awakeMinutes] = [asNumber(summary.lightMinutes), asNumber(summary.awakeMinutes)];
  return { deepMinutes, lightMinutes, remMinutes, awakeMinutes };
}

/** Null for a night without sleep, or without a date that can be true. */
export function readBedNight(summary: IotSleepSummary): (RingSleepSummary & { nightDate: NightDate }) | null {
  const { nightDate } = summary;
  const stages = stagesOf(summary);
  const totalMinutes = sanitizeSleepSummaryMinutes(asNumber(summary.durationMinutes), stages ?? {});
  if (totalMinutes <= 0 || !isPlausibleNightDate(asText(nightDate) ?? "")) return null;
  // The end also gives `date`, written in UTC: 06:52 on the 8th in Shanghai becomes 22:52 on the
  // 7th. That is why `nightDate` is handed on beside it.
  const [startMs, endMs] = [timeOf(summary.sleepStart), timeOf(summary.sleepEnd)];
  return {
    date: endMs === undefined ? nightDate : new Date(endMs).toISOString(),
    nightDate,
    totalMinutes,
    ...stages,
    score: stages ? computeSleepScore(totalMinutes, stages.deepMinutes, stages.remMinutes) : 0,
    heartRate: positive(summary.avgHeartRate),
    breathRate: positive(summary.avgBreathRate),
    awakenings: asNumber(summary.awakenings),
    sleepStartTimeMs: startMs,
    sleepEndTimeMs: endMs,
  };
}

/** The bed that the user's nights come from; any other may have measured who lies beside him. */
async function findMainBed(): Promise<DeviceRef | null> {
  const device = await getDeviceForRole("primary_sleep");
  return device && isQelMqttAdapter(device.adapterId) ? device : null;
}

async function keep(sn: string, summary: IotSleepSummary, isSameAccount: () => boolean): Promise<void> {
  // Consent and nights are loaded up front because the checks below read them without waiting.
  const [bed] = await Promise.all([findMainBed(), loadPrivacyConsent(), loadSleepNights()]);
  const night = readBedNight(summary);
  const isMain = bed !== null && normalizeIotSn(bed.deviceId) === normalizeIotSn(sn);
  // The account is checked after the loading, during which the user may have changed.
  if (!night || !isMain || !isSameAccount() || !mayStoreDeviceNight()) return;
  await ingestRingSleepSummary({ ...night, adapterId: bed.adapterId, deviceId: bed.deviceId });
  // Without a known end the difference is NaN and the comparison false, so such a night never
  // counts as whole.
  const isWhole = Date.now() - (night.sleepEndTimeMs ?? Number.NaN) >= UP_FOR_GOOD_MS;
  // Reading the night back makes sure that it was really stored before it is marked as done.
  const isLast = night.nightDate === getNightDateFromDate() && getSleepNight(night.nightDate) !== null;
  if (isWhole && isLast && isSameAccount()) await writeMorningMark(bed);
}

/** The bed has told this account of that night or an earlier one. */
async function isKnownBed(sn: string, nightDate: NightDate): Promise<boolean> {
  await loadSleepNights();
  // Cuts at the first colon only, since a device's id may hold colons itself. Without a colon
  // indexOf gives -1, and the whole text is compared.
  const isBed = (device: string) => normalizeIotSn(device.slice(device.indexOf(":") + 1)) === normalizeIotSn(sn);
  return getSleepNightsSync().some((night) => night.nightDate <= nightDate && night.contributingDevices.some(isBed));
}

/** A bed that has changed hands still knows how its former owner slept. Fails when the server can't say. */
async function isFormerOwners(sn: string, { nightDate, sleepEnd }: IotSleepSummary): Promise<boolean> {
  // Asked first, so that a user who binds the same bed anew keeps its nights, and the list of beds
  // needn't be fetched.
  if (await isKnownBed(sn, nightDate)) return false;
  const bed = (await fetchMyIotDevices({ strict: true })).find(
    (device) => normalizeIotSn(device.sn) === normalizeIotSn(sn),
  );
  const boundAt = timeOf(bed?.boundAt);
  // A night that ended at 06:52 is the former owner's if the bed was bound at 07:30. Without a
  // known end the date itself counts, as midnight UTC; without a time of binding the night is let
  // through.
  return boundAt !== undefined && (timeOf(sleepEnd) ?? Date.parse(nightDate)) < boundAt;
}

/** What the server makes of a bed's night, which also joins the user's nights. Fails when the server can't say. */
export async function fetchBedNight(sn: string, nightDate = getLastNightDate()): Promise<IotSleepSummary | null> {
  // Taken before the first wait, so that it stands for the account that asked.
  const isSameAccount = holdAccount();
  const summary = await fetchSleepSummary(sn, nightDate, { strict: true });
  if (summary && (await isFormerOwners(sn, summary))) return null;
  if (summary && isSameAccount()) {
    // A failure to store doesn't cost the caller the summary, which is returned below even when
    // the night wasn't kept.
    await keep(sn, summary, isSameAccount).catch((failure) => log.warn("not kept", nightDate, failure));
  }
  return summary;
}

/** In the morning, until the night is there whole. Never fails. */
export async function fetchMorningNight(): Promise<void> {
  try {
    const [bed] = await Promise.all([findMainBed(), loadPrivacyConsent()]);
    // The inner await matters: without it a failed fetch would slip past the catch.
    if (bed && mayStoreDeviceNight() && (await owesLastNight(bed))) await fetchBedNight(bed.deviceId);
  } catch (failure) {
    log.warn("morning", failure);
  }
}
