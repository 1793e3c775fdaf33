/*
 * Works out what a letter is worth, books it to the energy account and unlocks achievements tied
 * to letters and nights. Claims for energy carry the letter's id, so that one repeated after an
 * interruption can be recognised. A booking that is not kept raises an error, which stops reward
 * in reveal.ts before it marks the letter as rewarded.
 */
import { unlockAchievement } from "@/features/user/energy/achievements";
import { bookEarning } from "@/features/user/energy/energyAccount";
import { completeTaskOnce } from "@/features/user/energy/taskRewards";
import { getKeepsakeEnergyValue } from "./keepsakes";
import type { StandinProfile, StandinReport } from "./types";

const RARE_BONUS = 3;
type Found = Pick<StandinReport, "keepsakeId" | "item" | "isRareEvent">;

/**
 * A rare letter with a keepsake worth 10 earns 10 + 3 = 13.
 */
export const energyOfLetter = ({ keepsakeId, item, isRareEvent }: Found): number =>
  getKeepsakeEnergyValue(keepsakeId, item) + (isRareEvent ? RARE_BONUS : 0);

/**
 * Credits what a letter earns, once for each letter, however often it is asked for and on whichever phone. Fails when
 * nobody can keep it.
 */
export async function awardStandinRevealEnergy(letter: Found & Pick<StandinReport, "id">): Promise<number> {
  const amount = energyOfLetter(letter);
  const description = `梦境来信 · 带回「${letter.item || "夜游物件"}」`;
  const isKept = await bookEarning(amount, description, { claimType: "standin_reveal", sourceId: letter.id });
  if (!isKept) throw new Error("not kept");
  if (letter.isRareEvent) await unlockAchievement("standin_rare_hunter");
  return amount;
}

type Letter = Pick<StandinReport, "id">;
export const awardStandinReadEnergy = ({ id }: Letter): Promise<number> => completeTaskOnce("dream_standin_read", id);
export const awardStandinDiaryEnergy = ({ id }: Letter): Promise<number> => completeTaskOnce("dream_standin_diary", id);
export const awardStandinMergeEnergy = ({ id }: Letter): Promise<number> => completeTaskOnce("dream_standin_merge", id);

/**
 * The collector's limit counts distinct keepsakes: five copies of one are a single key. A profile
 * already past a limit asks for the unlock again at each call.
 */
export async function checkStandinAchievements(profile: StandinProfile): Promise<void> {
  if (profile.consecutiveNights >= 3) await unlockAchievement("standin_streak_3");
  if (profile.totalDispatches >= 10) await unlockAchievement("standin_letters_10");
  if (Object.keys(profile.collectedKeepsakes).length >= 5) await unlockAchievement("standin_collector_5");
}
