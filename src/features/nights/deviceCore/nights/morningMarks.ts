import { bareTexts } from "@/core/bareTexts";
import { asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { createStoredState, type StoredState } from "@/core/storedState";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { kv } from "@/platform/kv";
import type { DeviceRef } from "../contract/types";
import { sensorDeviceKey } from "../session";

/**
 * The date on which a device last told its whole night. Behind the date stands what it told of a night that may still go
 * on.
 */
const mark = { storage: bareTexts(kv), empty: () => "", decode: asText };
/** Whoever takes the phone over has not slept with the device: its night is not told again to him. */
const marks = createStoredFamily<string>({ ...mark, prefix: "lastMorningSleepSyncDate:", follows: "phone" });
const namelessMark = createStoredState<string>({ ...mark, key: "lastMorningSleepSyncDate", follows: "account" });

function markOf(device: DeviceRef): StoredState<string> {
  const id = sensorDeviceKey(device);
  return id ? marks(id) : namelessMark;
}

/** Fails when it can't be read: a night must not be told twice. */
export async function readMorningMark(device: DeviceRef) {
  const stored = markOf(device);
  const [date, told] = (await stored.load()).split(" ");
  if (!stored.isLoaded()) throw new Error("morning mark not readable");
  const isToday = date === getNightDateFromDate();
  return { isDone: isToday && told === undefined, told: (isToday && Number(told)) || 0 };
}

export async function writeMorningMark(device: DeviceRef, told?: number): Promise<void> {
  await markOf(device).change(() => [getNightDateFromDate(), told].filter(Boolean).join(" "));
}
