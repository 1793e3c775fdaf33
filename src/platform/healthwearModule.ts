import { requireOptionalNativeModule } from "expo";
import type { HealthWearExtendedModule, HealthWearModule } from "./healthwearModule.types";

const module = requireOptionalNativeModule<HealthWearModule>("HealthWearNativeModule");
const extended = requireOptionalNativeModule<HealthWearExtendedModule>("HealthWearExtendedModule");

/** The band's SDK; null in builds without it. */
export const healthwearModule = (): HealthWearModule | null => module;
/** Its second half: settings, sports, firmware and stored ECGs. */
export const healthwearExtendedModule = (): HealthWearExtendedModule | null => extended;
