import type { UserDevice } from "@/features/nights/devices/types";
import { getUserDevices, registerConnectedDevice, removeUserDevice } from "@/features/nights/devices/userDevices";
import { currentTarget } from "../attempts";
import type { DeviceRef, ScannedDevice } from "../contract/types";
import { isAdapterAllowedByDebugLock, loadDeviceDebugLock } from "../debugLock";
import { deviceManager } from "../deviceManager";
import { clearActiveSession, holdAccount } from "../live/snapshot";
import { getAdapter } from "../registry";
import { dedupeScannedDevices } from "../scan/results";
import { sensorDeviceKey } from "../session";
import { disconnectDevice, getConnectedMac } from "./connect";
import { clearLastConnectedDevice, getLastConnectedDevice } from "./lastDevice";

/** The signal strength that a device counts with when no scan has heard it. */
const NOMINAL_RSSI = { ble: -70, cloud: -55 };

const isSame = (a: DeviceRef, b: DeviceRef) => sensorDeviceKey(a) !== "" && sensorDeviceKey(a) === sensorDeviceKey(b);

/** The list, with the device in use, unless the user has removed it. */
export async function ensureActiveDeviceRegistered(): Promise<UserDevice[]> {
  const list = await getUserDevices();
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter?.getMac()) return list;
  const active = { adapterId: adapter.id, deviceId: adapter.getMac(), alias: adapter.name };
  if (list.some((device) => isSame(device, active))) return list;
  await registerConnectedDevice(active);
  return getUserDevices();
}

/** Ends the device's link, also one that is still being made. Other devices keep theirs. */
async function leave(device: DeviceRef): Promise<void> {
  const active = { adapterId: deviceManager.getActiveAdapter()?.id ?? "", deviceId: getConnectedMac() };
  if (!isSame(currentTarget() ?? active, device)) return;
  try {
    await disconnectDevice();
  } catch {
    // A device that can't be reached any more must not go on feeding the app either.
    deviceManager.forget();
    clearActiveSession();
  }
}

/** Frees a bed in the cloud from the account first. Fails with a message for the user, and the device stays. */
async function unbind({ adapterId, deviceId }: DeviceRef): Promise<void> {
  try {
    await getAdapter(adapterId)?.unbind?.(deviceId);
  } catch (failure) {
    throw new Error((failure as Error)?.message || "解除账号绑定失败");
  }
}

/** Removes a device at the user's wish: from then on only he himself can bring it back. */
export async function removeSavedDevice(device: DeviceRef): Promise<UserDevice[]> {
  const isSameAccount = holdAccount();
  await leave(device);
  await unbind(device);
  if (!isSameAccount()) return getUserDevices();
  const list = await removeUserDevice(device.adapterId, device.deviceId);
  const last = await getLastConnectedDevice().catch(() => null);
  if (last && isSame(last, device)) await clearLastConnectedDevice().catch(() => undefined);
  return list;
}

/** The user's devices in the form in which a scan finds them. */
export async function getSavedDevicesAsScanned(): Promise<ScannedDevice[]> {
  await loadDeviceDebugLock();
  const found = (await getUserDevices()).flatMap(({ adapterId, deviceId, alias }): ScannedDevice[] => {
    const adapter = isAdapterAllowedByDebugLock(adapterId) && getAdapter(adapterId);
    if (!adapter) return [];
    const { name, connectionType } = adapter;
    const rssi = NOMINAL_RSSI[connectionType];
    return [{ adapterId, deviceId, mac: deviceId, name: alias || name, connectionType, rssi, battery: 0 }];
  });
  return dedupeScannedDevices(found);
}
