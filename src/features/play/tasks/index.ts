export { settlePayments } from "./settlePayments";
export { claimChainBonus, claimTask } from "./taskClaims";
export { getTaskDestination } from "./taskDestinations";
export {
  checkEarlySleepEvidence,
  checkMorningCheckInEvidence,
  checkRingSyncEvidence,
  checkSoundPlayEvidence,
  hydrateTaskEngine,
  keepStreak,
  markEvidenceChainDeviceStep,
  refreshAutoChecks,
  reportSoundPlaySeconds,
  submitTaskEvidence,
} from "./taskEvidence";
export { isOffered } from "./taskRecommender";
export { subscribeTaskEngine } from "./taskRuntime";
export {
  getDailyEnergyProgress,
  getEvidenceChainUI,
  getTaskUIState,
  getTaskUIStates,
  getTonightHomeTaskIds,
  getWeekChallengeUI,
  listUnclaimedTasks,
  markTaskInProgress,
} from "./taskViews";
export type * from "./types";
export { HOME_TASK_IDS } from "./types";
