import type { Feature } from "@/core/feature";
import { loadEnergyState } from "./energyStore";
import { resetEnergyMemory } from "./resetEnergy";

export const energy: Feature = { start: loadEnergyState, reset: { forget: resetEnergyMemory } };
