/*
 * Builds a whole squad from loosely typed data, filling the gaps. A leaderboard row is read as a
 * member first and gets its counts on top. Numbers that were sent win; missing ones come from the
 * rules or from values read just before. A value that is no record gives undefined, while an empty
 * record still gives a squad of defaults.
 */
import { asFlag, asListOf, asNumeric, asRecord, asText, type JsonRecord } from "@/core/read";
import { poolProgressOf, SQUAD_LABEL, SQUAD_MAX_MEMBERS, SQUAD_POOL_SE, SQUAD_TARGET_COUNT } from "./squadRules";
import type { SleepSquad, SquadLeaderboardEntry, SquadMember } from "./types";

/**
 * Without an id there is no member; a missing alias or avatar becomes empty text.
 */
function readMember(value: unknown): SquadMember | undefined {
  const row = asRecord(value);
  const id = asText(row?.id);
  return row && id ? { id, alias: asText(row.alias) ?? "", avatar: asText(row.avatar) ?? "" } : undefined;
}

/**
 * Copies just the fields that hold text. An absent or empty one gets no key at all, rather than a
 * key with undefined.
 */
const optional = (row: JsonRecord, fields: readonly string[]) =>
  Object.fromEntries(fields.flatMap((field) => (asText(row[field]) ? [[field, row[field]]] : [])));

function readRow(value: unknown): SquadLeaderboardEntry | undefined {
  const [row, member] = [asRecord(value), readMember(value)];
  if (!row || !member) return undefined;
  const count = (field: string) => asNumeric(row[field]) ?? 0;
  return {
    ...member,
    rank: count("rank"),
    contributionCount: count("contributionCount"),
    lastNightCount: count("lastNightCount"),
    feedCount: count("feedCount"),
    estimatedSe: count("estimatedSe"),
    isMe: row.isMe === true,
    followed: row.followed === true,
    followers: count("followers"),
    following: count("following"),
    ...optional(row, ["avatarUrl", "gender", "sleepType", "bio"]),
  };
}

/** A squad as server or storage hold it, with what they leave out. */
export function readSquad(value: unknown): SleepSquad | undefined {
  const sent = asRecord(value);
  if (!sent) return undefined;
  const members = asListOf(sent.members, readMember) ?? [];
  const userCheckInDates = asListOf(sent.userCheckInDates, asText) ?? [];
  const anonCheckIns = asNumeric(sent.anonCheckIns) ?? 0;
  // Each fallback builds on the one before, so the order counts. With 3 dates, 57 anonCheckIns and
  // nothing else sent, myCount is 3 and the total 60; of a target of 120 that is 50 percent, and
  // the pool stays closed.
  const myCount = asNumeric(sent.myCount) ?? userCheckInDates.length;
  const totalContributions = asNumeric(sent.totalContributions) ?? myCount + anonCheckIns;
  const targetCount = asNumeric(sent.targetCount) ?? SQUAD_TARGET_COUNT;
  const feedDates = asListOf(sent.feedDates, asText) ?? [];
  const weekKey = asText(sent.weekKey) ?? "";
  const rewardClaimedWeek = asText(sent.rewardClaimedWeek);
  const mainConcern = asText(sent.mainConcern);
  // A sent label is ignored. settled and canClaim need a literal true, so a gap never offers a
  // claim.
  return {
    id: asText(sent.id) ?? "",
    label: SQUAD_LABEL,
    sleepType: asText(sent.sleepType) ?? "",
    ...(mainConcern && { mainConcern }),
    squadNo: asNumeric(sent.squadNo) ?? 1,
    members,
    leaderboard: asListOf(sent.leaderboard, readRow) ?? [],
    weekKey,
    memberCount: asNumeric(sent.memberCount) ?? members.length + 1,
    maxMembers: asNumeric(sent.maxMembers) ?? SQUAD_MAX_MEMBERS,
    targetCount,
    totalContributions,
    poolProgress: asNumeric(sent.poolProgress) ?? poolProgressOf(totalContributions, targetCount),
    poolRewardSe: asNumeric(sent.poolRewardSe) ?? SQUAD_POOL_SE,
    poolOpened: asFlag(sent.poolOpened) ?? totalContributions >= targetCount,
    settled: sent.settled === true,
    myCount,
    myLastNightCount: asNumeric(sent.myLastNightCount) ?? userCheckInDates.length,
    myFeedCount: asNumeric(sent.myFeedCount) ?? feedDates.length,
    myRank: asNumeric(sent.myRank) ?? null,
    estimatedSe: asNumeric(sent.estimatedSe) ?? 0,
    canClaim: sent.canClaim === true,
    alreadyClaimed: asFlag(sent.alreadyClaimed) ?? (rewardClaimedWeek !== undefined && rewardClaimedWeek === weekKey),
    userCheckInDates,
    feedDates,
    anonCheckIns,
    ...(rewardClaimedWeek && { rewardClaimedWeek }),
    joinedAt: asText(sent.joinedAt) ?? "",
  };
}
