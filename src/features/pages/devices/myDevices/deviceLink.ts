import { isAdapterInBuildFlavor } from "@/features/nights/deviceCore/buildFlavor";
import { adapterDebugFamily } from "@/features/nights/deviceCore/contract/families";
import type { DeviceFamily } from "@/features/nights/deviceCore/contract/types";
import { deviceDebugLockLabel } from "@/features/nights/deviceCore/debugLock";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { sensorDeviceKey } from "@/features/nights/deviceCore/session";
import { isQelMqttAdapter, normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import type { DeviceRef, UserDevice } from "@/features/nights/devices/types";

/** Null: nothing is said of it, as a ring that isn't in use has no link to lose. */
export type DeviceLink = "live" | "offline" | null;

/** The device that the app is listening to. */
export interface ActiveDevice extends DeviceRef {
  isLinked: boolean;
  /** For a bed in the cloud: its reports are fresh. */
  isLive: boolean;
}

/** Which cloud beds are heard, by serial number; null until the cloud has answered. */
export type OnlineStates = ReadonlyMap<string, boolean> | null;

export const isSameDevice = (a: DeviceRef, b: DeviceRef): boolean => sensorDeviceKey(a) === sensorDeviceKey(b);

export const deviceName = ({ alias, adapterId, deviceId }: UserDevice): string =>
  alias || getAdapter(adapterId)?.name || deviceId;

/** What tells two devices of one name apart. */
export function shortDeviceId(deviceId: string): string {
  const digits = deviceId.replace(/[^0-9a-f:]/gi, "").toUpperCase();
  return digits.slice(digits.length >= 8 ? -8 : -5) || deviceId;
}

/** Why a saved device can't be opened on this phone. */
export function unavailableReason({ adapterId }: DeviceRef, lock: DeviceFamily | null): string | null {
  if (!isAdapterInBuildFlavor(adapterId) || !getAdapter(adapterId)) return "当前手机暂不支持这类设备，记录已保留";
  return lock && adapterDebugFamily(adapterId) !== lock ? `开发者选项已锁定「${deviceDebugLockLabel(lock)}」` : null;
}

const VITALS = ["heart_rate", "hrv", "spo2", "temperature"] as const;
export const supportsVitals = ({ adapterId }: DeviceRef): boolean =>
  VITALS.some((vital) => getAdapter(adapterId)?.capabilities.includes(vital));

export function resolveDeviceLink(device: DeviceRef, active: ActiveDevice | null, online: OnlineStates): DeviceLink {
  const inUse = active && isSameDevice(device, active) ? active : null;
  if (!isQelMqttAdapter(device.adapterId)) return inUse?.isLinked ? "live" : null;
  if (inUse?.isLive) return "live";
  // The bed's reports are old, or the phone itself is off the network.
  if (!online) return null;
  const isHeard = !inUse && online.get(normalizeUserDeviceId(device.adapterId, device.deviceId));
  return isHeard ? "live" : "offline";
}

interface LinkedRow {
  device: UserDevice;
  link: DeviceLink;
}

/** The line that answers whether a device is connected. `coming`: the one that is being brought back. */
export function summarizeLinks(rows: readonly LinkedRow[], coming: DeviceRef | null) {
  const nameOf = (row: LinkedRow | undefined) => row && deviceName(row.device);
  const live = nameOf(rows.find(({ link }) => link === "live"));
  if (live) return { isLive: true, text: `${live} 已连接` };
  const awaited = nameOf(coming ? rows.find(({ device }) => isSameDevice(device, coming)) : undefined);
  if (awaited) return { isLive: false, text: `正在连接 ${awaited}…` };
  const offline = nameOf(rows.find(({ link }) => link === "offline"));
  return { isLive: false, text: offline ? `${offline} 已离线` : "当前未连接" };
}
