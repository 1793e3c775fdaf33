import { requireOptionalNativeModule } from "expo";
import type { RadarModule } from "./radarModule.types";

const module = requireOptionalNativeModule<RadarModule>("RadarNativeModule");

/** The bio-radar's Bluetooth link; null on iPhones and in builds without it. */
export const radarModule = (): RadarModule | null => module;
