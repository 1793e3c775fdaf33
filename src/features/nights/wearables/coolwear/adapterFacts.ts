/*
 * Holds what the app states about the two coolwear devices, and works out which measurement a
 * control command asks for. The names come from `coolwearKinds`, so they are kept in one place. An
 * adapter spreads its facts into itself and may narrow the capabilities that are active.
 */
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type {
  DeviceAdapter,
  DeviceControlCommand,
  InstantMeasureKind,
} from "@/features/nights/deviceCore/contract/types";
import { BRACELET, coolwearKinds, NECKLACE } from "./kinds";

type Facts = Pick<DeviceAdapter, "id" | "name" | "connectionType" | "capabilities">;

export const NECKLACE_FACTS: Facts = {
  id: NECKLACE,
  name: coolwearKinds.kinds[NECKLACE].name,
  connectionType: "ble",
  capabilities: [
    DeviceCapability.SLEEP_MONITOR,
    DeviceCapability.HEART_RATE,
    DeviceCapability.HRV,
    DeviceCapability.SPO2,
    DeviceCapability.TEMPERATURE,
    DeviceCapability.STRESS,
    DeviceCapability.STEPS,
    DeviceCapability.BATTERY,
    DeviceCapability.OTA,
  ],
};

export const BRACELET_FACTS: Facts = {
  id: BRACELET,
  name: coolwearKinds.kinds[BRACELET].name,
  connectionType: "ble",
  capabilities: [
    DeviceCapability.SLEEP_MONITOR,
    DeviceCapability.HEART_RATE,
    DeviceCapability.SPO2,
    DeviceCapability.BATTERY,
  ],
};

/** What a command wants measured; null for any other one, which is nothing to these devices. */
export function wantedMeasurement({ capability, params }: DeviceControlCommand): InstantMeasureKind | null {
  // Temperature has no measurement of its own here: a `measureType` in the command is ignored.
  if (capability === DeviceCapability.TEMPERATURE) return "health";
  const isMeasured = capability === DeviceCapability.SPO2 || capability === DeviceCapability.HEART_RATE;
  // The cast checks nothing, so a `measureType` passes through as it came; only null or undefined
  // falls back to "health".
  return isMeasured ? ((params?.measureType as InstantMeasureKind | undefined) ?? "health") : null;
}
