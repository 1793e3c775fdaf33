import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import { deviceNight, lastMorning } from "./deviceNight";
import { keepState } from "./keptState";
import { bodyAt, midnight } from "./wearer";

/**
 * A necklace or a bracelet, whoever talks to it: the app itself or its maker's SDK. Off the body it keeps the last values
 * and the last day's steps. People and tests set the fields at any time.
 */
export function createCoolwearDevice(kind: "necklace" | "bracelet", mac: string, name: string) {
  const device = keepState(kind, {
    mac,
    name,
    isInReach: false,
    isWorn: true,
    isCharging: false,
    battery: 76,
    /** So wrong is its clock. */
    clockShiftMs: 0,
    /** Newest first. */
    nights: [] as DeviceSleepNight[],
    steps: 0,
    /** It takes questions and never answers. */
    isMute: false,
    answerMs: 60,
    measureMs: 4000,
  });
  let last: { at: number; body: Partial<ReturnType<typeof bodyAt>> } = { at: 0, body: {} };
  let countedOn = 0;

  function stepsNow(): number {
    if (device.isWorn && countedOn && countedOn !== midnight()) device.steps = 0;
    countedOn = midnight();
    return device.steps;
  }
  return Object.assign(device, {
    /** What it holds of its wearer, and since when. */
    held() {
      if (device.isWorn) last = { at: Date.now(), body: bodyAt(Date.now()) };
      return last;
    },
    stepsNow,
    walk(steps: number) {
      device.steps = stepsNow() + steps;
    },
    /** Last night, or the one that ended then. */
    sleep(endTimeMs = lastMorning(), totalMinutes = 440) {
      device.nights = [deviceNight(endTimeMs, totalMinutes), ...device.nights].slice(0, 7);
    },
  });
}

export type CoolwearDevice = ReturnType<typeof createCoolwearDevice>;
