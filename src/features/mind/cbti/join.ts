/*
 * Connects the programme to the app: on start it registers its policy reader and session reset,
 * then loads the saved state. Stopping clears the memory of plan and worries first, then waits for
 * both to drain.
 */
import type { Feature } from "@/core/feature";
import { joinSession } from "@/features/user/account/sessionHooks";
import { registerPlanPolicyReader } from "@/features/user/planMode/planMode";
import { drainCbtiPersistence, getCbtiRuntimeSnapshot, loadCbtiState, resetCbtiMemory } from "./store/planStore";
import { drainWorryPersistence, resetWorryMemory } from "./store/worries";

export const cbti: Feature = {
  start() {
    registerPlanPolicyReader(getCbtiRuntimeSnapshot);
    joinSession({ resetCbtiMemory });
    return loadCbtiState();
  },
  reset: {
    async stop() {
      resetCbtiMemory();
      resetWorryMemory();
      await Promise.all([drainCbtiPersistence(), drainWorryPersistence()]);
    },
  },
};
