/*
 * Takes the pillow's module from the simulated phone at each call.
 */
import { phone } from "@simulator/phone";
import type { PillowModule } from "./pillowModule.types";

export const pillowModule = (): PillowModule | null => phone.pillow.module();
