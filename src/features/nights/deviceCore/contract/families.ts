import { type DeviceSort, getFamilyRecords, getKinds, kindOf } from "@/features/nights/devices/deviceKinds";
import type { OwnershipStep } from "../scan/ownershipSteps";
import type { DeviceFamily } from "./types";

declare module "@/features/nights/devices/deviceKinds" {
  interface DeviceKind {
    /** Its places: in lists of kinds, when the radio looks for one kind after another, among the found devices. */
    order?: { listed?: number; scanned?: number; found?: number };
    /** Scans tell it by its bare address, however they write that. */
    isFoundByBareMac?: true;
    /**
     * What the device keeps by itself, and how that is read. "all": everything in one go. "curves": its nights, then the
     * day's curves, with one question at a time. "nights": those alone, and it must be told to watch sleep. "counts": how
     * often it helped. "none": a cloud keeps its nights, or the phone.
     */
    memory: "all" | "curves" | "nights" | "counts" | "none";
    /** It takes no other question after a link: the sync of its memory begins at once. */
    syncsAtOnce?: true;
    /** It forgets the request to watch sleep when that comes too early, and is asked again after these times. */
    remindAfterMs?: readonly number[];
    /** What the makers' SDKs do before it is looked for or linked; nothing where it needs no radio. */
    radio?: {
      scan?: OwnershipStep;
      /** What they do instead while a snore pillow is linked. */
      scanBesidePillow?: OwnershipStep;
      connect?: OwnershipStep;
      /** What they do instead while this very device is linked already. */
      connectAgain?: OwnershipStep;
    };
  }
}

const LAST = 99;

/** Every adapter of the app, in the order in which they are listed and looked for in the cloud. */
export const getAdapterIds = (): string[] =>
  getKinds()
    .filter(({ replacedBy }) => !replacedBy)
    .sort((a, b) => (a.order?.listed ?? LAST) - (b.order?.listed ?? LAST))
    .map(({ adapterId }) => adapterId);

export const scanRankOf = (adapterId: string): number => kindOf(adapterId)?.order?.scanned ?? LAST;
export const foundRankOf = (adapterId: string): number => kindOf(adapterId)?.order?.found ?? LAST;

const rankOf = (family: DeviceFamily) =>
  Math.min(...getKinds().flatMap((kind) => (kind.family === family ? scanRankOf(kind.adapterId) : [])));

/** The makers' SDKs and clouds, in the order in which the radio serves them; those of one sort of device alone. */
export function getFamilies(sort?: DeviceSort): DeviceFamily[] {
  const isMeant = (family: DeviceFamily) =>
    !sort || getKinds().some((kind) => kind.family === family && kind.sort === sort);
  return getFamilyRecords()
    .map(({ family }) => family)
    .filter(isMeant)
    .sort((a, b) => rankOf(a) - rankOf(b));
}

export const adapterDebugFamily = (adapterId: string): DeviceFamily | null => kindOf(adapterId)?.family ?? null;
