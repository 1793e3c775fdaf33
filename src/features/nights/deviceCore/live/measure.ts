import { asText } from "@/core/read";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import type { InstantMeasureKind, LiveSensorSnapshot, MeasurementSnapshot, SensorData } from "../contract/types";
import { sessionVitals } from "../contract/vitals";
import { deviceManager } from "../deviceManager";
import { ensureDeviceLinkReady } from "../links/linkReady";
import { updateFromSensorData } from "./applyReading";
import { recallVitals } from "./lastVitals";
import { RESTORED_LABEL } from "./readings/worn";
import { getMeasureStore } from "./receivers";
import { changeSnapshot, holdSession } from "./snapshot";

const BUSY = ["BUSY", "同步进行中", "测量进行中"];
export const BUSY_TEXT = "戒指正忙（可能在同步睡眠），请稍后再试";
/** The ring answers one question at a time. */
export const isBusyFailure = (failure: unknown): boolean =>
  BUSY.some((word) => (failure as Error | null)?.message?.includes(word));

/** Only what this reading brought itself. */
export function snapshotFromMeasurement({ vitals = {}, extra, timestamp }: SensorData): MeasurementSnapshot {
  const { heartRate = null, breathRate = null, spo2 = null, hrv = null, temperature = null } = sessionVitals(vitals);
  return {
    ...blankSnapshot,
    heartRate,
    breathRate,
    spo2,
    hrv,
    bodyTemp: temperature,
    anxietyLevel: asText(extra?.anxietyLevel) ?? null,
    updatedAt: "刚刚",
    updatedAtMs: timestamp,
    ...(extra && { extra }),
  };
}

/** Measures now. Fails with a message that the user may read. */
export async function runDeviceMeasure(kind: InstantMeasureKind = "health"): Promise<MeasurementSnapshot> {
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter || !(await ensureDeviceLinkReady())) throw new Error("设备未连接");
  if (!adapter.requestMeasurement) {
    throw new Error(
      (kindOf(adapter.id)?.sort ?? "worn") !== "worn"
        ? `${adapter.name}不支持即时点测。床垫/雷达/枕头是持续监测，心率血氧请用戒指或手环。`
        : "当前设备不支持测量",
    );
  }
  const reading: SensorData = { ...(await adapter.requestMeasurement(kind)), isAsked: true };
  updateFromSensorData(reading);
  // The open screens hear of it as of any other reading.
  deviceManager.emitDataUpdate(reading);
  return snapshotFromMeasurement(reading);
}

function withRestored(snapshot: LiveSensorSnapshot, vitals: NonNullable<SensorData["vitals"]>): LiveSensorSnapshot {
  const held = [snapshot.heartRate, snapshot.spo2, snapshot.hrv, snapshot.bodyTemp].some((value) => value !== null);
  return {
    ...snapshot,
    heartRate: snapshot.heartRate ?? vitals.heartRate ?? null,
    spo2: snapshot.spo2 ?? vitals.spo2 ?? null,
    hrv: snapshot.hrv ?? vitals.hrv ?? null,
    bodyTemp: snapshot.bodyTemp ?? vitals.temperature ?? null,
    ...(!held && { updatedAt: RESTORED_LABEL, updatedAtMs: null }),
  };
}

/** Fills the gaps with what the device last measured, in this run or an earlier one. Never fails. */
export async function restoreLastMeasureVitals(): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  const deviceId = adapter?.getMac();
  if (!adapter || !deviceId || adapter.connectionType === "cloud") return;
  const device = { adapterId: adapter.id, deviceId };
  const isShown = holdSession(device);
  try {
    const stored = await recallVitals(device);
    const vitals = stored ?? (await getMeasureStore()?.getMeasureHistory({ deviceId, limit: 1 }))?.[0]?.vitals;
    if (vitals && isShown()) changeSnapshot((snapshot) => withRestored(snapshot, vitals));
  } catch {
    // The page then shows what the device says from now on.
  }
}
