import { phone } from "@simulator/phone";
import type { HealthWearExtendedModule, HealthWearModule } from "./healthwearModule.types";

export const healthwearModule = (): HealthWearModule | null => phone.band.module();
export const healthwearExtendedModule = (): HealthWearExtendedModule | null => phone.band.extendedModule();
