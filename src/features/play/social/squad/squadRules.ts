/*
 * Holds the circle's fixed numbers and the arithmetic on them: which week a date belongs to, how
 * full the pool is, who stands where and what each gets. Ranking sorts the rows first and then
 * splits the pool over the sorted counts, so shares and rows meet by index. Nothing here keeps
 * state, and the rows passed in stay as they are.
 */
import { civilDayNumber, localClock, rollCivilDays } from "@/core/time";
import type { SleepSquad, SquadLeaderboardEntry, SquadWeeklySummary } from "./types";

export const SQUAD_MAX_MEMBERS = 50;
export const SQUAD_TARGET_COUNT = 120;
export const SQUAD_POOL_SE = 500;
export const SQUAD_LABEL = "眠友圈";
/**
 * A preview can be one row longer, when the user's own is added.
 */
const PREVIEW = 15;

export const squadConcernLabels: Readonly<Record<string, string>> = {
  racing_mind: "脑子停不下来",
  onset: "入睡困难",
  maintenance: "睡不深易醒",
  early_wake: "醒得太早",
  irregular: "作息不规律",
};

/** The Monday of a date's week; 1970 began on a Thursday. */
export const mondayOf = (date: string): string => rollCivilDays(date, -((civilDayNumber(date) + 3) % 7));
/** By the phone's own calendar. */
export const getWeekKey = (now?: number): string => mondayOf(localClock(now).date);

/**
 * A whole percent: 60 of 120 give 50, and 121 would round to 101 but stop at 100.
 */
export const poolProgressOf = (total: number, target = SQUAD_TARGET_COUNT): number =>
  Math.min(100, Math.round((total / target) * 100));

/** By largest remainders, so that the shares add up to the pool. Of equal remainders the larger count wins, then the earlier. */
export function splitPool(counts: readonly number[], pool: number): number[] {
  const total = counts.reduce((sum, count) => sum + count, 0);
  // With nothing contributed the division below would give NaN.
  if (!total || !pool) return counts.map(() => 0);
  const exact = counts.map((count) => (count / total) * pool);
  const shares = exact.map(Math.floor);
  // What rounding down left over goes out one by one. Counts 39, 39, 39, 3 and 1 with a pool of
  // 500 give 161, 161, 161, 12 and 4, which is 499; the last one goes to the count of 3, whose
  // remainder of 0.40 is the largest.
  const left = pool - shares.reduce((sum, share) => sum + share, 0);
  const rest = (index: number) => (exact[index] ?? 0) - (shares[index] ?? 0);
  const order = counts.map((_, index) => index);
  order.sort((a, b) => rest(b) - rest(a) || (counts[b] ?? 0) - (counts[a] ?? 0) || a - b);
  for (const index of order.slice(0, left)) shares[index] = (shares[index] ?? 0) + 1;
  return shares;
}

/** Ranks and shares by what each has contributed; the order of equals stays. */
export function rankSquad<T extends Pick<SquadLeaderboardEntry, "contributionCount">>(rows: readonly T[]) {
  const sorted = [...rows].sort((a, b) => b.contributionCount - a.contributionCount);
  const counts = sorted.map(({ contributionCount }) => contributionCount);
  const total = counts.reduce((sum, count) => sum + count, 0);
  const isOpen = total >= SQUAD_TARGET_COUNT;
  // Below the target the pool is 0, so everybody's estimate is 0 too; exactly 120 opens it.
  const shares = splitPool(counts, isOpen ? SQUAD_POOL_SE : 0);
  const leaderboard = sorted.map((row, index) => ({ ...row, rank: index + 1, estimatedSe: shares[index] ?? 0 }));
  return { total, isOpen, leaderboard };
}

export function getSquadWeeklySummary(squad: SleepSquad): SquadWeeklySummary {
  // A target of 0 falls back as well, not just a missing one.
  const target = squad.targetCount || SQUAD_TARGET_COUNT;
  return {
    squad,
    userNights: squad.myCount,
    myCount: squad.myCount,
    squadNights: squad.totalContributions,
    targetNights: target,
    targetCount: target,
    memberCount: squad.memberCount,
    maxMembers: squad.maxMembers,
    myRank: squad.myRank,
    estimatedSe: squad.estimatedSe,
    canClaim: squad.canClaim,
    alreadyClaimed: squad.alreadyClaimed,
    settled: squad.settled,
    poolOpened: squad.poolOpened,
    rewardSe: squad.poolRewardSe,
  };
}

/** The first rows, and the user's own wherever it stands. */
export function previewLeaderboard(
  rows: readonly SquadLeaderboardEntry[],
  limit = PREVIEW,
): readonly SquadLeaderboardEntry[] {
  const shown = rows.slice(0, limit);
  // Rows are compared by id. A user in 20th place becomes the 16th row of a default preview and
  // keeps rank 20.
  const mine = rows.find(({ isMe }) => isMe);
  return !mine || shown.some(({ id }) => id === mine.id) ? shown : [...shown, mine];
}
