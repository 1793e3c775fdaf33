/*
 * Declares the shapes that an evening class is written from, played as and stored in; apart from
 * types there is nothing here to run. An EpisodeContext holds the material, a NightSchoolEpisode
 * is the script with its segments in order, and a finished class stays behind as a
 * NightSchoolSession inside NightSchoolState. The lists are readonly, so a change means building a
 * new object instead of pushing into the old one.
 */
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { SleepRecord } from "@/features/nights/sleep/types";
import type { MainConcern } from "@/features/user/profile/types";
import type { NightLabExperiment } from "./labTypes";
import type { NightSchoolSegmentId } from "./switches";
import type {
  TrendBranch,
  TrendDiagnosis,
  TrendDiagnosisCard,
  TrendDimension,
  TrendLever,
  TrendMetric,
  TrendPattern,
} from "./trendTypes";

/**
 * The experiments in the lab use three of these: breath_60s, checklist_3 and play_sound_30s.
 */
export type HomeworkKind =
  | "morning_checkin"
  | "open_monitor"
  | "play_sound_30s"
  | "companion_prompt"
  | "breath_60s"
  | "checklist_3"
  | "diagnosis_confirm";

export interface Homework {
  kind: HomeworkKind;
  introLines: readonly string[];
  /**
   * The lab leaves this key out altogether when its prescription has no checklist.
   */
  checklistItems?: readonly string[];
  diagnosisCard?: TrendDiagnosisCard;
  diagnosisCardPending?: boolean;
  actionLabelOptional?: string;
}

export interface EpisodeSegment {
  id: NightSchoolSegmentId;
  label: string;
  /**
   * In milliseconds; the lab's own script goes from 800 for the ceremony to 4000 for the lesson.
   */
  minDwellMs: number;
  lines: readonly string[];
  /**
   * Missing where a segment asks nothing of the user. In the lab's script only the homework
   * segment can have it, and only when the experiment has a prescription.
   */
  homework?: Homework;
}

export interface EpisodeProphecy {
  min: number;
  max: number;
  condition: string;
  line: string;
  verificationMetric?: TrendMetric;
  linkedDiagnosisCardId?: string;
}

/** A card of the lesson on one's own trend; some end with a choice. */
export interface LessonCard {
  index: number;
  title: string;
  body: readonly string[];
  interaction?: "pattern" | "bottleneck" | "lever";
}

/** The script of one evening's class. */
export interface NightSchoolEpisode {
  episodeIndex: number;
  season: number;
  title: string;
  headline: string;
  body: string;
  segments: readonly EpisodeSegment[];
  action: HomeInsightAction;
  actionLabel: string;
  classmateNote: string;
  nextEpisodeTease: string;
  dataBeatFact: string;
  dataBeatOptions: readonly string[];
  prophecy?: EpisodeProphecy;
  source: "template" | "llm";
  nightLab?: { experiment: NightLabExperiment };
  episode6?: TrendDiagnosis & { lessonCards: readonly LessonCard[] };
}

/** All that a class is written from. */
export interface EpisodeContext {
  episodeIndex: number;
  /**
   * From here on every field is optional, and persona and the latest card may also be null, so
   * whatever reads a context needs an answer for each gap.
   */
  season?: number;
  persona?: { mainConcern?: MainConcern } | null;
  recentRecords?: readonly SleepRecord[];
  nickname?: string;
  classmateAlias?: string;
  classmateAvatar?: string;
  classmateHere?: boolean;
  lastNightScore?: number;
  latestDiagnosisCard?: TrendDiagnosisCard | null;
  priorSessions?: readonly NightSchoolSession[];
  nightDate?: string;
  titleOverride?: string;
  mainLessonLines?: readonly string[];
  classmateNote?: string;
  nextEpisodeTease?: string;
}

export interface Prophecy {
  id: string;
  nightDate: string;
  revealDate: string;
  predictedMin: number;
  predictedMax: number;
  outcome: "pending" | "hit" | "miss" | "skipped";
  conditionText: string;
  /**
   * Optional, since a pending prophecy has no night to be compared with yet.
   */
  actualScore?: number;
}

/**
 * Serves both as the origin of one classmate and as the presence mode of the whole state.
 */
export type ClassmateSource = "simulated" | "squad" | "api";

export interface Classmate {
  id: string;
  alias: string;
  avatar: string;
  mainConcern: MainConcern;
  /** The last seven nights, tonight last. */
  attendanceDots: readonly boolean[];
  lastRollDate?: string;
  source?: ClassmateSource;
  linkedMemberId?: string;
}

/** What the user chose in the lesson on his own trend. */
export interface Ep6SessionMeta {
  branch: TrendBranch;
  dataBeatChoice?: string;
  patternChoice?: TrendPattern;
  bottleneckChoice?: TrendDimension;
  leverChoice?: TrendLever;
  cardId?: string;
  mantra?: string;
}

/** One completed class. */
export interface NightSchoolSession {
  weekKey: string;
  episodeIndex: number;
  season: number;
  nightDate: string;
  completedAt: string;
  /**
   * Holds an id and not the prophecy itself, whose outcome can still change after the class is
   * over.
   */
  prophecyId?: string;
  punctual: boolean;
  ep6?: Ep6SessionMeta;
  graduationBonus?: number;
  energyAwarded: number;
}

export interface NightSchoolState {
  classmate: Classmate;
  sessions: readonly NightSchoolSession[];
  prophecies: readonly Prophecy[];
  prophetLevel: number;
  /**
   * Has room for a single episode beside its fingerprint, so storing another one replaces it.
   */
  lastEpisodeCache?: { fingerprint: string; episode: NightSchoolEpisode };
  classmatePresenceMode?: ClassmateSource;
  cohortOnlineTonight?: number;
  diagnosisCards: readonly TrendDiagnosisCard[];
}
