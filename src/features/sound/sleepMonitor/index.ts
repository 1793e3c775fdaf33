export { getRecordings, getRecordingsForSession, subscribeRecordings } from "./clipStore";
export { showNightPage } from "./heldScreen";
export { DAWN, isBegunLate, LEAST_COVERAGE, timesAwake, wholeStages } from "./measuredNight";
export { isNightSaved, markRewarded } from "./nightRecords";
export {
  getCurrentSession,
  getLastSession,
  getMonitoringState,
  startSleepMonitoring,
  stopSleepMonitoring,
  subscribeFinishedSessions,
  subscribeMonitorEpochs,
  subscribeMonitoring,
  subscribeMonitorStarts,
} from "./phoneMonitor";
export { type PlayedRecording, playRecording } from "./playRecording";
export { getStageColor, getStageLabel } from "./stageLook";
export type * from "./types";
