import { useSyncExternalStore } from "react";
import { getCbtiPlanScopeKey, subscribeCbti } from "@/features/mind/cbti/store/planStore";

/** The user, his login and his plan as one name: what was begun for one is dropped once another stands. */
export const usePlanScope = (): string | null =>
  useSyncExternalStore(subscribeCbti, getCbtiPlanScopeKey, getCbtiPlanScopeKey);
