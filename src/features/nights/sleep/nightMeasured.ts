import { getStoredNight } from "./nightStore";
import { isObjectiveNight } from "./reportMode";
import { isWholeNight, sleepOfNight } from "./sleepSpan";
import type { NightDate } from "./types";

/** True when a device or the phone has measured the whole night: its figures then stay, whatever is typed in. */
export function isNightMeasured(nightDate: NightDate): boolean {
  const night = getStoredNight(nightDate);
  return night !== null && isObjectiveNight(night) && isWholeNight(sleepOfNight(night));
}
