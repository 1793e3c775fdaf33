import { deviceSdkStack } from "@/platform/buildInfo";
import { adapterDebugFamily } from "./contract/families";
import type { DeviceFamily } from "./contract/types";

const STACK_LABELS = {
  full: "全量",
  crp: "CRP 分包",
  coolwear: "CoolWear 分包",
  healthwear: "HealthWear 分包",
} as const;

/** Which wearable makers' SDKs the build carries: all of them, or a single one. */
export type DeviceSdkStack = keyof typeof STACK_LABELS;

const EVERYWHERE: readonly (DeviceFamily | null)[] = ["radar", "pillow", "mqtt"];
let stack: DeviceSdkStack | undefined;

function readStack(): DeviceSdkStack {
  const told = deviceSdkStack();
  return typeof told === "string" && Object.hasOwn(STACK_LABELS, told) ? (told as DeviceSdkStack) : "full";
}

export function getDeviceSdkStack(): DeviceSdkStack {
  stack ??= readStack();
  return stack;
}

export const isSingleSdkBuildFlavor = (): boolean => getDeviceSdkStack() !== "full";
export const getDeviceSdkStackLabel = (): string => STACK_LABELS[getDeviceSdkStack()];

export function isAdapterInBuildFlavor(adapterId: string): boolean {
  const family = adapterDebugFamily(adapterId);
  return !isSingleSdkBuildFlavor() || EVERYWHERE.includes(family) || family === getDeviceSdkStack();
}
