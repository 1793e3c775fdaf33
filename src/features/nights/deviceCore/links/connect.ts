import { TimeLimitError, wait, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import { registerConnectedDevice } from "@/features/nights/devices/userDevices";
import { askAboutDeviceData } from "@/features/user/consent/deviceConsent";
import { type Attempt, beginAttempt, currentTarget } from "../attempts";
import type { DeviceAdapter, DeviceRef, ScannedDevice } from "../contract/types";
import {
  deviceDebugLockLabel,
  getDeviceDebugLockSync,
  isAdapterAllowedByDebugLock,
  loadDeviceDebugLock,
} from "../debugLock";
import { deviceManager } from "../deviceManager";
import { activateDeviceSessionForConnect, changeSnapshot, clearActiveSession } from "../live/snapshot";
import { maybeMorningSleepSync } from "../nights/morningSync";
import { pullAllData, pullLastData } from "../nights/pulls";
import { crpConnectSyncAfterLink, scheduleCoolWearSleepArming } from "../nights/sleepPulls";
import { getNativeLinkOf, getNativeLinks } from "../registry";
import { beforeConnectForAdapter } from "../scan/ownership";
import { getScannedDevices, stopBleScan } from "../scan/scan";
import { sensorDeviceKey } from "../session";
import { saveLastConnectedDevice } from "./lastDevice";

const LINK_LIMIT_MS = 45_000;
/** So long after its start an SDK may still bring the link up. */
const LATE_LINK_MS = 90_000;
const STOP_SCAN_MS = 3000;
const SETTLE_MS = 400;
const FIRST_READING_MS = 10_000;
const BAND_BUSY_MS = 4000;

const log = createLog("deviceStore");

interface Linking {
  attempt: Attempt;
  result: Promise<void>;
  /** False once the callers know the result, if only that it took too long. */
  isAwaited: boolean;
  /** The link itself, which may come later than that. */
  linked: Promise<boolean>;
  isComing: boolean;
}

let latest: Linking | null = null;

export type WantedDevice = DeviceRef & Partial<ScannedDevice>;

function assertAllowed(adapterId: string): void {
  if (isAdapterAllowedByDebugLock(adapterId)) return;
  const lock = getDeviceDebugLockSync();
  throw new Error(lock ? `开发者选项已锁定「${deviceDebugLockLabel(lock)}」` : "当前版本不支持这款设备");
}

function clearNativeVitalsCaches(): void {
  for (const link of getNativeLinks("worn")) link.clearSessionCache();
}

function noteOutgoing(adapterId: string): void {
  const outgoing = deviceManager.getActiveAdapter();
  if (!outgoing || outgoing.id === adapterId) return;
  void registerConnectedDevice({ adapterId: outgoing.id, deviceId: outgoing.getMac(), alias: outgoing.name });
}

/** Makes the link and puts the device into use, under the id that it reports itself. */
async function linkUp(attempt: Attempt, wanted: WantedDevice, isLast: boolean): Promise<DeviceAdapter | null> {
  const { adapterId, deviceId } = wanted;
  await attempt.step(loadDeviceDebugLock());
  assertAllowed(adapterId);
  noteOutgoing(adapterId);
  await attempt.step(withTimeLimit(stopBleScan(), STOP_SCAN_MS).catch(() => undefined));
  await attempt.step(beforeConnectForAdapter(wanted));
  if (!["pillow", "bed"].includes(kindOf(adapterId)?.sort ?? "")) await attempt.step(wait(SETTLE_MS));
  clearNativeVitalsCaches();
  activateDeviceSessionForConnect(wanted);
  const found = getScannedDevices().find((hit) => hit.adapterId === adapterId && hit.deviceId === deviceId);
  await attempt.step(deviceManager.connect({ ...found, ...wanted }, attempt));

  const adapter = deviceManager.getActiveAdapter();
  const device = { adapterId, deviceId: adapter?.getMac() || deviceId };
  activateDeviceSessionForConnect(device);
  void registerConnectedDevice({ ...device, alias: adapter?.name }, { explicit: true });
  if (isLast) saveLastConnectedDevice(device).catch((failure: unknown) => log.warn("last device:", failure));
  return adapter;
}

async function readFirst(adapter: DeviceAdapter): Promise<void> {
  await adapter.refreshDeviceFeatures?.().catch((failure: unknown) => log.warn("features:", failure));
  if (adapter.connectionType === "cloud") await pullAllData();
  // A pillow has linked long before it has told its nights, and says nothing at all when there are none.
  else if (kindOf(adapter.id)?.memory === "counts") {
    pullLastData().catch((failure: unknown) => log.warn("pillow's nights:", failure));
  } else if (!kindOf(adapter.id)?.syncsAtOnce) await pullLastData({ scheduleTimingHistory: false });
}

/** What follows every link by itself, until the device has told what it holds. No screen waits for it. */
async function followUp(adapterId: string): Promise<void> {
  const link = getNativeLinkOf(adapterId);
  if (!link) return;
  link.ensureSession?.();
  const memory = kindOf(adapterId)?.memory;
  if (memory === "curves") await crpConnectSyncAfterLink();
  if (memory === "all") await wait(BAND_BUSY_MS);
  if (memory === "nights") void scheduleCoolWearSleepArming(adapterId);
  if (memory === "all" || memory === "nights") await maybeMorningSleepSync();
}

/** The device is linked, and stays so whatever becomes of its first data. */
async function welcome(attempt: Attempt, adapter: DeviceAdapter): Promise<void> {
  const first = withTimeLimit(readFirst(adapter), FIRST_READING_MS);
  await attempt.step(first.catch((failure: unknown) => log.warn("first reading:", failure)));
}

const ends = createEmitter<[{ tookPillow: boolean }]>();
/**
 * Called when a newly linked device has told what it holds, or couldn't be linked; `tookPillow`: a snore pillow was linked
 * before.
 */
export const subscribeReadDevices = ends.subscribe;

/** A link that failed is not coming any more. */
const endWaiting = () =>
  changeSnapshot((snapshot) =>
    snapshot.updatedAt === "连接中…" ? { ...snapshot, updatedAt: blankSnapshot.updatedAt } : snapshot,
  );

function startLinking(wanted: WantedDevice, isLast: boolean): Linking {
  const attempt = beginAttempt(wanted);
  const tookPillow = getNativeLinks("pillow").some((pillow) => pillow.isLinkUpSync());
  const link = linkUp(attempt, wanted, isLast);
  const ready = link.then(async (adapter) => {
    if (adapter) await welcome(attempt, adapter);
    return adapter;
  });
  // Past its time limit nobody else hears of a failure.
  ready.catch(() => latest?.attempt === attempt && attempt.isCurrent() && endWaiting());
  const result = withTimeLimit(link, LINK_LIMIT_MS).then(
    async () => void (await ready),
    (failure: unknown) => {
      throw failure instanceof TimeLimitError ? new Error("连接超时") : failure;
    },
  );
  const linked = withTimeLimit(link, LATE_LINK_MS).then(
    () => true,
    () => false,
  );
  const linking = { attempt, result, linked, isAwaited: true, isComing: true };
  const answered = () => {
    linking.isAwaited = false;
  };
  result.then(answered, answered);
  void linked.then(() => {
    linking.isComing = false;
  });
  const read = ready.then((adapter) => adapter && followUp(adapter.id));
  void Promise.allSettled([read, linked]).then(() => ends.emit({ tookPillow }));
  return linking;
}

/** For links that nobody asked for: what else happens then is the same. `isLast`: the next reconnect takes this device. */
export async function linkDevice(wanted: WantedDevice, { isLast = true } = {}): Promise<void> {
  assertAllowed(wanted.adapterId);
  const isJoined =
    latest?.isAwaited &&
    latest.attempt.isCurrent() &&
    sensorDeviceKey(latest.attempt.device) === sensorDeviceKey(wanted);
  if (!isJoined) latest = startLinking(wanted, isLast);
  return latest?.result;
}

/** The link that is being made, as long as it may still come: whether it did. What nobody asked for must not end it. */
export const linkUnderWay = (): Promise<boolean> | null =>
  latest?.isComing && latest.attempt.isCurrent() ? latest.linked : null;

/**
 * Links a device at the user's wish. Fails with a message that he may read, or with a `VoidedAttemptError` when he has
 * wanted something else since.
 */
export async function connectDevice(device: WantedDevice): Promise<void> {
  await linkDevice(device);
  askAboutDeviceData().catch((failure: unknown) => log.warn("consent:", failure));
}

export async function disconnectDevice(): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  if (adapter) getNativeLinkOf(adapter.id)?.noteUserDisconnect?.();
  await deviceManager.disconnect();
  // Another device may have been wanted meanwhile.
  if (currentTarget()) return;
  clearNativeVitalsCaches();
  clearActiveSession();
}

export const getConnectedMac = (): string => deviceManager.getActiveAdapter()?.getMac() ?? "";
