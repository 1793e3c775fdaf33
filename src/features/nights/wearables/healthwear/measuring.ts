/*
 * Runs one measurement on demand and accepts it only if the value that was asked for really came.
 * The result of the native call becomes a `SensorData` reading, which `isDone` checks by kind;
 * otherwise the user gets a text that tells what is missing.
 */
import type { InstantMeasureKind, SensorData } from "@/features/nights/deviceCore/contract/types";
import { hasSessionVital } from "@/features/nights/deviceCore/contract/vitals";
import { healthwearNative } from "./healthwearNative";
import { bodyReading } from "./readings";

const MISSING: Partial<Record<InstantMeasureKind, string>> = {
  stress: "未收到压力数据，请佩戴手环并重试",
  blood_pressure: "未收到血压数据，请佩戴手环并重试",
  temperature: "未收到体温数据，请佩戴手环并重试",
  hrv: "未收到 HRV 数据，请佩戴手环并重试",
};

/**
 * Stress and blood pressure need a value other than 0, while the kinds compared with undefined
 * accept 0. For stress a heart rate is enough.
 */
function isDone(kind: InstantMeasureKind, { vitals = {}, extra = {} }: SensorData): boolean {
  switch (kind) {
    case "stress":
      return Boolean(vitals.heartRate || extra.stress);
    case "blood_pressure":
      return Boolean(extra.sbp);
    case "temperature":
    case "hrv":
    case "spo2":
      return vitals[kind] !== undefined;
    case "single":
    case "heart_rate":
      return vitals.heartRate !== undefined;
    default:
      return hasSessionVital(vitals);
  }
}

/** A reading of what was measured now, and of nothing that was known before. */
export async function measureNow(kind: InstantMeasureKind): Promise<SensorData> {
  if (!(await healthwearNative.isConnected())) throw new Error("设备未连接，请先连接手环");
  // Steps are a count for the day and no result of this measurement, so they are kept out of the
  // reading.
  const { steps: _steps, ...measured } = await healthwearNative.runMeasurement(kind);
  const reading = bodyReading({ ...measured, vitalsAt: Date.now() });
  if (!isDone(kind, reading)) throw new Error(MISSING[kind] ?? "未收到测量数据，请佩戴手环并等待测量完成");
  return reading;
}
