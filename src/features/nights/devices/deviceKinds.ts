/**
 * How the app deals with a device, whoever made it. What is worn measures when it is asked, and keeps nights; a radar
 * watches who lies before it; a bed tells its maker's cloud; a pillow helps, and counts how often.
 */
export type DeviceSort = "worn" | "radar" | "bed" | "pillow";

/**
 * What the whole app knows of one kind of device. Its family declares it beside the adapter, and features above add their
 * questions with `declare module`. It is there from the start: words, figures and small rules, no code of the device.
 */
export interface DeviceKind {
  name: string;
  /** What the user calls it; "设备" where that is all that can be said. */
  noun?: string;
  sort: DeviceSort;
  /** A bed that measures the whole sleeper, and so takes the main roles as a radar does. */
  isMattress?: true;
  /** Never heard by the phone itself. */
  isOnlyInCloud?: true;
  /** The address under which its readings arrive, where the printed one is another; null for any that isn't. */
  heardAs?(printed: string): string | null;
  /** An old name of this other kind, which lists may still hold. It has no adapter. */
  replacedBy?: string;
}

/** The kinds that are reached through one maker's SDK or cloud. */
export interface DeviceFamilyRecord {
  family: string;
  /** For the developer's lock on this family. */
  lockLabel: string;
  /** Of a build that carries this maker's SDK and no other wearable's; absent for families that every build has. */
  buildLabel?: string;
  /** By adapter id. */
  kinds: Readonly<Record<string, DeviceKind>>;
}

const families = new Map<string, DeviceFamilyRecord>();
const kinds = new Map<string, DeviceKind & { family: string }>();

/** Takes in the kinds of the features that bring devices, before anything is read. */
export function registerDeviceKinds(record: DeviceFamilyRecord): void {
  const { family } = record;
  families.set(family, record);
  for (const [adapterId, kind] of Object.entries(record.kinds)) kinds.set(adapterId, { ...kind, family });
}

export const getFamilyRecords = (): DeviceFamilyRecord[] => [...families.values()];
export const getFamilyRecord = (family: string): DeviceFamilyRecord | undefined => families.get(family);
/** Nothing for what a newer version of the app may have stored. */
export const kindOf = (adapterId: string) => kinds.get(adapterId);
export const getKinds = () => [...kinds].map(([adapterId, kind]) => ({ ...kind, adapterId }));
export const adapterIdsOf = (sort: DeviceSort): string[] =>
  getKinds().flatMap((kind) => (kind.sort === sort && !kind.replacedBy ? kind.adapterId : []));
