import { sessionVitals } from "@/features/nights/deviceCore/contract/vitals";
import { type VitalTimes, withTimes } from "../bridge/vitalTimes";

const BODY = ["heartRate", "spo2", "hrv", "temperature", "fatigue", "fatigueLevel", "anxiety", "anxietyLevel"] as const;
const NO_LEVEL = "无效";

export interface BodyValues {
  heartRate?: number;
  spo2?: number;
  hrv?: number;
  temperature?: number;
  fatigue?: number;
  fatigueLevel?: string;
  anxiety?: number;
  anxietyLevel?: string;
}

export interface HeldValues extends BodyValues {
  /** When the values were measured or last changed. */
  vitalsAt?: number;
  vitalTimes?: VitalTimes;
}

/** What a body can have. A level without a result is none. */
function known(told: BodyValues): BodyValues {
  const values = { ...told, ...sessionVitals(told) };
  return Object.fromEntries(
    BODY.flatMap((name) => (values[name] && values[name] !== NO_LEVEL ? [[name, values[name]]] : [])),
  );
}

export const hasValues = (values: BodyValues): boolean => Object.keys(known(values)).length > 0;

/** What is known of a device's wearer. The device tells what it holds again and again, also on its charger. */
export function createWearer() {
  let told: BodyValues = {};
  let held: HeldValues = {};

  function take(values: BodyValues): BodyValues {
    const news = known(values);
    if (hasValues(news)) {
      held = { ...held, ...news, vitalsAt: Date.now(), vitalTimes: withTimes(held.vitalTimes, news) };
    }
    return news;
  }
  return {
    /** Answers what the device tells for the first time. */
    hear(values: BodyValues, isCharging = false): BodyValues {
      const before = told;
      told = { ...told, ...known(values) };
      if (isCharging) return {};
      const isNew = (name: (typeof BODY)[number]) => ![before[name], held[name]].includes(values[name]);
      return take(Object.fromEntries(BODY.filter(isNew).map((name) => [name, values[name]])));
    },
    /** What was measured just now counts, whatever was told before. */
    measure: take,
    get: (): HeldValues => held,
    forget(): void {
      told = {};
      held = {};
    },
  };
}
