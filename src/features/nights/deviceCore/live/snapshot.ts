import { normalizeBleMac, userDeviceKey } from "@/features/nights/devices/deviceIds";
import {
  blankSnapshot,
  currentLiveSensor,
  noSleepValues,
  publishLiveSensor,
} from "@/features/nights/devices/liveSensor";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import type { DeviceRef, LiveSensorSnapshot, SensorData } from "../contract/types";
import { deviceManager } from "../deviceManager";
import {
  clearActiveSessionKey,
  getActiveSessionKey,
  isActiveSession,
  sensorDeviceKey,
  setActiveSessionKey,
} from "../session";

/** What the device of the session says of itself. */
interface DeviceFacts {
  battery: number | null;
  charging: boolean;
  firmwareVersion: string;
}

const UNKNOWN: DeviceFacts = { battery: null, charging: false, firmwareVersion: "" };

/** The last snapshot of each device of this run, by its session's key. */
const copies = new Map<string, LiveSensorSnapshot>();
/** Whose values the live snapshot holds. */
let shownKey = "";
let facts = UNKNOWN;
let accounts = 0;

export const getDeviceFacts = (): DeviceFacts => facts;
export function noteDeviceFacts({ battery, charging, firmwareVersion }: NonNullable<SensorData["device"]>): void {
  facts = {
    battery: battery ?? facts.battery,
    charging: charging ?? facts.charging,
    firmwareVersion: firmwareVersion || facts.firmwareVersion,
  };
}

/** For work that waits: false once another account has taken over the phone. */
export function holdAccount(): () => boolean {
  const mine = accounts;
  return () => mine === accounts;
}

/** For work that waits: false once another device, another account or nobody feeds the app. */
export function holdSession(device: DeviceRef): () => boolean {
  const isSameAccount = holdAccount();
  return () => isSameAccount() && isActiveSession(device);
}

/**
 * A maker's SDK may link a ring by itself, also that of the phone's former user: only what this user linked or saved goes
 * into his records.
 */
export async function isOwnDevice(device: DeviceRef): Promise<boolean> {
  if (isActiveSession(device)) return true;
  const key = userDeviceKey(device.adapterId, normalizeBleMac(device.deviceId));
  return (await getUserDevices()).some(
    ({ adapterId, deviceId }) => userDeviceKey(adapterId, normalizeBleMac(deviceId)) === key,
  );
}

export function isDeviceConnected(extra: LiveSensorSnapshot["extra"] = currentLiveSensor().snapshot.extra): boolean {
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter) return false;
  return adapter.isSensorLive ? adapter.isSensorLive(extra) : adapter.isConnected() || adapter.getMac() !== "";
}

function show(snapshot: LiveSensorSnapshot, source = currentLiveSensor().source): void {
  publishLiveSensor({ snapshot, source, connected: isDeviceConnected(snapshot.extra) });
}

const sourceOf = ({ adapterId, deviceId }: DeviceRef): DeviceRef | null =>
  adapterId && deviceId ? { adapterId, deviceId } : null;

const holdsValues = (snapshot: LiveSensorSnapshot): boolean =>
  (Object.keys(blankSnapshot) as (keyof LiveSensorSnapshot)[]).some(
    (field) => field !== "updatedAt" && snapshot[field] !== blankSnapshot[field],
  );

/** From now on only this device's readings count. What is known of it is shown, else a blank snapshot with the label. */
export function openSession(device: DeviceRef, label: string): void {
  const key = sensorDeviceKey(device);
  if (!key || key !== getActiveSessionKey()) facts = UNKNOWN;
  setActiveSessionKey(key);
  const { snapshot } = currentLiveSensor();
  const known = key && key === shownKey && holdsValues(snapshot) ? snapshot : copies.get(key);
  shownKey = key;
  const deviceId = normalizeBleMac(device.deviceId) || device.deviceId;
  show(known ?? { ...blankSnapshot, updatedAt: label }, sourceOf({ adapterId: device.adapterId, deviceId }));
}

export const activateDeviceSessionForConnect = (device: DeviceRef): void => openSession(device, "连接中…");
export const notifyActiveDeviceSession = (device: DeviceRef): void =>
  openSession(device, sensorDeviceKey(device) ? "已切换" : blankSnapshot.updatedAt);

/** What a disconnect leaves: nothing is shown, and no reading counts until the next device. */
export function clearActiveSession(): void {
  clearActiveSessionKey();
  facts = UNKNOWN;
  shownKey = "";
  show(blankSnapshot);
}

/** At an account's end: the next user may link the very same ring. */
export function resetDeviceState(): void {
  accounts += 1;
  copies.clear();
  clearActiveSession();
  show(blankSnapshot, null);
}

export function changeSnapshot(change: (snapshot: LiveSensorSnapshot) => LiveSensorSnapshot): void {
  const { snapshot } = currentLiveSensor();
  const next = change(snapshot);
  if (next !== snapshot) show(next);
}

const NIGHT_EXTRAS = ["sleepEndTimeMs", "sleepStartTimeMs", "sleepDayMs", "sleepStages"];

/** What a snapshot carries beside its values: the times and stages of its night, and the rest. */
export function splitExtra(extra: LiveSensorSnapshot["extra"] = {}) {
  const pick = (ofNight: boolean): Record<string, unknown> =>
    Object.fromEntries(Object.entries(extra).filter(([name]) => NIGHT_EXTRAS.includes(name) === ofNight));
  return { night: pick(true), rest: pick(false) };
}

function withoutSleep(snapshot: LiveSensorSnapshot): LiveSensorSnapshot {
  const { sleepHistory: _history, sleepSyncStatus: _status, ...extra } = splitExtra(snapshot.extra).rest;
  return { ...snapshot, ...noSleepValues, extra };
}

export const clearSensorSleepFields = (): void => changeSnapshot(withoutSleep);

export function saveActiveSensorSnapshot(): void {
  const key = getActiveSessionKey();
  if (key) copies.set(key, currentLiveSensor().snapshot);
}

/** Lays a reading over what is known of its device, never over another one's values. */
export function showReading(reading: SensorData, merge: (base: LiveSensorSnapshot) => LiveSensorSnapshot): void {
  const key = sensorDeviceKey(reading);
  const base = key === shownKey ? currentLiveSensor().snapshot : withoutSleep(copies.get(key) ?? blankSnapshot);
  shownKey = key;
  show(merge(base), sourceOf(reading));
  saveActiveSensorSnapshot();
}

deviceManager.on("sessionChange", notifyActiveDeviceSession);
deviceManager.on("connectionChange", () => publishLiveSensor({ connected: isDeviceConnected() }));
