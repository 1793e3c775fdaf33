import { MINUTE_MS } from "@/core/time";
import type { PetMood, PetState } from "@/features/mind/velmo/persona/expressions";
import { MODE_META } from "@/features/mind/velmo/persona/personaModes";
import { isDaytimePeekWindow, petConfig } from "@/features/mind/velmo/persona/petConfig";
import type { PersonaMode } from "@/features/mind/velmo/persona/types";
import type { PeekLineContext } from "../petLines";
import type { PeekDailyRecord } from "./peekRecord";
import type { PeekSource, PetView } from "./types";

const POOR_SCORE = 60;

export const ASLEEP: PetView = {
  state: "sleeping",
  mood: "sleeping",
  edge: "none",
  peekCorner: null,
  peekChance: 0,
  peekSource: "none",
  bubbleText: "",
  bubbleVisible: false,
  isBlinking: false,
  isDrowsy: false,
};

/** 0 is no score, and worries nobody. */
export const awakeMood = (lastSleepScore: number): PetMood =>
  lastSleepScore > 0 && lastSleepScore <= POOR_SCORE ? "concerned" : "happy";

/** What Velmo does at this hour when nobody wants anything of her. */
export function restingPet(mode: PersonaMode, lastSleepScore: number): { state: PetState; mood: PetMood } {
  const { petDefaultState: state, petExpression } = MODE_META[mode];
  if (petExpression === "sleeping") return { state, mood: "sleeping" };
  return { state, mood: petExpression === "tired" ? "drowsy" : awakeMood(lastSleepScore) };
}

const { peekIntervalMin, peekUnlockMinGapMin, peekMaxDaily } = petConfig;
const GAPS: Record<PeekSource, number> = { scheduled: peekIntervalMin, unlock: peekUnlockMinGapMin };

/** Whether the day still has a peek for her, and the last one is long enough ago. */
export const isPeekDue = (today: PeekDailyRecord, source: PeekSource, now: number): boolean =>
  isDaytimePeekWindow(new Date(now)) &&
  today.count < peekMaxDaily &&
  (today.lastPeekAt === 0 || now - today.lastPeekAt >= GAPS[source] * MINUTE_MS);

export interface Meeting {
  /** Since the app was started. */
  visitCount: number;
  /** Velmo has not peeked at the user yet. */
  isNewcomer: boolean;
  /** How long the user was gone before he came back just now; 0 for one who was here. */
  awayMs: number;
  hour: number;
  lastSleepScore: number;
}

/** She introduces herself once, and misses only those who had left. */
export const peekContext = (meeting: Meeting): PeekLineContext => ({
  hour: meeting.hour,
  lastSleepScore: meeting.lastSleepScore,
  lastVisitMinutesAgo: meeting.awayMs / MINUTE_MS,
  totalVisits: meeting.isNewcomer ? meeting.visitCount : Math.max(2, meeting.visitCount),
});
