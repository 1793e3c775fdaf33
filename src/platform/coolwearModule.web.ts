/*
 * Asks the simulated phone for its module at each call.
 */
import { phone } from "@simulator/phone";
import type { CoolWearModule } from "./coolwearModule.types";

export const coolwearModule = (): CoolWearModule | null => phone.coolwearSdk.module();
