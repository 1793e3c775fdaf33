import { kv } from "@/platform/kv";
import type { DeviceRef } from "../contract/types";

const MAC = "lastConnectedMac";
const ADAPTER = "lastConnectedAdapterId";

/** The device that the user linked last. It outlives the account: whose device it is, the account's own list tells. */
export async function saveLastConnectedDevice({ adapterId, deviceId }: DeviceRef): Promise<void> {
  if (!adapterId || !deviceId) return;
  await kv.multiSet([
    [MAC, deviceId],
    [ADAPTER, adapterId],
  ]);
}

export async function getLastConnectedDevice(): Promise<DeviceRef | null> {
  const [deviceId, adapterId] = await Promise.all([kv.getItem(MAC), kv.getItem(ADAPTER)]);
  return deviceId && adapterId ? { adapterId, deviceId } : null;
}

export const clearLastConnectedDevice = (): Promise<void> => kv.multiRemove([MAC, ADAPTER]);
