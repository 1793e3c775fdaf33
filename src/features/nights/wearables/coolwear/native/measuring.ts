/*
 * Runs one measurement on the linked device and turns the answer into a reading, or throws a
 * message meant for the wearer. The link is checked first; stress then has a request of its own,
 * while the other kinds share startMeasure.
 */
import type { InstantMeasureKind, SensorData } from "@/features/nights/deviceCore/contract/types";
import { hasSessionVital } from "@/features/nights/deviceCore/contract/vitals";
import { coolwearNative } from "./coolwearNative";
import { readingOf } from "./readings";

const NOT_LINKED = "设备未连接，请先连接戒指";

async function measureStress(adapterId: string): Promise<SensorData> {
  const { fatigue, fatigueLevel, anxiety, anxietyLevel } = await coolwearNative.requestStressMeasure();
  // The word for "invalid" counts like a missing level, so such a result never becomes a reading.
  if (!anxietyLevel || anxietyLevel === "无效") throw new Error("未收到压力数据，请佩戴戒指并等满 60–90 秒");
  return readingOf(adapterId, { fatigue, fatigueLevel, anxiety, anxietyLevel, vitalsAt: Date.now() });
}

/** A reading of what was measured now, and of nothing that was known before. */
export async function measureNow(adapterId: string, kind: InstantMeasureKind): Promise<SensorData> {
  if (!(await coolwearNative.checkConnected())) throw new Error(NOT_LINKED);
  if (kind === "stress") return measureStress(adapterId);
  const isPulse = kind === "single" || kind === "heart_rate";
  const { heartRate, spo2, hrv, temperature } = await coolwearNative.startMeasure(isPulse ? "single" : "health");
  const reading = readingOf(adapterId, { heartRate, spo2, hrv, temperature, vitalsAt: Date.now() });
  const { vitals = {} } = reading;
  // Success is judged by what was asked for: a pulse without spo2 fails an "spo2" request but
  // fulfils "heart_rate". A value of 0 counts as missing.
  const isDone = kind === "spo2" ? vitals.spo2 : isPulse ? vitals.heartRate : hasSessionVital(vitals);
  if (!isDone) throw new Error("未收到测量数据，请确认戒指已佩戴并重试");
  return reading;
}
