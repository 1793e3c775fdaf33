/*
 * Hooks energy into the app's life: loads the stored state, sends waiting claims and clears memory
 * on reset.
 */
import type { Feature } from "@/core/feature";
import { sendClaims, sendClaimsSoon } from "./claims";
import { loadEnergyState } from "./energyStore";
import { resetEnergyMemory } from "./resetEnergy";

export const energy: Feature = {
  start: loadEnergyState,
  afterSession: sendClaimsSoon,
  onReturn: sendClaims,
  reset: { forget: resetEnergyMemory },
};
