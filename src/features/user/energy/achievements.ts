/*
 * Holds the achievements in memory and pays the reward of one that is reached. Both the list for
 * the screens and the check before a payment go through withUnlock and the gate of the sleep plan,
 * so a gated achievement is neither shown nor paid. The payment itself is a claim that the energy
 * account handles.
 */
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { getDefaultAchievements, type ReachableAchievement } from "./defaultAchievements";
import { earnEnergy } from "./energyAccount";
import { getEnergyAccount, loadEnergyState } from "./energyStore";
import type { Achievement, EnergyAccount } from "./types";
import { claimOfUnlock, describeUnlock, withUnlock } from "./unlocks";

/** Rewards for early nights would work against a sleep plan. */
const PLAN_GATED = new Set(["early_bird_7"]);
/**
 * The plan is asked at each call, so an achievement comes back as soon as the plan no longer
 * blocks it.
 */
const isGated = (id: string) => PLAN_GATED.has(id) && planBlocksNow("earlyBedAchievements");

let achievements = getDefaultAchievements();

export const getAchievements = (): Achievement[] => achievements.filter(({ id }) => !isGated(id)).map(withUnlock);

export function setAchievements(next: Achievement[]): void {
  // Unlocking writes into the entries, so they are copied to leave the caller's objects alone.
  achievements = next.map((achievement) => ({ ...achievement }));
}

/** Whoever reaches an achievement may say so again at every start: it is paid once. */
export async function unlockAchievement(
  id: ReachableAchievement,
): Promise<{ success: boolean; reward: number; account: EnergyAccount }> {
  // The check below needs the loaded state to know of unlocks from earlier starts.
  await loadEnergyState();
  const achievement = achievements.find((known) => known.id === id);
  if (!achievement || withUnlock(achievement).unlocked || isGated(id)) {
    return { success: false, reward: 0, account: getEnergyAccount() };
  }
  achievement.unlocked = true;
  achievement.unlockedAt = new Date().toISOString();
  const account = await earnEnergy(achievement.reward, describeUnlock(achievement), claimOfUnlock(achievement));
  return { success: true, reward: achievement.reward, account };
}
