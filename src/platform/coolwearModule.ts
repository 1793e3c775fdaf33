import { requireOptionalNativeModule } from "expo";
import type { CoolWearModule } from "./coolwearModule.types";

const module = requireOptionalNativeModule<CoolWearModule>("CoolWearNativeModule");

/** The necklace's and bracelet's SDK; null in builds without it, where the app talks to the necklace by itself. */
export const coolwearModule = (): CoolWearModule | null => module;
