/*
 * Turns the values of a measurement into one line of text. Each value that was measured gets its
 * own piece, the pieces are joined, and a note is added if something is missing that this kind of
 * measurement should bring on this device. Advice on low oxygen goes in front and takes the place
 * of the plain oxygen figure. Stress has a text of its own and skips all this.
 */
import { asNumber, asRecord, asText } from "@/core/read";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { InstantMeasureKind, MeasurementSnapshot } from "@/features/nights/deviceCore/contract/types";
import { adviseOnOxygen } from "@/features/nights/devices/lowOxygen";
import { traitsOf } from "../traits";

type Value = "heartRate" | "spo2" | "hrv" | "temperature" | "bloodPressure";

/** What a measurement was made for; "健康快照" takes what the device can measure in one go. */
const OWN_VALUE: Partial<Record<InstantMeasureKind, Value>> = {
  single: "heartRate",
  heart_rate: "heartRate",
  spo2: "spo2",
  hrv: "hrv",
  temperature: "temperature",
  blood_pressure: "bloodPressure",
};

interface MeasuringDevice {
  adapterId: string;
  capabilities: readonly DeviceCapability[];
}

/**
 * A kind with a value of its own wants just that one. Others want heart rate and oxygen, plus
 * whatever the device's capabilities add.
 */
function wantedValues(kind: InstantMeasureKind, { adapterId, capabilities }: MeasuringDevice): Value[] {
  const own = OWN_VALUE[kind];
  if (own) return [own];
  const wanted: Value[] = ["heartRate", "spo2"];
  if (capabilities.includes(DeviceCapability.TEMPERATURE)) wanted.push("temperature");
  // The capability alone isn't enough: the device must also give HRV as part of a snapshot, or its
  // absence would be noted each time.
  if (traitsOf(adapterId).hasHrvInSnapshot && capabilities.includes(DeviceCapability.HRV)) wanted.push("hrv");
  return wanted;
}

function bloodPressureOf(extra: MeasurementSnapshot["extra"] = {}): string | null {
  const { sbp, dbp } = asRecord(extra.bloodPressure) ?? extra;
  // Both figures must be there and not 0: 118 and 76 give "118/76". Otherwise a blood pressure
  // that came as text is used.
  return asNumber(sbp) && asNumber(dbp) ? `${sbp}/${dbp}` : (asText(extra.bloodPressure) ?? null);
}

/** What a measurement brought, and whether something is missing that it was made for. */
export function measureText(
  { kind, label }: { kind: InstantMeasureKind; label: string },
  { heartRate, spo2, hrv, bodyTemp, anxietyLevel, extra }: MeasurementSnapshot,
  device: MeasuringDevice,
): string {
  // A stress of 0 is shown as 0, since only null and undefined move on to the next source.
  if (kind === "stress") return `压力测量完成 · ${extra?.stress ?? anxietyLevel ?? "--"}`;
  const bloodPressure = bloodPressureOf(extra);
  // A reading repeats older blood pressures; the one that was asked for is new.
  const isAsked = kind === "blood_pressure" && bloodPressure;
  // Null and 0 both count as not measured. The order of the keys is the order in the text.
  const texts: Record<Value, string | false | null | 0> = {
    heartRate: heartRate && `心率 ${heartRate}`,
    spo2: spo2 && `血氧 ${spo2}%`,
    hrv: hrv && `HRV ${hrv}`,
    temperature: bodyTemp && `体温 ${bodyTemp.toFixed(1)}°C`,
    bloodPressure: isAsked && `血压 ${bloodPressure}`,
  };
  const advice = adviseOnOxygen(spo2);
  // The advice names the figure itself.
  const told = Object.values({ ...texts, ...(advice && { spo2: null }) }).filter(Boolean);
  // The label stands in when there is nothing to tell, unless the advice already fills the line.
  const summary = told.join(" · ") || (advice ? "" : label);
  // Asks texts and not told, so an oxygen value that moved into the advice doesn't count as
  // missing.
  const isMissing = wantedValues(kind, device).some((value) => !texts[value]);
  const result = isMissing ? `${summary}（部分指标未测得，请佩戴并等满60秒）` : summary;
  return [advice, result].filter(Boolean).join("");
}
