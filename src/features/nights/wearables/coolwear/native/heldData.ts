import type { CoolWearSleepSummary, CoolWearVitals } from "@/platform/coolwearModule.types";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import { createDayCount } from "../../bridge/dayCount";
import { type BodyValues, createWearer } from "../wearer";

interface Night {
  sleep?: CoolWearSleepSummary;
  /** The nights that the device keeps. */
  sleepHistory?: DeviceSleepNight[];
}

type Facts = Pick<CoolWearVitals, "battery" | "charging" | "firmwareVersion">;

/** What a device told that wasn't known. */
export interface DeviceNews extends BodyValues, Night {
  steps?: number;
}

const told = <Fields extends object>(fields: Fields): Partial<Fields> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== null)) as never;

/** What the SDK has told of the device that is linked. */
export function createHeldData(getMac: () => string) {
  const wearer = createWearer();
  const steps = createDayCount("coolwear");
  let facts: Facts = {};
  let night: Night = {};

  return {
    /** Answers the news. `isMeasured`: the values were taken just now. */
    note({ steps: count, sleep, sleepHistory, ...rest }: CoolWearVitals, isMeasured = false): DeviceNews {
      const { battery, charging, firmwareVersion } = rest;
      facts = { ...facts, ...told({ battery: battery || undefined, charging, firmwareVersion }) };
      night = { ...night, ...told({ sleep, sleepHistory }) };
      const values = isMeasured ? wearer.measure(rest) : wearer.hear(rest, facts.charging);
      const isWalk = steps.note(getMac(), count);
      return { ...values, ...told({ steps: isWalk ? count : undefined, sleep, sleepHistory }) };
    },
    getFacts: (): Facts => facts,
    getBody: wearer.get,
    /** Since midnight; undefined while the device hasn't told any. */
    getSteps: (): number | undefined => steps.today(getMac()),
    getNight: (): Night => night,
    /** Forgets the last night: the next one is told anew. */
    forgetNight(): void {
      night = {};
    },
    forget(): void {
      facts = {};
      night = {};
      wearer.forget();
    },
  };
}
