/*
 * Decides which device in the user's list holds which role, and combines the lists of several
 * phones. Functions that change a list return a new one and leave the given one alone. Most of
 * them end in the normalizing step, which settles contested roles; linking and stamping don't, so
 * a newly linked device may still contest a role. Merging relies on two times: the last connection
 * picks the copy of a device, and the time of the role choice picks its roles.
 */
import {
  isOmeRadarAdapter,
  isQelMattressAdapter,
  isWearableAdapter,
  normalizeUserDeviceId,
  userDeviceKey,
} from "./deviceIds";
import { type DeviceRef, type DeviceRole, type DeviceRoleRef, PRIMARY_ROLES, type UserDevice } from "./types";

export const DEVICE_ROLE_LABELS: Record<DeviceRole, string> = {
  primary_sleep: "主睡眠设备",
  primary_vitals: "主体征设备",
  primary_presence: "在床监测",
  secondary: "补充",
};

const byPriority = (a: { priority: number }, b: { priority: number }) => a.priority - b.priority;
const orSecondary = (roles: DeviceRole[]): DeviceRole[] => (roles.length ? roles : ["secondary"]);
const without = (roles: DeviceRole[], ...dropped: DeviceRole[]) => roles.filter((role) => !dropped.includes(role));
/**
 * Compares ids exactly as written, unlike `isEntryOf`, which normalizes them first.
 */
const isSame = (a: DeviceRef, b: DeviceRef) => a.adapterId === b.adapterId && a.deviceId === b.deviceId;

/**
 * A device that joins others asks for less. What is neither radar, mattress nor wearable, an
 * unknown adapter id included, starts as secondary.
 */
export function suggestDefaultRoles(adapterId: string, hasOthers: boolean): DeviceRole[] {
  if (isOmeRadarAdapter(adapterId) || isQelMattressAdapter(adapterId)) {
    return hasOthers ? ["primary_vitals", "primary_presence"] : [...PRIMARY_ROLES];
  }
  if (isWearableAdapter(adapterId)) return hasOthers ? ["primary_sleep"] : ["primary_sleep", "primary_vitals"];
  return ["secondary"];
}

/**
 * Missing or empty roles are filled with the defaults. The fuller set for a lone device is given
 * just when it is also marked primary.
 */
export function normalizeUserDeviceRoles(device: UserDevice, list: readonly UserDevice[]): UserDevice {
  const roles = device.roles?.length
    ? [...new Set(device.roles)]
    : suggestDefaultRoles(device.adapterId, !device.isPrimary || list.length > 1);
  return { ...device, roles, priority: device.priority ?? 1 };
}

/** Each primary role gets one holder at most, and the sleep role always has one. */
export function normalizeUserDeviceList(list: readonly UserDevice[]): UserDevice[] {
  // A missing priority is already 1 here; this catches NaN, infinity, 0 and negative numbers,
  // which take the device's place in the list instead.
  const devices = list.map((device, index) => {
    const normalized = normalizeUserDeviceRoles(device, list);
    const valid = Number.isFinite(normalized.priority) && normalized.priority > 0;
    return valid ? normalized : { ...normalized, priority: index + 1 };
  });
  // Sorted as a copy, so that the result keeps the order of the given list. The sort is stable:
  // equal priorities stay in list order.
  const ranked = [...devices].sort(byPriority);
  // The lists of two phones may each bring a holder: the one that was chosen last keeps the role.
  const chosen = ranked.toSorted((a, b) => (b.rolesChosenAt ?? 0) - (a.rolesChosenAt ?? 0));
  const holders = new Map(PRIMARY_ROLES.map((role) => [role, chosen.find(({ roles }) => roles.includes(role))]));
  // With no claimant the first by priority gets the sleep role, whatever its kind. For an empty
  // list this is undefined and the result is empty.
  if (!holders.get("primary_sleep")) holders.set("primary_sleep", ranked[0]);
  // Holders are compared by reference, so these must be the same objects that were ranked. Roles
  // are rebuilt from what was won: a device that lost all of its roles becomes secondary.
  return devices.map((device) => {
    const held = PRIMARY_ROLES.filter((role) => holders.get(role) === device);
    return { ...device, roles: orSecondary(held), isPrimary: held.includes("primary_sleep") };
  });
}

/**
 * `target` must be in the list under its exact id, for the others lose the role in any case.
 */
export function assignRoleExclusive(list: readonly UserDevice[], target: DeviceRef, role: DeviceRole): UserDevice[] {
  const moved = list.map((device) => {
    let roles = device.roles ?? ["secondary"];
    // Making a device secondary takes its primary roles but names no successor. Normalizing may
    // hand the sleep role straight back, as it does for a lone device.
    if (role === "secondary") {
      if (isSame(device, target)) roles = ["secondary"];
    } else {
      roles = isSame(device, target) ? [...without(roles, "secondary", role), role] : orSecondary(without(roles, role));
    }
    return { ...device, roles, isPrimary: roles.includes("primary_sleep"), priority: device.priority ?? 1 };
  });
  return normalizeUserDeviceList(moved);
}

export function clearOptionalDeviceRole(
  list: readonly UserDevice[],
  target: DeviceRef,
  role: DeviceRole,
): UserDevice[] {
  const cleared = list.map((device) => {
    if (!isSame(device, target)) return device;
    // "secondary" is dropped as well, so that it returns just where no primary role is left.
    const roles = orSecondary(without(device.roles ?? [], role, "secondary"));
    return { ...device, roles, isPrimary: roles.includes("primary_sleep") };
  });
  return normalizeUserDeviceList(cleared);
}

