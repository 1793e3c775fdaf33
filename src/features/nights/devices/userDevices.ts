import { createSerialQueue } from "@/core/async";
import { createLog } from "@/core/log";
import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import {
  isOmeRadarAdapter,
  isQelMattressAdapter,
  isQelMqttAdapter,
  isWearableAdapter,
  normalizeBleMac,
  normalizeRadarMac,
  userDeviceKey,
} from "./deviceIds";
import { kindOf } from "./deviceKinds";
import { currentLiveSensor } from "./liveSensor";
import {
  assignRoleExclusive,
  clearOptionalDeviceRole,
  mergeUserDeviceLists,
  normalizeUserDeviceList,
  pickDeviceForRole,
  removeUserDeviceFromList,
  stampNewRoles,
  suggestDefaultRoles,
  upsertUserDeviceInList,
  userDeviceToRoleRef,
} from "./roles";
import type { DeviceRef, DeviceRole, DeviceRoleRef, UserDevice } from "./types";

const log = createLog("deviceStore");

/** Stored and pulled entries alike: what names no device is dropped, the rest is normalised later. */
function readUserDevice(value: unknown): UserDevice | undefined {
  const stored = asRecord(value);
  const adapterId = asText(stored?.adapterId);
  const deviceId = asText(stored?.deviceId);
  if (!stored || adapterId === undefined || deviceId === undefined) return undefined;
  const device = { ...(stored as Partial<UserDevice>), adapterId, deviceId } as UserDevice;
  device.roles = Array.isArray(stored.roles) ? device.roles : [];
  device.lastConnectedAt = asNumber(stored.lastConnectedAt) ?? 0;
  if (asNumber(stored.rolesChosenAt) === undefined) delete device.rolesChosenAt;
  return device;
}

const readUserDevices = (value: unknown): UserDevice[] | undefined =>
  Array.isArray(value) ? value.map(readUserDevice).filter((device) => device !== undefined) : undefined;

/** The address under which readings of the device arrive. */
function registeredId(adapterId: string, deviceId: string): string {
  if (isOmeRadarAdapter(adapterId)) {
    const mac = normalizeRadarMac(deviceId);
    return kindOf(adapterId)?.heardAs?.(mac) || mac;
  }
  return isWearableAdapter(adapterId) ? normalizeBleMac(deviceId) || deviceId : deviceId;
}

/** Older lists hold addresses in other notations, and so the same device twice. */
function settle(list: UserDevice[]): UserDevice[] {
  const entries = new Map<string, UserDevice>();
  for (const device of list) {
    const deviceId = registeredId(device.adapterId, device.deviceId);
    const key = `${device.adapterId}:${deviceId}`;
    if (entries.has(key) && isOmeRadarAdapter(device.adapterId)) continue;
    entries.set(key, { ...device, deviceId });
  }
  const settled = normalizeUserDeviceList([...entries.values()]);
  return JSON.stringify(settled) === JSON.stringify(list) ? list : settled;
}

const devices = createStoredState<UserDevice[]>({
  key: "userDevices",
  storage: kv,
  follows: "account",
  syncDomain: "device_registry",
  empty: () => [],
  decode: readUserDevices,
  migrate: settle,
});

/** Keys of devices that the user removed on this phone: the cloud must not bring them back. */
const removed = createStoredState<string[]>({
  key: "userDevices.removed.v1",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => (Array.isArray(stored) ? stored.filter((key) => typeof key === "string") : undefined),
});

/** The list for screens. */
export const userDevices = devices;
export const subscribeUserDevices = devices.subscribe;
/** The list itself, which is another one after every change. */
export const currentUserDevices = (): readonly UserDevice[] => devices.get();
export const getUserDevices = (): Promise<UserDevice[]> => devices.load();
export const getUserDevicesForSync = getUserDevices;

/** Fails when the list could not be stored: the user must not believe in a device that is gone after a restart. */
async function change(update: (list: UserDevice[]) => UserDevice[]): Promise<UserDevice[]> {
  if (!(await devices.change(update))) throw new Error("user devices not stored");
  return devices.get();
}

export function addUserDevice(device: DeviceRef & { alias?: string }, primary = false): Promise<UserDevice[]> {
  const entry = { ...device, deviceId: registeredId(device.adapterId, device.deviceId) };
  const now = Date.now();
  return change((list) => {
    const next = upsertUserDeviceInList(list, entry, now);
    if (!primary) return normalizeUserDeviceList(next);
    return stampNewRoles(list, assignRoleExclusive(next, entry, "primary_sleep"), now);
  });
}

/** In the order in which the devices were in use: the first one gets the main roles. */
const registrations = createSerialQueue();

/**
 * Notes that a device is in use. One that the user removed comes back only when the user links that very device again
 * (`explicit`). Never fails: the device works all the same.
 */
export const registerConnectedDevice = (
  device: DeviceRef & { alias?: string },
  { explicit = false } = {},
): Promise<void> =>
  registrations.run(async () => {
    const { adapterId, alias } = device;
    if (!adapterId || !device.deviceId) return;
    const deviceId = registeredId(adapterId, device.deviceId);
    const key = userDeviceKey(adapterId, deviceId);
    const now = Date.now();
    try {
      await (explicit ? clearRemovedDeviceMark(adapterId, deviceId) : removed.load());
      if (!explicit && !removed.isLoaded()) return;
      // Asked within the change: a removal may have begun since.
      await change((list) =>
        removed.get().includes(key)
          ? list
          : normalizeUserDeviceList(upsertUserDeviceInList(list, { adapterId, deviceId, alias }, now)),
      );
    } catch (failure) {
      log.warn("registerConnectedDevice:", failure);
    }
  });

