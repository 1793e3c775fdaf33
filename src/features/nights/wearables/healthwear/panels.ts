export { HealthWearEcgPanel } from "./ecg/HealthWearEcgPanel";
export { HealthWearBandPanel } from "./HealthWearBandPanel";
export { HealthWearOtaPanel } from "./HealthWearOtaPanel";
export { HealthWearSettingsPanel } from "./HealthWearSettingsPanel";
export { HealthWearSportPanel } from "./HealthWearSportPanel";
