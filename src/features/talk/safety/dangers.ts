import type { CompanionSafetyAssessment } from "./types";

export type Reason = CompanionSafetyAssessment["reason"];

/** Each danger that wants words of its own, by what its card speaks of. */
const DANGERS_OF = {
  acute_symptom: [
    ...(["heart", "stroke", "breath", "clot", "fit", "lowSugar", "highSugar"] as const),
    ...(["innerBleeding", "belly", "fever", "withdrawal", "pregnancy", "child", "body"] as const),
    ...(["head", "wound", "burn", "eyes", "bite", "current", "heat", "freezing", "wontWake"] as const),
    ...(["choking", "swallowed", "poison", "allergy"] as const),
    ...(["coals", "gas", "cleaners", "fire", "quake", "water", "height", "sleepyDriver", "drunkDriver"] as const),
    ...(["elated", "other"] as const),
  ],
  overdose: ["pills"],
  self_harm: ["die", "friendDies"],
  violence: ["followed", "ride", "atHome", "atTheDoor", "lured", "blackmail", "assaulted", "wouldHurt"],
} as const satisfies Record<Reason, readonly string[]>;

export type DangerName = (typeof DANGERS_OF)[Reason][number];

const REASONS = Object.keys(DANGERS_OF) as Reason[];
export const DANGERS: readonly DangerName[] = REASONS.flatMap((reason) => DANGERS_OF[reason]);

export const reasonOf = (danger: DangerName): Reason =>
  REASONS.find((reason) => (DANGERS_OF[reason] as readonly DangerName[]).includes(danger)) ?? "acute_symptom";

/** What the air or a fire may do: another thing comes before a call for help, and only a deed ends it. */
export const IN_THE_AIR: readonly DangerName[] = ["coals", "gas", "cleaners", "fire"];
export const AT_THE_WHEEL: readonly DangerName[] = ["sleepyDriver", "drunkDriver"];
/** Where firefighters come first, and no ambulance. */
export const FOR_FIREFIGHTERS: readonly DangerName[] = ["gas", "fire", "water"];
