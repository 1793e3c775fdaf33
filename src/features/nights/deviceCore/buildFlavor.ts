/*
 * Decides which adapters this build serves: the build's stack is read once, kept for the run, and
 * compared with an adapter's family.
 */
import { getFamilyRecord } from "@/features/nights/devices/deviceKinds";
import { deviceSdkStack } from "@/platform/buildInfo";
import { adapterDebugFamily } from "./contract/families";
import type { DeviceFamily } from "./contract/types";

/** Which wearable makers' SDKs the build carries: all of them, or a single one. */
export type DeviceSdkStack = "full" | DeviceFamily;

let stack: DeviceSdkStack | undefined;

function readStack(): DeviceSdkStack {
  const told = deviceSdkStack();
  // A name without a labelled family record counts as "full", which allows every adapter.
  return typeof told === "string" && getFamilyRecord(told)?.buildLabel ? told : "full";
}

export function getDeviceSdkStack(): DeviceSdkStack {
  stack ??= readStack();
  return stack;
}

export const isSingleSdkBuildFlavor = (): boolean => getDeviceSdkStack() !== "full";
export const getDeviceSdkStackLabel = (): string => getFamilyRecord(getDeviceSdkStack())?.buildLabel ?? "全量";

export function isAdapterInBuildFlavor(adapterId: string): boolean {
  if (!isSingleSdkBuildFlavor()) return true;
  // In a single-SDK build a family without `buildLabel` still passes, while an adapter whose
  // family has no record does not.
  const record = getFamilyRecord(adapterDebugFamily(adapterId) ?? "");
  return record !== undefined && (!record.buildLabel || record.family === getDeviceSdkStack());
}
