/*
 * Takes the ring's module from the simulated phone at each call.
 */
import { phone } from "@simulator/phone";
import type { CrpModule } from "./crpModule.types";

export const crpModule = (): CrpModule | null => phone.ring.module();
