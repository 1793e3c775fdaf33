/*
 * Builds the state a class shows before anything has been played. `stateOf` derives what depends
 * on the episode alone, and `openingState` adds the fixed starting values, the night lab's
 * experiment and the card and draft of the episode 6 lab.
 */
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { isEpisode6LabEpisode } from "@/features/play/nightSchool/lessons/episode6";
import type { ClassFeedState } from "./types";

export const DREAM_SEED = "月光、门、远处的海";

/** What a class is played from. */
export interface ClassScene {
  episode: NightSchoolEpisode;
  classmateAlias: string;
  classmateAvatar: string;
}

/** The part of the state that hangs on the episode. */
export function stateOf({ episode }: ClassScene) {
  const { episodeIndex, season, episode6 } = episode;
  return {
    isEp6: isEpisode6LabEpisode(episodeIndex, season),
    patternOptions: episode6?.patternOptions ?? [],
    bottleneckOptions: episode6?.bottleneckOptions ?? [],
    leverOptions: episode6?.leverOptions ?? [],
  };
}

export function openingState(scene: ClassScene, dataBeatOptions: readonly string[]): ClassFeedState {
  const { episode6, nightLab } = scene.episode;
  const { isEp6, ...options } = stateOf(scene);
  // Outside the episode 6 lab there is no lesson, so card and draft stay null even if the episode
  // carries `episode6`. Inside it, the `full` branch takes `card`, while another branch prefers
  // `sampleCard` and falls back to `card`.
  const lesson = isEp6 ? episode6 : undefined;
  return {
    isTyping: false,
    isPresenting: false,
    canSkipCue: false,
    currentPhase: "cold_open",
    activeLessonCardIndex: null,
    activeGate: null,
    dwellReady: false,
    dataBeatOptions,
    showHomework: false,
    showCeremony: false,
    labGateHints: {},
    wallNote: null,
    labExperiment: nightLab?.experiment ?? null,
    labDreamSeedText: DREAM_SEED,
    isEp6,
    pendingDiagnosisCard: (lesson?.branch === "full" ? undefined : lesson?.sampleCard) ?? lesson?.card ?? null,
    ...options,
    ep6SessionDraft: lesson ? { branch: lesson.branch } : null,
  };
}
