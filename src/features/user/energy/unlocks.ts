import { ACHIEVEMENT, earnedAt, getEnergyTransactions } from "./energyStore";
import type { Achievement, EnergyClaim } from "./types";

export const describeUnlock = ({ name }: Achievement): string => `解锁成就：${name}`;
export const claimOfUnlock = ({ id }: Achievement): EnergyClaim => ({ claimType: ACHIEVEMENT, sourceId: id });

/** The achievement as the account knows it. What another phone or an early version unlocked stands in the ledger. */
export function withUnlock(achievement: Achievement): Achievement {
  const isBooked = ({ description }: { description: string }) => description === describeUnlock(achievement);
  const at = earnedAt(claimOfUnlock(achievement)) ?? getEnergyTransactions().find(isBooked)?.timestamp;
  return at === undefined ? { ...achievement } : { ...achievement, unlocked: true, unlockedAt: at };
}
