export { getRecordings, getRecordingsForSession, subscribeRecordings } from "./clipStore";
export {
  getCurrentSession,
  getLastSession,
  getMonitoringState,
  startSleepMonitoring,
  stopSleepMonitoring,
  subscribeMonitoring,
} from "./phoneMonitor";
export { type PlayedRecording, playRecording } from "./playRecording";
export { getStageColor, getStageLabel } from "./stageLook";
export type * from "./types";
