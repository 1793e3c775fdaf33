/*
 * Keeps a sleep circle going on the device alone. `createLocalSquad` picks invented members for a
 * sleep type and week and hands a bare squad to `rebuildLocalStats`, which works out the counts,
 * ranks and pool. After the user's dates change, the squad has to go through `rebuildLocalStats`
 * again, since the figures are stored and not computed when read.
 */
import { hash31 } from "@/core/hash";
import {
  poolProgressOf,
  rankSquad,
  SQUAD_LABEL,
  SQUAD_MAX_MEMBERS,
  SQUAD_POOL_SE,
  SQUAD_TARGET_COUNT,
} from "./squadRules";
import type { SleepSquad, SquadLeaderboardEntry, SquadMember } from "./types";

const POOL: readonly [alias: string, avatar: string][] = [
  ["月下行者", "🌙"],
  ["云朵来信", "☁️"],
  ["收信人", "✉️"],
  ["星尘候补", "✨"],
  ["夜航员", "🛸"],
  ["潮汐同路人", "🌊"],
];
/**
 * Mustn't exceed the pool's size, or the picking would run out of names.
 */
const PICKED = 3;

/** The same three for one sleep type in one week. */
export function pickMembers(sleepType: string, weekKey: string): SquadMember[] {
  // A copy, because `splice` takes each pick out so that nobody comes twice. For "浅睡易醒型" in the
  // week of 2026-12-14 the places 4, 1 and 3 of the shrinking list are drawn.
  const left = [...POOL];
  let hash = hash31(`${sleepType}:${weekKey}`);
  return Array.from({ length: PICKED }, (_, n) => {
    const [[alias, avatar] = ["", ""]] = left.splice(hash % left.length, 1);
    // `>>> 0` keeps the number from going negative, which would make the remainder a wrong place
    // in the list.
    hash = (Math.imul(hash, 17) + n) >>> 0;
    return { id: `anon_${weekKey}_${n}`, alias, avatar };
  });
}

/**
 * Rank and estimate start at 0 and are settled by `rankSquad`.
 */
const row = (member: SquadMember, isMe: boolean, lastNightCount = 0, feedCount = 0): SquadLeaderboardEntry => ({
  ...member,
  rank: 0,
  contributionCount: lastNightCount + feedCount,
  lastNightCount,
  feedCount,
  estimatedSe: 0,
  isMe,
  followed: false,
  followers: 0,
  following: 0,
});

/** All that follows from the dates on which the user has contributed, and from the other rows. */
export function rebuildLocalStats(squad: SleepSquad): SleepSquad {
  // Each entry counts, so a date listed twice counts twice.
  const [nights, posts] = [squad.userCheckInDates.length, squad.feedDates.length];
  // The user's old row goes first, or each rebuild would add him again.
  const others = squad.leaderboard.filter(({ isMe }) => !isMe);
  const own = row({ id: "me_local", alias: "我", avatar: "" }, true, nights, posts);
  const { total, isOpen, leaderboard } = rankSquad([own, ...others]);
  const mine = leaderboard.find(({ isMe }) => isMe);
  return {
    ...squad,
    label: SQUAD_LABEL,
    leaderboard,
    memberCount: leaderboard.length,
    maxMembers: SQUAD_MAX_MEMBERS,
    targetCount: SQUAD_TARGET_COUNT,
    poolRewardSe: SQUAD_POOL_SE,
    totalContributions: total,
    poolProgress: poolProgressOf(total),
    poolOpened: isOpen,
    myCount: nights + posts,
    myLastNightCount: nights,
    myFeedCount: posts,
    myRank: mine?.rank ?? 1,
    estimatedSe: mine?.estimatedSe ?? 0,
    canClaim: false,
    alreadyClaimed: squad.rewardClaimedWeek === squad.weekKey,
    anonCheckIns: Math.max(0, total - nights - posts),
  };
}

/** A circle where no server brings people together. */
export function createLocalSquad(sleepType: string, mainConcern: string | undefined, weekKey: string): SleepSquad {
  const members = pickMembers(sleepType, weekKey);
  // The zeros only complete the type: the rebuild replaces the sums.
  return rebuildLocalStats({
    id: `squad_${Date.now()}`,
    label: SQUAD_LABEL,
    sleepType,
    ...(mainConcern && { mainConcern }),
    squadNo: 1,
    members,
    leaderboard: members.map((member) => row(member, false)),
    weekKey,
    memberCount: 0,
    maxMembers: SQUAD_MAX_MEMBERS,
    targetCount: SQUAD_TARGET_COUNT,
    totalContributions: 0,
    poolProgress: 0,
    poolRewardSe: SQUAD_POOL_SE,
    poolOpened: false,
    settled: false,
    myCount: 0,
    myLastNightCount: 0,
    myFeedCount: 0,
    myRank: 1,
    estimatedSe: 0,
    canClaim: false,
    alreadyClaimed: false,
    userCheckInDates: [],
    feedDates: [],
    anonCheckIns: 0,
    joinedAt: new Date().toISOString(),
  });
}
