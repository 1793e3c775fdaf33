import type { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";

/** One step of the way to a linked device. */
export interface LinkStep {
  key: string;
  label: string;
  done: boolean;
  active: boolean;
}

/** How one measured quantity is shown. */
export interface SensorCard {
  capability: DeviceCapability;
  label: string;
  /** Written after the value; words bring their own blank. */
  unit: string;
}

export interface MetricItem {
  config: SensorCard;
  /** "--", "" and null all say that there is none. */
  value: number | string | null;
}

export type DeviceHubTab = "overview" | "trends" | "sleep" | "workout" | "settings";
export type TrendChart = "heartRate" | "spo2" | "hrv" | "stress" | "temperature" | "bloodPressure";

export interface DeviceQuickAction {
  key: string;
  title: string;
  subtitle?: string;
  /** "health_snapshot", "refresh" or "activity"; the settings' gear for any other. */
  icon: string;
  loading?: boolean;
  disabled?: boolean;
  onPress?: () => void;
}
