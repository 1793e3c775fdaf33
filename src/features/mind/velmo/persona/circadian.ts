/*
 * Works out what Velmo is like at this moment. The hour, from the clock or a debug override, picks
 * a phase, and the phase brings its fixed look and energy. The stored sleep records are boiled
 * down to runs of quick and slow nights and an average score, which together with the phase give
 * the mood. Phase, mood and waiting notes then choose the greeting. The debug hour is the one
 * piece of state kept here between calls.
 */
import { mean } from "@/core/mean";
import { localClock } from "@/core/time";
import { getPendingNotesSync } from "@/features/mind/memory/memoryOperations";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { buildGreeting } from "./companionLines";
import { phaseToMode } from "./personaModes";
import type { CircadianPhase, CircadianState, CompanionMood } from "./types";

export type { CircadianPhase, CircadianState } from "./types";

type PhaseLook = Pick<
  CircadianState,
  "phaseName" | "energy" | "iconEmoji" | "primaryColor" | "overlayColor" | "canChat"
>;

/**
 * The two phases with `canChat: false` are the same two for which `getVelmoMood` returns "tired"
 * at once; keep them in step.
 */
const PHASES: Record<CircadianPhase, PhaseLook> = {
  dreaming: {
    phaseName: "梦醒",
    iconEmoji: "🌅",
    primaryColor: "#6C7BFF",
    overlayColor: "rgba(108,123,255,0.05)",
    canChat: true,
    energy: 50,
  },
  off_duty: {
    phaseName: "休班",
    iconEmoji: "😴",
    primaryColor: "#5C6578",
    overlayColor: "rgba(92,101,120,0.3)",
    canChat: false,
    energy: 10,
  },
  light_sleep: {
    phaseName: "浅眠",
    iconEmoji: "🥱",
    primaryColor: "#8A92A6",
    overlayColor: "rgba(138,146,166,0.15)",
    canChat: false,
    energy: 50,
  },
  rising: {
    phaseName: "苏醒",
    iconEmoji: "🚿",
    primaryColor: "#6C7BFF",
    overlayColor: "rgba(108,123,255,0.1)",
    canChat: true,
    energy: 50,
  },
  active: {
    phaseName: "活力全开",
    iconEmoji: "🌙",
    primaryColor: "#6C7BFF",
    overlayColor: "rgba(108,123,255,0.08)",
    canChat: true,
    energy: 90,
  },
  guarding: {
    phaseName: "守护",
    iconEmoji: "🌌",
    primaryColor: "#8B9DFF",
    overlayColor: "rgba(139,157,255,0.06)",
    canChat: true,
    energy: 50,
  },
  standing_watch: {
    phaseName: "站岗",
    iconEmoji: "🛡️",
    primaryColor: "#5C6578",
    overlayColor: "rgba(92,101,120,0.2)",
    canChat: true,
    energy: 50,
  },
};

/** Each phase with the hour at which it ends. */
const DAY: readonly [endHour: number, phase: CircadianPhase][] = [
  [2, "guarding"],
  [5, "standing_watch"],
  [7, "dreaming"],
  [12, "off_duty"],
  [17, "light_sleep"],
  [19, "rising"],
  [23, "active"],
];

/**
 * The first end hour above the given one wins, so the table must stay in ascending order. Hour 2
 * is no longer below 2 and gives standing_watch; hour 23 matches no entry and falls back to
 * guarding, which goes on past midnight until 2.
 */
export const getPhaseByHour = (hour: number): CircadianPhase =>
  DAY.find(([endHour]) => hour < endHour)?.[1] ?? "guarding";

const WINDOW_NIGHTS = 5;
const QUICK_ONSET_MINUTES = 20;
const SLOW_ONSET_MINUTES = 45;

export interface UserFatigueFactor {
  /** The longest run of nights that began quickly. */
  consecutiveEarly: number;
  /** The longest run of nights that began slowly. */
  consecutiveLate: number;
  /**
   * Null when no night in the window has a score, so that a lack of data isn't taken for bad
   * sleep.
   */
  recentAvgScore: number | null;
}

