import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { DeviceRef } from "./contract/types";

/** Whose readings count: those of one device, of any device before the first one is linked, of none after a disconnect. */
let activeKey = "";
let isClosed = false;

/** Tells live devices apart, however their addresses are written; "" when an id is missing. */
export const sensorDeviceKey = ({ adapterId, deviceId }: DeviceRef): string =>
  adapterId && deviceId ? `${adapterId}:${normalizeBleMac(deviceId) || deviceId}` : "";

export const getActiveSessionKey = (): string => activeKey;

export function setActiveSessionKey(key: string): void {
  activeKey = key;
  isClosed = false;
}

export function clearActiveSessionKey(): void {
  activeKey = "";
  isClosed = true;
}

export const isActiveSession = (device: DeviceRef): boolean =>
  activeKey !== "" && sensorDeviceKey(device) === activeKey;

export const shouldApplySensorUpdate = (reading: DeviceRef): boolean =>
  !isClosed && (activeKey === "" || isActiveSession(reading));
