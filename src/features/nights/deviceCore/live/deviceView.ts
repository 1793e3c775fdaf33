/*
 * Gives the screens a view of the device in use, put together from the active adapter, the noted
 * device facts and the live snapshot. Where the adapter also holds the active session, the native
 * module is asked for battery and charging first, so the facts are refreshed just before they are
 * read. Without an active adapter the answers are empty ones.
 */
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import type { DeviceCapability } from "../contract/capabilities";
import type { DeviceAdapter, DeviceRef, DeviceView } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { getNativeLinkOf } from "../registry";
import { isActiveSession } from "../session";
import { getDeviceFacts, isDeviceConnected, noteDeviceFacts } from "./snapshot";

const NOBODY: DeviceView = {
  id: "",
  name: "未连接",
  model: "",
  connected: false,
  battery: 0,
  signalStrength: 0,
  firmwareVersion: "",
  lastSyncAt: "",
  mac: "",
};

/**
 * An active adapter isn't enough: the session must belong to the same adapter and address, or the
 * module's values would be noted as facts of another device.
 */
const isLive = (adapter: DeviceAdapter) => isActiveSession({ adapterId: adapter.id, deviceId: adapter.getMac() });

/** The native module hears of the battery between two readings. */
function askModule(adapter: DeviceAdapter): void {
  // A battery of 0 or none counts as unknown and leaves the noted value alone, whereas a charging
  // state of false is passed on.
  const { battery = 0, charging } = getNativeLinkOf(adapter.id)?.getVitals?.() ?? {};
  noteDeviceFacts({ ...(battery > 0 && { battery }), ...(charging !== undefined && { charging }) });
}

export function getDevice(): DeviceView {
  const adapter = deviceManager.getActiveAdapter();
  // A copy, so that a caller who changes his view doesn't change the shared one.
  if (!adapter) return { ...NOBODY };
  if (isLive(adapter)) askModule(adapter);
  const { battery, firmwareVersion } = getDeviceFacts();
  return {
    id: adapter.id,
    name: adapter.name,
    model: adapter.id,
    connected: isDeviceConnected(),
    battery: Math.max(0, battery ?? 0),
    signalStrength: 0,
    firmwareVersion,
    lastSyncAt: currentLiveSensor().snapshot.updatedAt,
    mac: adapter.getMac(),
  };
}

function factsOfLiveDevice() {
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter || !isLive(adapter)) return null;
  askModule(adapter);
  return getDeviceFacts();
}

export const getActiveDeviceBattery = (): number => factsOfLiveDevice()?.battery ?? 0;
export const isActiveDeviceCharging = (): boolean => factsOfLiveDevice()?.charging ?? false;
export const isBleConnected = deviceManager.isConnected;

export function getActiveCapabilities(): readonly DeviceCapability[] {
  const adapter = deviceManager.getActiveAdapter();
  // What the adapter reports for the moment goes before its fixed list.
  return adapter?.getActiveCapabilities?.() ?? adapter?.capabilities ?? [];
}

/** Whether this very device is the active one and within reach. */
export async function isConnectedToTargetDevice({ adapterId, deviceId }: DeviceRef): Promise<boolean> {
  const adapter = deviceManager.getActiveAdapter();
  const mac = normalizeBleMac(adapter?.getMac());
  // An empty address never matches; otherwise two missing ones would pass as the same device.
  if (adapter?.id !== adapterId || !mac || mac !== normalizeBleMac(deviceId)) return false;
  // A cloud device has no radio link that could be asked.
  return adapter.connectionType === "cloud" || deviceManager.isNativeLinkReady(adapterId);
}
