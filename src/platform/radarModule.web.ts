/*
 * Takes the radar's module from the simulated phone at each call.
 */
import { phone } from "@simulator/phone";
import type { RadarModule } from "./radarModule.types";

export const radarModule = (): RadarModule | null => phone.radar.module();
