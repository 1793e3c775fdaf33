import { ACHIEVEMENT, earnedAt, getEnergyTransactions } from "./energyStore";
import type { Achievement, EnergyClaim } from "./types";

export const describeUnlock = ({ name }: Achievement): string => `解锁成就：${name}`;
export const claimOfUnlock = ({ id }: Achievement): EnergyClaim => ({ claimType: ACHIEVEMENT, sourceId: id });

const bookingOf = (achievement: Achievement) =>
  getEnergyTransactions().find(({ description }) => description === describeUnlock(achievement));

/** What an unlocked achievement has really brought: a full day credits less. */
export const creditedFor = (achievement: Achievement): number => bookingOf(achievement)?.amount ?? achievement.reward;

/** The achievement as the account knows it. What another phone or an early version unlocked stands in the ledger. */
export function withUnlock(achievement: Achievement): Achievement {
  const at = earnedAt(claimOfUnlock(achievement)) ?? bookingOf(achievement)?.timestamp;
  return at === undefined ? { ...achievement } : { ...achievement, unlocked: true, unlockedAt: at };
}
