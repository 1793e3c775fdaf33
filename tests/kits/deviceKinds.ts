import { vi } from "vitest";
import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";

declare global {
  interface ImportMeta {
    glob(pattern: string, options: { eager: true }): Record<string, Record<string, unknown>>;
  }
}

const modules = import.meta.glob("../../src/features/nights/**/kinds.ts", { eager: true });
const isRecord = (value: unknown): value is DeviceFamilyRecord =>
  typeof value === "object" && value !== null && "kinds" in value;

/** Every test knows the kinds of devices, as the app does before anything is read: also after `vi.resetModules()`. */
vi.mock("@/features/nights/devices/deviceKinds", async (importOriginal) => {
  const known = await importOriginal<typeof import("@/features/nights/devices/deviceKinds")>();
  for (const record of Object.values(modules).flatMap(Object.values)) {
    if (isRecord(record)) known.registerDeviceKinds(record);
  }
  return known;
});
