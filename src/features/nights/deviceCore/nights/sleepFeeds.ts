import { createLog } from "@/core/log";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { getKinds } from "@/features/nights/devices/deviceKinds";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { ingestDeviceSensorSnapshot } from "@/features/nights/sleep/ingest/readings";
import { removeLegacyBk06FalseSleep } from "@/features/nights/sleep/observationStore";
import { ringSleepFingerprint } from "@/features/nights/sleep/ringSleepDate";
import { notifySleepDataUpdated, reloadSleepConsumption } from "@/features/nights/sleep/sleepRecords";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import { getFamilies } from "../contract/families";
import type { NativeLink, SleepNightBatch } from "../contract/link";
import type { DeviceFamily, DeviceRef, SensorData } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { start } from "../live/readings/branch";
import { nightOf, withNight, withVitals } from "../live/readings/worn";
import { changeSnapshot, holdAccount, holdSession, isOwnDevice } from "../live/snapshot";
import { getNativeLink } from "../registry";
import { shouldApplySensorUpdate } from "../session";
import { findSmartRings } from "./crpTiming";
import { latestOf, nightReading, readNights, storeNightReadings } from "./deviceNights";

const log = createLog("CoolWear");

/** Shows the night that a device has just delivered. */
export function applySleepToCurrentSensor(night: DeviceSleepNight): void {
  const [told] = readNights([night]);
  if (!told) return;
  changeSnapshot((snapshot) => {
    const { extra } = snapshot;
    const isShown = nightOf(snapshot) === ringSleepFingerprint(told) && extra?.sleepEndTimeMs === told.endTimeMs;
    if (isShown && extra?.sleepSyncStatus === undefined) return snapshot;
    const reading = nightReading({ adapterId: "", deviceId: "" }, told);
    return withVitals(reading, withNight(reading, snapshot), "刚刚");
  });
}

/** Stores what a device keeps of its nights. The newest one also shows, if the device feeds the app. */
export async function ingestNights(device: DeviceRef, told: readonly DeviceSleepNight[]): Promise<void> {
  const isShown = holdSession(device);
  const nights = readNights(told);
  await storeNightReadings(
    device,
    nights.map((night) => nightReading(device, night)),
  );
  const latest = latestOf(nights);
  if (!latest || !isShown()) return;
  const before = currentLiveSensor().snapshot;
  applySleepToCurrentSensor(latest);
  if (currentLiveSensor().snapshot !== before) notifySleepDataUpdated();
}

export async function removeFalseSleep(): Promise<number> {
  const removed = await removeLegacyBk06FalseSleep();
  if (removed) log.info(`removed ${removed} legacy BK06 false sleep record(s)`);
  return removed;
}

async function cleanHistory(): Promise<void> {
  if (await removeFalseSleep()) await reloadSleepConsumption();
}

/** Kinds that share one module, as necklace and bracelet do, are told apart by the address of the sender alone. */
async function senderOf(adapterIds: readonly string[], { mac }: SleepNightBatch): Promise<DeviceRef> {
  const [first = ""] = adapterIds;
  if (adapterIds.length === 1) return { adapterId: first, deviceId: mac ?? "" };
  const active = deviceManager.getActiveAdapter();
  const used = adapterIds.includes(active?.id ?? "") ? [{ adapterId: active?.id, deviceId: active?.getMac() }] : [];
  const saved = (await getUserDevices()).filter(({ adapterId }) => adapterIds.includes(adapterId));
  const sender = [...used, ...saved].find(({ deviceId }) => !mac || normalizeBleMac(deviceId) === normalizeBleMac(mac));
  return { adapterId: sender?.adapterId ?? first, deviceId: mac || sender?.deviceId || "" };
}

/** Takes in the nights that a device sends by itself, for example after it has synchronised its memory. */
function startSleepIngest(family: DeviceFamily): () => void {
  const link = getNativeLink(family);
  const kinds = getKinds().filter((kind) => kind.family === family);
  const keepsCurves = kinds.some(({ memory }) => memory === "curves");
  if (link && kinds.some(({ memory }) => memory === "nights")) start("false sleep", cleanHistory());

  async function take(batch: SleepNightBatch): Promise<void> {
    const isSameAccount = holdAccount();
    const sender = await senderOf(
      kinds.map(({ adapterId }) => adapterId),
      batch,
    );
    // A necklace also tells its nights while another device feeds the app; of the rings only the one in use counts.
    if (!isSameAccount() || (keepsCurves && !shouldApplySensorUpdate(sender))) return;
    await ingestNights(sender, batch.nights ?? []);
  }

  return link?.onSleepNightBatch?.((batch) => start("night batch", take(batch))) ?? (() => {});
}

/** What a smart ring measures by itself becomes part of the history, whether somebody looks at the ring or not. */
function startCrpVitalsIngest({ adapterId, link }: { adapterId: string; link: NativeLink }): () => void {
  async function take(mac: string | undefined, rest: Partial<SensorData>): Promise<void> {
    const deviceId = mac || link.getVitals?.().mac || "";
    const reading = { adapterId, deviceId, timestamp: Date.now(), ...rest };
    if (!canIngestDeviceHealth() || !deviceId || !shouldApplySensorUpdate(reading)) return;
    if (await isOwnDevice(reading)) await ingestDeviceSensorSnapshot(reading);
  }

  const releases = [
    link.onVitalsUpdate?.(({ mac, heartRate, spo2, hrv, temperature, stress, fromMonitor, measured }) => {
      const vitals = { heartRate, spo2, hrv, temperature };
      start("ring vitals", take(mac, { vitals, extra: { stress, fromMonitor, measured } }));
    }),
    link.onStepsUpdate?.(({ steps = 0 }) => {
      if (steps > 0) start("ring steps", take(undefined, { activity: { steps }, extra: { fromMonitor: true } }));
    }),
  ];
  return () => {
    for (const release of releases) release?.();
  };
}

let feeds: (() => void)[] = [];

export function stopDeviceFeeds(): void {
  for (const release of feeds) release();
  feeds = [];
}

/** Begins to listen to the devices, at every entry into the app. */
export function startDeviceFeeds(): void {
  stopDeviceFeeds();
  feeds = [...getFamilies("worn").map(startSleepIngest), ...findSmartRings().map(startCrpVitalsIngest)];
}
