import type { Ep6SessionMeta } from "@/features/play/nightSchool/classTypes";
import type { ClassFeedGate } from "@/features/play/nightSchool/feedTypes";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";
import type { NightSchoolSegmentId } from "@/features/play/nightSchool/switches";
import type {
  BottleneckOption,
  LeverOption,
  PatternOption,
  TrendDiagnosisCard,
  TrendDimension,
  TrendLever,
  TrendPattern,
} from "@/features/play/nightSchool/trendTypes";

/** The one thing on stage; `partial` is what of it has been written so far. */
export type ClassCue = { id: string } & (
  | { kind: "teacher" | "user"; text: string; partial: string }
  | { kind: "classmate"; alias: string; avatar: string; text: string; partial: string }
  | {
      kind: "lesson";
      fullTitle: string;
      fullBody: string;
      partialTitle: string;
      partialBody: string;
      cardIndex: number;
      totalCards: number;
    }
);

/** The lines above the answers, by what is asked. */
export type GateHints = Partial<
  Record<"hypothesis" | "prescription" | "seed" | "dataBeat" | "classCorner" | "homework", string>
>;

/** What a step of the class pays, once a day. */
export type RewardedGate = Extract<
  ClassFeedGate,
  "data_beat" | "lab_hypothesis" | "lab_prescription" | "homework" | "lab_seed" | "class_corner"
>;

/** What a class under way shows beside its cue. */
export interface ClassFeedState {
  isTyping: boolean;
  /** Somebody speaks, or Velmo thinks. */
  isPresenting: boolean;
  canSkipCue: boolean;
  currentPhase: NightSchoolSegmentId;
  activeLessonCardIndex: number | null;
  activeGate: ClassFeedGate | null;
  dwellReady: boolean;
  dataBeatOptions: readonly string[];
  showHomework: boolean;
  showCeremony: boolean;
  labGateHints: GateHints;
  wallNote: string | null;
  labExperiment: NightLabExperiment | null;
  labDreamSeedText: string;
  isEp6: boolean;
  pendingDiagnosisCard: TrendDiagnosisCard | null;
  patternOptions: readonly PatternOption[];
  bottleneckOptions: readonly BottleneckOption[];
  leverOptions: readonly LeverOption[];
  ep6SessionDraft: Ep6SessionMeta | null;
  /** How often the user's words were taken out of their field, because something else mattered. */
  takenOut?: number;
}

/** What the user does in class. */
export interface ClassFeedActions {
  requestSkipCurrentCue(): void;
  onContinue(): void;
  onSelectDataBeat(option: string): void;
  onSelectLabHypothesis(id: string): void;
  onConfirmLabPrescription(): void;
  /** `whole` is all that was typed, whatever has room in the field. */
  setLabDreamSeedText(text: string, whole: string): void;
  onSubmitLabSeed(text: string): void;
  onLightClassmate(note?: string, whole?: string): void;
  onHomeworkComplete(): void;
  onCeremonyComplete(): void;
  onSelectPattern(id: TrendPattern, label: string): void;
  onSelectBottleneck(dimension: TrendDimension): void;
  onSelectLever(lever: TrendLever, label: string, recommended: boolean): void;
  onMantraSelect(mantra: string): void;
  buildSessionEp6Meta(): Ep6SessionMeta | undefined;
}

/** The cue changes with every character: only who draws it follows it. */
export interface CueOnStage {
  get(): ClassCue | null;
  subscribe(listener: () => void): () => void;
}

/** The answer of `useNightSchoolFeed`. */
export interface ClassFeed extends ClassFeedState, ClassFeedActions {
  cue: CueOnStage;
}
