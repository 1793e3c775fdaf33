export interface EnergyAccount {
  balance: number;
  totalEarned: number;
  totalSpent: number;
  streakDays: number;
  maxStreakDays: number;
  /** What was earned today, up to `dailyCap`. */
  dailyEarned: number;
  dailyCap: number;
  /** YYYY-MM-DD */
  lastCheckIn: string | null;
}

export interface TaskWitnessNote {
  taskId: string;
  lines: string[];
  evidenceSummary: string;
}

export interface EnergyTransaction {
  id: string;
  type: "earn" | "spend" | "gift";
  amount: number;
  description: string;
  timestamp: string;
  witness?: TaskWitnessNote;
  relatedUserId?: string;
}

/** What a reward is for; each pair is credited once. */
export interface EnergyClaim {
  claimType: string;
  sourceId: string;
}

/** A reward that was earned at that time. */
export interface EarnedClaim extends EnergyClaim {
  at: string;
}

/** A reward on its way to the server. */
export interface WaitingClaim extends EarnedClaim {
  amount: number;
  description: string;
  /** All that the user had earned with it, as he was told. */
  total: number;
}

export interface EnergyState {
  account: EnergyAccount;
  /** The day whose earnings `account` counts. */
  earnedOn: string;
  /** Newest first. */
  transactions: EnergyTransaction[];
  /** What is in the account by its claim, newest first. */
  paid: readonly EarnedClaim[];
  /** The user whose copy this is, or the name of a guest's own wallet. Early versions didn't note it. */
  owner: string | undefined;
}

export interface DailyTask {
  id: string;
  name: string;
  icon: string;
  description: string;
  reward: number;
  dailyLimit: number;
  completedCount: number;
  isCompleted: boolean;
}

export interface Achievement {
  id: string;
  name: string;
  description: string;
  icon: string;
  reward: number;
  condition: string;
  unlocked: boolean;
  unlockedAt?: string;
}
