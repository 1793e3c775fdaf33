import { useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";
import * as policy from "@/features/user/planMode/planPolicy";
import { getCbtiRuntimeSnapshot, subscribeCbti } from "./store/planStore";

export {
  PLAN_FEATURE_RULES,
  PLAN_MODE_OFF,
  planBedtimeReminderAt,
  planModeFromState,
} from "@/features/user/planMode/planPolicy";

/** The plan's mode for screens. The same object as long as the plan's record is the same. */
export const getPlanMode = (): policy.PlanMode => getCbtiRuntimeSnapshot().mode;
export const usePlanMode = (): policy.PlanMode => useSyncExternalStore(subscribeCbti, getPlanMode, getPlanMode);

export const planBlocks = (feature: policy.PlanFeature, mode = getPlanMode()): boolean =>
  policy.planBlocks(feature, mode);
export const isPlanModeOn = (mode = getPlanMode()): boolean => policy.isPlanModeOn(mode);
export const isInNightWindow = (mode = getPlanMode(), now?: number): boolean => policy.isInNightWindow(mode, now);

const changed = createEmitter<[mode: policy.PlanMode, former: policy.PlanMode]>();
let remembered: policy.PlanMode | undefined;

/** What others act on: neither the week's number nor the AI's figures. */
function keyOf(mode: policy.PlanMode): string {
  const { level, planId, status, track, planDay, wakeAnchor, earliestBedTime, baselineBedTime } = mode;
  const { nightWindow, killSwitch } = mode;
  const times = [wakeAnchor, earliestBedTime, baselineBedTime, nightWindow?.start, nightWindow?.end];
  return [level, planId, status, track, planDay, ...times, killSwitch].map((part) => part ?? "").join("|");
}

function follow(): void {
  const mode = getPlanMode();
  const former = remembered ?? policy.PLAN_MODE_OFF;
  remembered = mode;
  if (keyOf(mode) !== keyOf(former)) changed.emit(mode, former);
}

/** Tells the new mode and the one before it. */
export function onPlanModeChange(listener: (mode: policy.PlanMode, former: policy.PlanMode) => void): () => void {
  if (!remembered) {
    remembered = getPlanMode();
    subscribeCbti(follow);
  }
  return changed.subscribe(listener);
}
