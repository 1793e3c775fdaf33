import { requireOptionalNativeModule } from "expo";
import type { PillowModule } from "./pillowModule.types";

const module = requireOptionalNativeModule<PillowModule>("PillowNativeModule");

/** The snore pillow's SDK; null on iPhones and in builds without it. */
export const pillowModule = (): PillowModule | null => module;
