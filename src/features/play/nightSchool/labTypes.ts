/*
 * The shapes that the night lab's modules pass to each other and store. A `LabSleepContext`
 * supplies what an experiment is built from, and the `NightLabExperiment` then gathers the chosen
 * cause, the practice and at last an `ExperimentResult`. Results of like experiments add up in a
 * `SleepRecipe`. `NightLabState` is what store.ts keeps, so a changed field also concerns data
 * already saved.
 */
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { SleepRecord } from "@/features/nights/sleep/types";
import type { MainConcern, SleepPersona } from "@/features/user/profile/types";

export type LabExperimentKind =
  | "sleep_onset_lab"
  | "wake_repair_lab"
  | "deep_sleep_lab"
  | "bedtime_boundary_lab"
  | "emotion_archive_lab"
  | "dream_seed_lab";

export type LabMetric = "latency" | "awakenings" | "deep_ratio" | "duration" | "score" | "subjective_energy";

export interface LabHypothesis {
  id: string;
  label: string;
  description: string;
}

/** Tonight's one small action against the chosen cause. */
export interface LabPrescription {
  id: string;
  title: string;
  actionLabel: string;
  action: HomeInsightAction;
  homeworkKind: "breath_60s" | "checklist_3" | "play_sound_30s";
  introLines: readonly string[];
  checklistItems?: readonly string[];
}

/**
 * `insufficient_data` means that nothing could be judged; unlike a miss, it marks the recipe as
 * uncertain and not as ineffective.
 */
export type ResultBucket = "hit" | "partial" | "miss" | "insufficient_data";

export interface ExperimentResult {
  bucket: ResultBucket;
  /**
   * An ISO time. It becomes the recipe's `lastTestedAt`, which `listRecipes` compares as text, so
   * the format must stay uniform.
   */
  revealedAt: string;
  metricLabel: string;
  /**
   * Set by a device verdict only, since a diary has no baseline to compare with.
   */
  beforeText?: string;
  afterText?: string;
  evidence: string;
}

/** One evening with one thing changed, and what the morning said to it. */
export interface NightLabExperiment {
  id: string;
  nightDate: string;
  /**
   * Decides how the result is judged: `device` by sleep records, the other two by the diary of the
   * night.
   */
  dataSource: "device" | "diary" | "seed";
  confidence: "high" | "medium" | "low";
  kind: LabExperimentKind;
  mainConcern: string;
  anomalyDimension: LabMetric;
  anomalyText: string;
  anomalyEvidence: string;
  hypothesisOptions: readonly LabHypothesis[];
  selectedHypothesisId?: string;
  selectedHypothesisLabel?: string;
  prescription?: LabPrescription;
  /**
   * Comes before `anomalyDimension` when the result is judged; without it, that one is used.
   */
  verificationMetric?: LabMetric;
  expectedDeltaText: string;
  status: "draft" | "committed" | "revealed";
  createdAt: string;
  committedAt?: string;
  dreamSeedWords?: readonly string[];
  dreamSeedLine?: string;
  emotionArchiveText?: string;
  result?: ExperimentResult;
}

export type RecipeEffectiveness = "effective" | "likely_effective" | "ineffective" | "uncertain";

export interface SleepRecipe {
  /**
   * Made by `recipeKey` from concern, cause and practice, not a random id.
   */
  id: string;
  scenario: string;
  title: string;
  action: string;
  effectiveness: RecipeEffectiveness;
  evidence: string;
  successCount: number;
  trialCount: number;
  lastExperimentId: string;
  lastTestedAt: string;
}

export interface SleepDiary {
  /**
   * Serves as the diary's key: the store keeps one for each date.
   */
  nightDate: string;
  estimatedLatencyMin?: number;
  awakenings?: number;
  /**
   * On a scale to 5. In a diary verdict 4 or more counts as good, as does falling asleep within 25
   * minutes: 4 and 20 make a hit, 3 and 20 a partial one.
   */
  morningEnergy?: number;
  stressLevel?: number;
  usedPhoneInBed?: boolean;
  note?: string;
  createdAt: string;
}

export interface NightLabState {
  experiments: readonly NightLabExperiment[];
  recipes: readonly SleepRecipe[];
  diaries: readonly SleepDiary[];
  lastOpenedAt?: string;
}

/** All that an experiment is built from. */
export interface LabSleepContext {
  source: NightLabExperiment["dataSource"];
  confidence: NightLabExperiment["confidence"];
  nightDate: string;
  persona?: SleepPersona | null;
  mainConcern: MainConcern;
  /** Oldest first. */
  recentRecords: readonly SleepRecord[];
  /**
   * Null unless `source` is `device`, even if `recentRecords` has entries.
   */
  lastRecord: SleepRecord | null;
  diary: SleepDiary | null;
  recentExperiments: readonly NightLabExperiment[];
  /**
   * Finished Chinese sentences, not values to reckon with.
   */
  dataFacts: readonly string[];
}
