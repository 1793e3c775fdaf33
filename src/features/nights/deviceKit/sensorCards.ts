/*
 * Turns what a device can measure, together with its newest snapshot, into the tiles of its page.
 * One table fixes which quantities have a tile, in what order and with which words; a capability
 * without a row there is left out. The builder looks up the value for each remaining row and fills
 * gaps with a placeholder, and the predicates at the end tell a real value from that placeholder.
 */
import { asText } from "@/core/read";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import type { MetricItem, SensorCard } from "./types";

/** In the order of their tiles. A device's sleep has a page of its own. */
const SENSOR_CARDS: readonly SensorCard[] = [
  { capability: DeviceCapability.HEART_RATE, label: "心率", unit: " bpm" },
  { capability: DeviceCapability.TEMPERATURE, label: "体温", unit: "°C" },
  { capability: DeviceCapability.SPO2, label: "血氧", unit: "%" },
  { capability: DeviceCapability.HRV, label: "HRV", unit: " ms" },
  { capability: DeviceCapability.STEPS, label: "步数", unit: " 步" },
  { capability: DeviceCapability.STRESS, label: "压力", unit: "" },
  { capability: DeviceCapability.BLOOD_PRESSURE, label: "血压", unit: " mmHg" },
  { capability: DeviceCapability.ECG, label: "心电图", unit: "" },
];

/** What a device measures, in words. */
export const measuredLabels = (capabilities: readonly DeviceCapability[]): string[] =>
  SENSOR_CARDS.filter(({ capability }) => capabilities.includes(capability)).map(({ label }) => label);

export const NO_VALUE = "--";

/**
 * Null means that there is nothing to show; `buildMetricItems` then writes `NO_VALUE`.
 */
function measuredValue(capability: DeviceCapability, sensor: LiveSensorSnapshot): MetricItem["value"] {
  const { extra = {} } = sensor;
  switch (capability) {
    case DeviceCapability.HEART_RATE:
      return sensor.heartRate;
    case DeviceCapability.TEMPERATURE:
      // Null has to be caught before `toFixed`, which would throw on it. 36.48 becomes "36.5".
      return sensor.bodyTemp === null ? null : sensor.bodyTemp.toFixed(1);
    case DeviceCapability.SPO2:
      return sensor.spo2;
    case DeviceCapability.HRV:
      return sensor.hrv;
    case DeviceCapability.STEPS:
      return sensor.movementScore;
    case DeviceCapability.BLOOD_PRESSURE:
      return asText(extra.bloodPressure) ?? null;
    case DeviceCapability.ECG:
      return asText(extra.ecgStatus) ?? "可用";
    case DeviceCapability.STRESS:
      // A figure in `extra` goes before `anxietyLevel`. Just undefined and null give way to it, so
      // a stress of 0 is shown as "0".
      return extra.stress === undefined || extra.stress === null ? sensor.anxietyLevel : String(extra.stress);
    default:
      return null;
  }
}

/** What a device can measure, with the newest values. */
export const buildMetricItems = (capabilities: readonly DeviceCapability[], sensor: LiveSensorSnapshot): MetricItem[] =>
  SENSOR_CARDS.filter(({ capability }) => capabilities.includes(capability)).map((config) => ({
    config,
    value: measuredValue(config.capability, sensor) ?? NO_VALUE,
  }));

/**
 * A measured 0 counts as a value. The empty string needs a check of its own, because `??` in
 * `buildMetricItems` lets it through.
 */
export const hasValue = ({ value }: MetricItem): boolean => value !== null && value !== "" && value !== NO_VALUE;
/** The ECG's tile always says something. */
export const isMeasuredValue = (item: MetricItem): boolean =>
  hasValue(item) && item.config.capability !== DeviceCapability.ECG;
