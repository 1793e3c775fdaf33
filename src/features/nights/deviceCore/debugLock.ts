import { getFamilyRecord } from "@/features/nights/devices/deviceKinds";
import { kv } from "@/platform/kv";
import { isAdapterInBuildFlavor } from "./buildFlavor";
import { adapterDebugFamily, getFamilies } from "./contract/families";
import type { DeviceFamily } from "./contract/types";

const KEY = "@velmo_debug_device_lock";

interface LockOption {
  id: DeviceFamily | null;
  label: string;
}

const NO_LOCK: LockOption = { id: null, label: "不锁定（全部设备）" };

/** For developers: the app then scans and links devices of one family only. */
export const getDeviceDebugLockOptions = (): readonly LockOption[] => [
  NO_LOCK,
  ...getFamilies().map((family) => ({ id: family, label: getFamilyRecord(family)?.lockLabel ?? family })),
];

let lock: DeviceFamily | null | undefined;

/** The lock; none until it has been loaded. */
export const getDeviceDebugLockSync = (): DeviceFamily | null => lock ?? null;

const optionOf = (id: string | null): LockOption =>
  getDeviceDebugLockOptions().find((option) => option.id === id) ?? NO_LOCK;

export const deviceDebugLockLabel = (id: DeviceFamily | null): string => optionOf(id).label;

export async function loadDeviceDebugLock(): Promise<DeviceFamily | null> {
  if (lock === undefined) {
    const stored = await kv.getItem(KEY).catch(() => null);
    // A lock that was set meanwhile holds.
    if (lock === undefined) lock = optionOf(stored).id;
  }
  return lock;
}

/** The lock holds for this run even when it can't be stored. */
export async function setDeviceDebugLock(next: DeviceFamily | null): Promise<void> {
  lock = next;
  await kv.setItem(KEY, next ?? "none").catch(() => undefined);
}

export const isAdapterAllowedByDebugLock = (adapterId: string): boolean =>
  isAdapterInBuildFlavor(adapterId) && (!lock || adapterDebugFamily(adapterId) === lock);

export const filterAdaptersByDebugLock = <T extends { id: string }>(adapters: readonly T[]): T[] =>
  adapters.filter(({ id }) => isAdapterAllowedByDebugLock(id));

/** While one family is being worked on, the others keep their links. */
export const shouldSkipCrossSdkDisconnect = (family: DeviceFamily): boolean => Boolean(lock) && family !== lock;
