export { listQelHardwareCandidates, type QelHardwareCandidate } from "@/features/nights/beds/qel/hardware";
export { loadSensorBridgeSettings, updateSensorBridgeSettings } from "./bridgeSettings";
export { offerSensorEpoch, TRUST, willFadeOnSleep } from "./epochGate";
export { selectSoundHardware, watchPillow } from "./pillowBridge";
export { getPillowStatus, getSensorBridgeSnapshot, subscribeSensorBridge } from "./sensorBridge";
export { analyzeSoundAttribution, getBestRecommendedRecipeId, loadSoundAttributionAnalysis } from "./soundAttribution";
export type * from "./types";
export { useSensorBridge } from "./useSensorBridge";
