import type { CrpUserInfo } from "@/platform/crpModule.types";
import { defaultProfile } from "./profileStore";
import type { UserProfile } from "./types";

const STEP_PER_HEIGHT = { 1: 0.415, 0: 0.413 };
const between = (least: number, value: number, most: number) => Math.min(Math.max(value, least), most);

export function getCrpUserInfoFromProfile(profile: UserProfile): CrpUserInfo {
  const gender = profile.gender === "male" ? 1 : 0;
  const height = between(100, profile.height || defaultProfile.height, 250);
  const steps = profile.stepsLength ?? 0;
  return {
    height,
    weight: between(30, profile.weight || defaultProfile.weight, 200),
    age: between(5, profile.age || defaultProfile.age, 120),
    gender,
    stepsLength: steps > 0 ? between(30, steps, 120) : Math.round(height * STEP_PER_HEIGHT[gender]),
  };
}
