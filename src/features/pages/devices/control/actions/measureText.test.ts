/*
 * Checks the text for a measurement's outcome, row by row: the kind, what differs from the common
 * values, the device and the words expected.
 */
import { expect, it } from "vitest";
import type { InstantMeasureKind } from "@/features/nights/deviceCore/contract/types";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { measureText } from "./measureText";

type Device = Parameters<typeof measureText>[2];
type Case = [InstantMeasureKind, Partial<LiveSensorSnapshot>, Device, string];

/**
 * Each row is laid over these, so a row must set heartRate or spo2 to null to have it count as not
 * measured.
 */
const values = { ...blankSnapshot, heartRate: 62, spo2: 97 };
const MISSING = "（部分指标未测得，请佩戴并等满60秒）";
const ring: Device = { adapterId: "crp-smart-ring", capabilities: [] };
// The two HRV rows belong together: a coolwear-ring without the capability lacks nothing, with it
// the missing HRV is noted. At 84% the advice names the oxygen figure, so the usual "血氧 84%" isn't
// repeated after it.
it.each<Case>([
  ["health", {}, ring, "心率 62 · 血氧 97%"],
  ["health", {}, { ...ring, capabilities: ["temperature"] }, `心率 62 · 血氧 97%${MISSING}`],
  ["health", {}, { ...ring, adapterId: "coolwear-ring" }, "心率 62 · 血氧 97%"],
  ["health", {}, { adapterId: "coolwear-ring", capabilities: ["hrv"] }, `心率 62 · 血氧 97%${MISSING}`],
  ["spo2", { heartRate: null }, ring, "血氧 97%"],
  [
    "heart_rate",
    { spo2: 84 },
    ring,
    "血氧 84% 偏低。先坐起来，把手捂热，戴紧再测一次。还是低于 90%，或者喘不上气，马上打急救电话。心率 62",
  ],
  ["single", { heartRate: null, spo2: null }, ring, `测量${MISSING}`],
  ["temperature", { heartRate: null, spo2: null, bodyTemp: 36.52 }, ring, "体温 36.5°C"],
  ["blood_pressure", { heartRate: null, spo2: null, extra: { sbp: 118, dbp: 76 } }, ring, "血压 118/76"],
  ["stress", { extra: { stress: 42 } }, ring, "压力测量完成 · 42"],
])("says what a measurement of %s brought: %o", (kind, brought, device, text) => {
  expect(measureText({ kind, label: "测量" }, { ...values, ...brought }, device)).toBe(text);
});
