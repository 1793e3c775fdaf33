import { asNumber } from "@/core/read";
import { parseTimeText } from "@/core/time";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import { ingestRadarSleepReport } from "@/features/nights/sleep/ingest/bedReports";
import { ingestDeviceSensorSnapshot } from "@/features/nights/sleep/ingest/readings";
import { stageTimestampToMs } from "@/features/nights/sleep/sleepMinutes";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import type { SensorData } from "../../contract/types";
import { getAdapter } from "../../registry";
import { type ReadingBranch, start, storeMeasurement } from "./branch";

/** An empty bed is told as a rate of 0. */
const ratesOf = ({ vitals }: SensorData) => ({
  heartRate: vitals?.heartRate || undefined,
  breathRate: vitals?.breathRate || undefined,
});

/** When the cloud got the record, and how it writes that. */
function recordTime({ extra }: SensorData): { text: string; at: number | null } | null {
  const time = extra?.timeStamp ?? extra?.lastUpdated;
  if ((time ?? "") === "") return null;
  return { text: String(time), at: stageTimestampToMs(asNumber(Number(time)) ?? parseTimeText(time)) };
}

function ageOf(reading: SensorData, hasVitals: boolean) {
  const now = { updatedAtMs: hasVitals ? reading.timestamp : null };
  if (reading.extra?.dataSource === "radar_ble") {
    return { ...now, updatedAt: hasVitals ? "刚刚（BLE）" : "等待 BLE 数据" };
  }
  const time = recordTime(reading);
  if (time) return { updatedAt: time.text, updatedAtMs: time.at };
  return { ...now, updatedAt: hasVitals ? "刚刚" : "暂无云端数据" };
}

/** A cloud that can't be asked, or that doesn't hear the device, leaves what was told last: nobody sees the bed now. */
const isOfNow = ({ adapterId, extra }: SensorData): boolean =>
  extra?.online !== 0 && getAdapter(adapterId)?.wasReached?.() !== false;

/** Radars and cloud beds tell everything anew each time: nothing of the reading before stays. */
export const cloudBranch: ReadingBranch = {
  merge(reading) {
    const { heartRate = null, breathRate = null } = ratesOf(reading);
    const { sleep, extra } = reading;
    return {
      ...blankSnapshot,
      heartRate,
      breathRate,
      sleepTotalMinutes: sleep?.totalMinutes ?? null,
      sleepDeepMinutes: sleep?.deepMinutes ?? null,
      sleepLightMinutes: sleep?.lightMinutes ?? null,
      sleepRemMinutes: sleep?.remMinutes ?? null,
      sleepAwakeMinutes: sleep?.awakeMinutes ?? null,
      ...ageOf(reading, heartRate !== null || breathRate !== null),
      ...(extra && { extra }),
    };
  },

  passOn(reading) {
    if (!canIngestDeviceHealth()) return;
    if (reading.sleep?.totalMinutes) start("report", ingestRadarSleepReport(reading));
    if (!isOfNow(reading)) return;
    const vitals = ratesOf(reading);
    start("presence", ingestDeviceSensorSnapshot({ ...reading, vitals: { ...reading.vitals, ...vitals } }));
    if (vitals.heartRate || vitals.breathRate) storeMeasurement(reading, vitals, reading.timestamp);
  },
};