/** Roles have a time of their own: a device that another phone links meanwhile keeps none that it had lost here. */
export function stampNewRoles(before: readonly UserDevice[], after: readonly UserDevice[], now: number): UserDevice[] {
  // A device that was not in `before` passes unstamped.
  return after.map((device) => {
    const known = before.find((other) => isSame(other, device));
    // The comparison depends on the order of the roles, so both lists should come from
    // `normalizeUserDeviceList`, which writes them in one order.
    const isChanged = known && known.roles.join() !== device.roles.join();
    if (!isChanged) return device;
    // Both times move past the former ones even when this phone's clock is behind: with a last
    // connection at 9 and `now` at 8, the new one is 10.
    return {
      ...device,
      rolesChosenAt: Math.max(now, (known.rolesChosenAt ?? 0) + 1),
      // For other phones with an earlier version, which know no other time.
      lastConnectedAt: Math.max(now, known.lastConnectedAt + 1),
    };
  });
}

export const userDeviceToRoleRef = ({ adapterId, deviceId, roles, priority }: UserDevice): DeviceRoleRef => ({
  adapterId,
  deviceId,
  roles: orSecondary(roles ?? []),
  priority: priority ?? 1,
});

/**
 * `filter` makes a new array, so sorting leaves the registry as it was. The lowest priority number
 * wins.
 */
export function pickDeviceForRole(registry: readonly DeviceRoleRef[], role: DeviceRole): DeviceRoleRef | null {
  return registry.filter(({ roles }) => roles.includes(role)).sort(byPriority)[0] ?? null;
}

export const formatRoleBadges = (roles?: readonly DeviceRole[]): string =>
  (roles ?? [])
    .filter((role) => role !== "secondary")
    .map((role) => DEVICE_ROLE_LABELS[role])
    .join(" · ");

/**
 * Finds an entry however its id was written: for a radar, "aa:bb" matches "AABB".
 */
const isEntryOf = (adapterId: string, deviceId: string) => {
  const key = userDeviceKey(adapterId, deviceId);
  return (device: UserDevice) => userDeviceKey(device.adapterId, device.deviceId) === key;
};

export function upsertUserDeviceInList(
  list: readonly UserDevice[],
  { adapterId, deviceId, alias }: DeviceRef & { alias?: string },
  now: number,
): UserDevice[] {
  const known = list.find(isEntryOf(adapterId, deviceId));
  const defaults = suggestDefaultRoles(adapterId, list.length > 0);
  // The name that the device was given; a new link knows only that of its kind.
  const name = known?.alias ?? alias;
  // A known device keeps its roles, priority and time of choice, and takes over the id as given
  // now. A new one ranks last: after priorities 1 and 2 it gets 3, and in an empty list 1.
  const device: UserDevice = {
    adapterId,
    deviceId,
    ...(name !== undefined && { alias: name }),
    roles: known?.roles ?? defaults,
    priority: known ? (known.priority ?? 1) : Math.max(0, ...list.map(({ priority }) => priority ?? 1)) + 1,
    isPrimary: known?.isPrimary ?? false,
    ...(known?.rolesChosenAt !== undefined && { rolesChosenAt: known.rolesChosenAt }),
    lastConnectedAt: now,
  };
  return known ? list.map((entry) => (entry === known ? device : entry)) : [...list, device];
}

/**
 * Normalizing passes the sleep role on if its holder was the one removed.
 */
export function removeUserDeviceFromList(
  list: readonly UserDevice[],
  adapterId: string,
  deviceId: string,
): UserDevice[] {
  const matches = isEntryOf(adapterId, deviceId);
  return normalizeUserDeviceList(list.filter((device) => !matches(device)));
}

/** `device` with the roles of the copy in which they were chosen last. */
function withNewestRoles(device: UserDevice, other: UserDevice): UserDevice {
  const { roles, isPrimary, rolesChosenAt = 0 } = other;
  return rolesChosenAt > (device.rolesChosenAt ?? 0) ? { ...device, roles, isPrimary, rolesChosenAt } : device;
}

/** The newer connection wins; devices that the user removed here do not come back from the cloud. */
export function mergeUserDeviceLists(
  local: readonly UserDevice[],
  remote: readonly UserDevice[],
  removedKeys: readonly string[] = [],
): UserDevice[] {
  const merged = new Map(local.map((device) => [userDeviceKey(device.adapterId, device.deviceId), device]));
  for (const device of remote) {
    const key = userDeviceKey(device.adapterId, device.deviceId);
    const known = merged.get(key);
    // Holds back just the remote copy; a local entry with the same key stays.
    if (removedKeys.includes(key)) continue;
    // At equal times the local copy stays.
    const isNewer = !known || (device.lastConnectedAt ?? 0) > (known.lastConnectedAt ?? 0);
    const [newer, older] = isNewer ? [device, known] : [known, device];
    merged.set(key, older ? withNewestRoles(newer, older) : newer);
  }
  // Each copy was chosen by itself, so two devices may now claim one role.
  return normalizeUserDeviceList([...merged.values()]);
}

/**
 * `removedKeys` must have the form that `userDeviceKey` gives.
 */
export { normalizeUserDeviceId, userDeviceKey };
