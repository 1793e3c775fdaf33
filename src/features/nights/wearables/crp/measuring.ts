/*
 * Takes measurements on demand and turns them into readings. measureNow checks the link, lets
 * takeVitals or takeStress collect the values, and throws when the wanted one is missing, so an
 * old value can't pass for a new one.
 */
import type { InstantMeasureKind, SensorData } from "@/features/nights/deviceCore/contract/types";
import { hasSessionVital } from "@/features/nights/deviceCore/contract/vitals";
import type { CrpVitals } from "@/platform/crpModule.types";
import { crpNative } from "./crpNative";
import { bodyReading } from "./readings";

async function takeStress(): Promise<SensorData> {
  const reading = bodyReading({ ...(await crpNative.measureStress()), measured: true, vitalsAt: Date.now() });
  // bodyReading drops a stress of 0, so 0 ends here like no answer.
  if (!reading.extra?.stress) throw new Error("未收到压力数据，请确认戒指已佩戴并重试");
  return reading;
}

/** Takes one value after another: the ring has one light for all. */
async function takeVitals(kind: InstantMeasureKind): Promise<CrpVitals> {
  if (kind === "temperature") return crpNative.measureTemperature();
  const isSnapshot = kind === "health";
  const isPulse = isSnapshot || kind === "single" || kind === "heart_rate";
  // Awaited in turn; if this one fails, the later measurements aren't started.
  const { heartRate } = isPulse ? await crpNative.measureHeartRate() : {};
  const { spo2 } = isSnapshot || kind === "spo2" ? await crpNative.measureSpO2() : {};
  // In a snapshot a failed temperature is left out, so that pulse and oxygen taken before it
  // aren't lost.
  const { temperature } = isSnapshot ? await crpNative.measureTemperature().catch((): CrpVitals => ({})) : {};
  return { heartRate, spo2, temperature };
}

/** A reading of what was measured now, and of nothing that was known before. */
export async function measureNow(kind: InstantMeasureKind): Promise<SensorData> {
  if (!(await crpNative.isConnected())) throw new Error("设备未连接，请先连接戒指");
  if (kind === "stress") return takeStress();
  const { heartRate, spo2, temperature } = await takeVitals(kind);
  const reading = bodyReading({ heartRate, spo2, temperature, measured: true, vitalsAt: Date.now() });
  const { vitals = {} } = reading;
  const isPulse = kind === "single" || kind === "heart_rate";
  // The kind decides what is enough: oxygen or pulse must be there for their own kinds, while a
  // snapshot or temperature needs some session vital.
  const isDone = kind === "spo2" ? vitals.spo2 : isPulse ? vitals.heartRate : hasSessionVital(vitals);
  if (!isDone) throw new Error("未收到测量数据，请确认戒指已佩戴并重试");
  return reading;
}