/**
 * The longest unbroken run anywhere in the list, not just the one that reaches the latest night.
 * Latencies of 10, 10, 60, 10, 10 give a quick run of 2 and a slow run of 1.
 */
function longestRun(records: SleepRecord[], belongs: (latency: number) => boolean): number {
  let run = 0;
  let longest = 0;
  // A night of unknown latency counts as 30 minutes, between the quick limit of 20 and the slow
  // limit of 45, so it ends both kinds of run.
  for (const { latency = 30 } of records) {
    run = belongs(latency) ? run + 1 : 0;
    longest = Math.max(longest, run);
  }
  return longest;
}

/** Reads the last nights of a list that begins with the oldest. */
export function getUserFatigueFactor(records: SleepRecord[]): UserFatigueFactor {
  const recent = records.slice(-WINDOW_NIGHTS);
  // A score of 0 says that the night has none.
  const scores = recent.map(({ score }) => score).filter((score) => score > 0);
  return {
    consecutiveEarly: longestRun(recent, (latency) => latency <= QUICK_ONSET_MINUTES),
    consecutiveLate: longestRun(recent, (latency) => latency > SLOW_ONSET_MINUTES),
    recentAvgScore: scores.length ? mean(scores) : null,
  };
}

/**
 * The order of the checks matters: phase first, then the best mood, then the worst, then the
 * middle. One slow night or an average under 78 is enough for "tired"; three slow nights in a row
 * or an average under 72 give "worn_out", which must be tested before it.
 */
export function getVelmoMood(phase: CircadianPhase, fatigue: UserFatigueFactor): CompanionMood {
  const { consecutiveEarly, consecutiveLate, recentAvgScore } = fatigue;
  const isBelow = (score: number) => recentAvgScore !== null && recentAvgScore < score;
  if (phase === "off_duty" || phase === "light_sleep") return "tired";
  // A run of five fills the whole window, so with fewer than five records this mood can't occur.
  if (consecutiveEarly >= WINDOW_NIGHTS && recentAvgScore !== null && recentAvgScore >= 85) return "energetic";
  if (consecutiveLate >= 3 || isBelow(72)) return "worn_out";
  return consecutiveLate >= 1 || isBelow(78) ? "tired" : "normal";
}

/** When the first note that waits was left; undefined for today's daylight. */
function firstNoteTime(): string | undefined {
  // The time comes from the first note in the store, while the quoted text comes from the caller's
  // `pendingNotes`. The two belong together only if the caller's list starts with that same note.
  const [note] = getPendingNotesSync();
  if (!note) return undefined;
  const { date, hour } = localClock(Date.parse(note.createdAt));
  if (date !== localClock().date) return formatNightDateLabel(date);
  // From 18:00 it is tonight, before 5:00 the small hours. Between them undefined lets
  // `buildGreeting` use its default, "白天"; null wouldn't trigger that default.
  return hour >= 18 ? "今晚" : hour < 5 ? "凌晨" : undefined;
}

export const getCircadianGreeting = (phase: CircadianPhase, mood: CompanionMood, pendingNotes: string[]): string =>
  buildGreeting(phaseToMode(phase), mood, pendingNotes, null, firstNoteTime());

let debugHour: number | null = null;
/** Lets a developer try out the phases; null returns to the clock. */
export function setDebugHour(hour: number | null): void {
  debugHour = hour;
}
export const getDebugHour = (): number | null => debugHour;

export function getCircadianState(pendingNotes: string[] = []): CircadianState {
  // `??` rather than `||`, because a debug hour of 0 is midnight and must not fall back to the
  // clock.
  const phase = getPhaseByHour(debugHour ?? localClock().hour);
  const fatigue = getUserFatigueFactor(buildConsumptionSleepState().allRecords);
  const mood = getVelmoMood(phase, fatigue);
  return {
    phase,
    ...PHASES[phase],
    mood,
    greeting: getCircadianGreeting(phase, mood, pendingNotes),
    pendingNotes,
    consecutiveEarlyNights: fatigue.consecutiveEarly,
    consecutiveLateNights: fatigue.consecutiveLate,
  };
}