/** Moves a role to a device, which joins the list when it is missing. */
function moveRole(ref: DeviceRef, role: DeviceRole, rolesOfNew: (hasOthers: boolean) => DeviceRole[]) {
  const target = { adapterId: ref.adapterId, deviceId: registeredId(ref.adapterId, ref.deviceId) };
  const now = Date.now();
  return change((list) => {
    const known = list.some(
      ({ adapterId, deviceId }) => adapterId === target.adapterId && deviceId === target.deviceId,
    );
    const joined: UserDevice = {
      ...target,
      roles: rolesOfNew(list.length > 0),
      priority: 1,
      isPrimary: role === "primary_sleep",
      lastConnectedAt: now,
    };
    return stampNewRoles(list, assignRoleExclusive(known ? list : [...list, joined], target, role), now);
  });
}

export const setPrimaryDevice = (adapterId: string, deviceId: string): Promise<UserDevice[]> =>
  moveRole({ adapterId, deviceId }, "primary_sleep", (hasOthers) => suggestDefaultRoles(adapterId, hasOthers));

export const setDeviceRole = (adapterId: string, deviceId: string, role: DeviceRole): Promise<UserDevice[]> =>
  moveRole({ adapterId, deviceId }, role, () => [role]);

export function clearDeviceRole(adapterId: string, deviceId: string, role: DeviceRole): Promise<UserDevice[]> {
  const target = { adapterId, deviceId: registeredId(adapterId, deviceId) };
  const now = Date.now();
  return change((list) => stampNewRoles(list, clearOptionalDeviceRole(list, target, role), now));
}

/** The list's part of a removal; `removeSavedDevice` of the device core also ends the link. */
export async function removeUserDevice(adapterId: string, deviceId: string): Promise<UserDevice[]> {
  await Promise.all([devices.load(), removed.load()]);
  const key = userDeviceKey(adapterId, registeredId(adapterId, deviceId));
  // Both changes start in the same turn, so that no pull can slip the device back in between.
  const marked = removed.change((keys) => (keys.includes(key) ? keys : [...keys, key]));
  const list = await change((current) =>
    removeUserDeviceFromList(current, adapterId, registeredId(adapterId, deviceId)),
  );
  if (!(await marked)) throw new Error("removal not stored");
  return list;
}

export const isDeviceRemovedByUser = async (adapterId: string, deviceId: string): Promise<boolean> =>
  (await removed.load()).includes(userDeviceKey(adapterId, registeredId(adapterId, deviceId)));

export async function clearRemovedDeviceMark(adapterId: string, deviceId: string): Promise<void> {
  const key = userDeviceKey(adapterId, registeredId(adapterId, deviceId));
  await removed.change((keys) => (keys.includes(key) ? keys.filter((entry) => entry !== key) : keys));
}

export const getDeviceRoleRegistry = async (): Promise<DeviceRoleRef[]> =>
  (await devices.load()).map(userDeviceToRoleRef);

function holderOf(list: UserDevice[], role: DeviceRole): UserDevice | null {
  const holder = pickDeviceForRole(list.map(userDeviceToRoleRef), role);
  if (!holder) return null;
  return list.find(({ adapterId, deviceId }) => adapterId === holder.adapterId && deviceId === holder.deviceId) ?? null;
}

export const getDeviceForRole = async (role: DeviceRole): Promise<UserDevice | null> =>
  holderOf(await devices.load(), role);

export const getPrimaryUserDeviceSync = (): UserDevice | null => holderOf(devices.get(), "primary_sleep");

/** True when nights can come from a device: one is connected, or a saved one records sleep. */
export function hasSleepDeviceLinked(): boolean {
  return (
    currentLiveSensor().connected ||
    devices
      .get()
      .some(
        ({ adapterId, roles }) =>
          roles.includes("primary_sleep") ||
          isWearableAdapter(adapterId) ||
          isOmeRadarAdapter(adapterId) ||
          isQelMattressAdapter(adapterId),
      )
  );
}

let isReadInCloud = (_adapterId: string) => false;
/** Takes in how this phone reaches radars, which a feature above this one knows. */
export function registerRadarRoute(isCloud: (adapterId: string) => boolean): void {
  isReadInCloud = isCloud;
}

/** Snore pillows, and radars within Bluetooth's reach, tell no sleep. */
export const deliversNights = ({ adapterId }: Pick<DeviceRef, "adapterId">): boolean =>
  isWearableAdapter(adapterId) ||
  isQelMqttAdapter(adapterId) ||
  (isOmeRadarAdapter(adapterId) && (kindOf(adapterId)?.isOnlyInCloud || isReadInCloud(adapterId)));

/** A cloud bed's nights are only kept while it is the main sleep device: it may have measured who lies beside. */
const tellsOwnNights = (device: UserDevice): boolean =>
  deliversNights(device) && (!isQelMqttAdapter(device.adapterId) || device.roles.includes("primary_sleep"));

/** Whether last night may still arrive by itself. */
export const hasNightDevice = (): boolean => devices.get().some(tellsOwnNights);

export async function applyUserDevicesFromSync(pulled: unknown): Promise<void> {
  const remote = readUserDevices(pulled);
  if (!remote) return;
  await removed.load();
  if (!removed.isLoaded()) throw new Error("removed devices not readable");
  await devices.change((list) => mergeUserDeviceLists(list, remote, removed.get()), { push: false });
}

export function resetUserDevicesMemory(): void {
  devices.forget();
  removed.forget();
}
