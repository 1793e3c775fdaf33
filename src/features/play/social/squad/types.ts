export interface SquadMember {
  /** A user's id. */
  id: string;
  alias: string;
  /** An emoji, or a picture's address. */
  avatar: string;
}

export interface SquadLeaderboardEntry extends SquadMember {
  rank: number;
  contributionCount: number;
  lastNightCount: number;
  feedCount: number;
  estimatedSe: number;
  isMe: boolean;
  followed: boolean;
  followers: number;
  following: number;
  avatarUrl?: string;
  gender?: string;
  sleepType?: string;
  bio?: string;
}

/** The user's circle of this week. */
export interface SleepSquad {
  id: string;
  label: string;
  sleepType: string;
  mainConcern?: string;
  squadNo: number;
  members: readonly SquadMember[];
  leaderboard: readonly SquadLeaderboardEntry[];
  /** The week's Monday. */
  weekKey: string;
  /** With the user. */
  memberCount: number;
  maxMembers: number;
  targetCount: number;
  totalContributions: number;
  /** Percent of the target. */
  poolProgress: number;
  poolRewardSe: number;
  poolOpened: boolean;
  settled: boolean;
  myCount: number;
  myLastNightCount: number;
  myFeedCount: number;
  myRank: number | null;
  estimatedSe: number;
  canClaim: boolean;
  alreadyClaimed: boolean;
  userCheckInDates: readonly string[];
  feedDates: readonly string[];
  /** Contributions of everybody else. */
  anonCheckIns: number;
  rewardClaimedWeek?: string;
  joinedAt: string;
}

export const JOIN_STATUSES = ["none", "joined", "blocked"] as const;
export type SquadJoinStatus = (typeof JOIN_STATUSES)[number];

/** A settled share that waits for the user. */
export interface SquadPendingClaim {
  rewardSe: number;
}

export interface SleepSquadState {
  squad: SleepSquad | null;
  joinStatus: SquadJoinStatus;
  joinMessage?: string;
  pendingClaim: SquadPendingClaim | null;
  /** The week that the status belongs to. */
  joinWeekKey: string;
  /** Shared nights of which the server hasn't heard yet. */
  owedNights?: readonly string[];
}

export interface SquadWeeklySummary {
  squad: SleepSquad;
  userNights: number;
  myCount: number;
  squadNights: number;
  targetNights: number;
  targetCount: number;
  memberCount: number;
  maxMembers: number;
  myRank: number | null;
  estimatedSe: number;
  canClaim: boolean;
  alreadyClaimed: boolean;
  settled: boolean;
  poolOpened: boolean;
  rewardSe: number;
}
