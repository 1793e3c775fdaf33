import { randomBase36 } from "@/core/ids";
import { apiClaimReward, apiSpendEnergy, shouldUseServerLedger } from "./energyClient";
import { credit, debit } from "./energyRules";
import { changeEnergy, getEnergyAccount } from "./energyStore";
import type { EnergyAccount, EnergyClaim, TaskWitnessNote } from "./types";

const now = () => ({ ms: Date.now(), timestamp: new Date().toISOString() });

/** Credits up to the day's cap. */
export async function earnEnergyLocal(
  amount: number,
  description: string,
  witness?: TaskWitnessNote,
): Promise<EnergyAccount> {
  await changeEnergy((account) => {
    const credited = Math.min(amount, account.dailyCap - account.dailyEarned);
    if (!(credited > 0)) return undefined;
    const { ms, timestamp } = now();
    const entry = { id: `earn_${ms}`, type: "earn" as const, amount: credited, description, timestamp };
    return {
      account: { ...credit(account, credited), dailyEarned: account.dailyEarned + credited },
      entry: witness ? { ...entry, witness } : entry,
    };
  });
  return getEnergyAccount();
}

export async function spendEnergyLocal(
  amount: number,
  description: string,
): Promise<{ success: boolean; account: EnergyAccount }> {
  const success = await changeEnergy((account) => {
    const paid = debit(account, amount);
    const { ms, timestamp } = now();
    return paid && { account: paid, entry: { id: `spend_${ms}`, type: "spend", amount, description, timestamp } };
  });
  return { success, account: getEnergyAccount() };
}

/** The server credits each claim once; without one it credits nothing. */
export async function earnEnergy(amount: number, description: string, claim?: EnergyClaim): Promise<EnergyAccount> {
  if (!(await shouldUseServerLedger())) return earnEnergyLocal(amount, description);
  if (!claim) return getEnergyAccount();
  const answer = await apiClaimReward(claim.claimType, claim.sourceId, amount, description);
  return answer?.account ?? getEnergyAccount();
}

export async function spendEnergy(
  amount: number,
  description: string,
  sourceId = `spend:${Date.now()}:${randomBase36(6)}`,
): Promise<{ success: boolean; account: EnergyAccount }> {
  if (!(await shouldUseServerLedger())) return spendEnergyLocal(amount, description);
  const answer = await apiSpendEnergy(amount, description, sourceId);
  return answer ?? { success: false, account: getEnergyAccount() };
}
