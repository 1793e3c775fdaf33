import { isWebPreview } from "@/core/buildSettings";
import { createLog } from "@/core/log";
import { type DeviceSort, registerDeviceKinds } from "@/features/nights/devices/deviceKinds";
import { isAdapterInBuildFlavor } from "./buildFlavor";
import { adapterDebugFamily, getAdapterIds, getFamilies } from "./contract/families";
import type { DeviceFamilySupport, NativeLink } from "./contract/link";
import type { DeviceAdapter, DeviceFamily } from "./contract/types";

declare module "@/core/feature" {
  interface Feature {
    /** The devices that the app can reach through this feature. */
    deviceFamilies?: readonly DeviceFamilySupport[];
  }
}

const log = createLog("DeviceRegistry");
const families = new Map<DeviceFamily, DeviceFamilySupport>();
/** Null for an adapter that could not be made. */
const adapters = new Map<string, DeviceAdapter | null>();

/** Takes in the devices of the features above this one, at the start of the app. */
export function registerDeviceFamilies(more: readonly DeviceFamilySupport[]): void {
  for (const support of more) {
    registerDeviceKinds(support);
    families.set(support.family, support);
  }
}

function supportOf(adapterId: string): DeviceFamilySupport | undefined {
  const family = adapterDebugFamily(adapterId);
  return family ? families.get(family) : undefined;
}

function makeAdapter(adapterId: string, make: () => DeviceAdapter): DeviceAdapter | null {
  try {
    return make();
  } catch (failure) {
    log.warn(adapterId, "adapter init failed:", failure);
    return null;
  }
}

/** Null when the build doesn't carry it. The developer's lock is a matter of those who ask. */
export function getAdapter(adapterId: string): DeviceAdapter | null {
  const known = adapters.get(adapterId);
  if (known !== undefined) return known;
  const make = supportOf(adapterId)?.adapters[adapterId];
  if (!make || !isAdapterInBuildFlavor(adapterId)) return null;
  const adapter = makeAdapter(adapterId, make);
  adapters.set(adapterId, adapter);
  return adapter;
}

/** All adapters of this build, in their fixed order. The browser preview has no radio. */
export const getRegisteredAdapters = (): DeviceAdapter[] =>
  getAdapterIds()
    .map(getAdapter)
    .filter((adapter) => adapter !== null && !(isWebPreview && adapter.connectionType === "ble")) as DeviceAdapter[];

export const getBleAdapters = (): DeviceAdapter[] =>
  getRegisteredAdapters().filter(({ connectionType }) => connectionType === "ble");

/** Null where the maker's native module is missing: then there is no link to ask or to drop. */
export function getNativeLink(family: DeviceFamily): NativeLink | null {
  const link = families.get(family)?.link;
  return link?.isAvailable() ? link : null;
}

/** The links of all families, or of those with one sort of device. */
export const getNativeLinks = (sort?: DeviceSort): NativeLink[] =>
  getFamilies(sort).flatMap((family) => getNativeLink(family) ?? []);

/** The native link through which an adapter reaches its devices; null for those in the cloud. */
export function getNativeLinkOf(adapterId: string): NativeLink | null {
  const family = adapterDebugFamily(adapterId);
  return family && getAdapter(adapterId)?.connectionType === "ble" ? getNativeLink(family) : null;
}

/** Which of the account's cloud devices are heard now, by their serial numbers in upper case. Fails when nobody can say. */
export async function fetchOnlineStates(): Promise<ReadonlyMap<string, boolean>> {
  const answers = await Promise.all([...families.values()].map((support) => support.fetchOnlineStates?.() ?? []));
  return new Map(answers.flat().map(({ deviceId, online }) => [deviceId.trim().toUpperCase(), online]));
}
