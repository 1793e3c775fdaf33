export * from "./mixAutomation";
export * from "./mixEdits";
export {
  playAgain,
  playRecipe,
  playScene,
  restoreLastMixState,
  resumeMix,
  togglePlayback,
} from "./mixEngine";
export { cancelSensorFades } from "./mixFades";
export {
  getIntentPlaying,
  getPlaybackPausedReason,
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  subscribePlayerState,
  unopenedScenes,
} from "./mixState";
export { pauseMix, setTimer, stopPlayback } from "./mixTransport";
export { nameMix, type PlayedMix, playedMixes, scenesOf } from "./playedMixes";
export { getTodaySoundPlaySeconds } from "./playTracking";
export type * from "./types";
