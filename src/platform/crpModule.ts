import { requireOptionalNativeModule } from "expo";
import type { CrpModule } from "./crpModule.types";

const module = requireOptionalNativeModule<CrpModule>("CRPNativeModule");

/** The smart ring's SDK; null in builds without it. */
export const crpModule = (): CrpModule | null => module;
