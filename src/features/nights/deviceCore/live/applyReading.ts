/*
 * Takes in the readings of devices, merges them into the live snapshot and passes them on for
 * storing. The kind of device decides which branch does both. A reading reaches the snapshot at
 * once, while passing it on waits for the check that the device is the user's own. Readings of
 * devices not in use take only that second way.
 */
import { type DeviceSort, kindOf } from "@/features/nights/devices/deviceKinds";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { withPlausibleStages } from "@/features/nights/sleep/sleepMinutes";
import { notifySleepDataUpdated } from "@/features/nights/sleep/sleepRecords";
import type { LiveSensorSnapshot, SensorData } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { shouldApplySensorUpdate } from "../session";
import { bandBranch } from "./readings/band";
import { type ReadingBranch, start } from "./readings/branch";
import { cloudBranch } from "./readings/cloud";
import { crpBranch } from "./readings/crp";
import { pillowBranch } from "./readings/pillow";
import { nightOf } from "./readings/worn";
import { holdAccount, isOwnDevice, noteDeviceFacts, showReading } from "./snapshot";

const BRANCHES: Readonly<Record<DeviceSort, ReadingBranch>> = {
  worn: bandBranch,
  radar: cloudBranch,
  bed: cloudBranch,
  pillow: pillowBranch,
};

/**
 * A memory of "curves" outweighs the sort, and an adapter of unknown kind is treated as worn.
 */
function branchOf(adapterId: string): ReadingBranch {
  const { sort = "worn", memory } = kindOf(adapterId) ?? {};
  return memory === "curves" ? crpBranch : BRANCHES[sort];
}

/** What the screens of the night take from the snapshot. */
const sleepFace = (snapshot: LiveSensorSnapshot): string =>
  [
    nightOf(snapshot),
    snapshot.extra?.sleepEndTimeMs,
    snapshot.extra?.sleepSyncStatus,
    snapshot.updatedAt === "缓存",
  ].join();

const withoutOddStages = (reading: SensorData): SensorData =>
  reading.sleep ? { ...reading, sleep: withPlausibleStages(reading.sleep) } : reading;

async function passOn(branch: ReadingBranch, reading: SensorData): Promise<void> {
  // Held before the wait: if the account changes while ownership is looked up, the reading is
  // dropped instead of landing with the next user.
  const isSameAccount = holdAccount();
  if ((await isOwnDevice(reading)) && isSameAccount()) branch.passOn(reading);
}

/** Files what a device told that isn't the one in use: nothing of it shows as live. */
export const fileReading = (reading: SensorData): void =>
  start("reading", passOn(branchOf(reading.adapterId), withoutOddStages(reading)));

/** Pulls hand over what the manager has told already. */
const applied = new WeakSet<SensorData>();

/** Where every reading ends, whoever asked for it. */
export function updateFromSensorData(told: SensorData | null | undefined): void {
  if (!told || applied.has(told) || !shouldApplySensorUpdate(told)) return;
  // Marks the object as told, not the copy made below, since that object is what comes again. A
  // refused reading stays unmarked and can still count later.
  applied.add(told);
  const reading = withoutOddStages(told);
  const branch = branchOf(reading.adapterId);
  noteDeviceFacts(reading.device ?? {});
  // Must be taken before the snapshot changes, so that the sleep screens are told only if what
  // they show differs.
  const before = sleepFace(currentLiveSensor().snapshot);
  showReading(reading, (base) => branch.merge(reading, base));
  start("reading", passOn(branch, reading));
  if (sleepFace(currentLiveSensor().snapshot) !== before) notifySleepDataUpdated();
}

deviceManager.on("dataUpdate", updateFromSensorData);
