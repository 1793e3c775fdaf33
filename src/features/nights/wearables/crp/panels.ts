export { CrpOtaPanel } from "./CrpOtaPanel";
export { CrpRingPanel } from "./CrpRingPanel";
export { CrpWorkoutPanel } from "./CrpWorkoutPanel";
