import { randomBase36 } from "@/core/ids";
import { holdAsker } from "@/features/user/account/asker";
import { claimOnServer, sendClaimsSoon } from "./claims";
import { apiSpendEnergy } from "./energyClient";
import { credit, debit } from "./energyRules";
import { changeEnergy, getEnergyAccount } from "./energyStore";
import { ledgerOwner, shouldUseServerLedger } from "./serverLedger";
import type { EnergyAccount, EnergyClaim, TaskWitnessNote } from "./types";

const now = () => ({ ms: Date.now(), timestamp: new Date().toISOString() });

/** Credits up to the day's cap, and each claim once. */
export async function earnEnergyLocal(
  amount: number,
  description: string,
  witness?: TaskWitnessNote,
  claim?: EnergyClaim,
): Promise<EnergyAccount> {
  await changeEnergy(
    (account) => {
      const credited = Math.min(amount, account.dailyCap - account.dailyEarned);
      if (!(credited > 0)) return undefined;
      const { ms, timestamp } = now();
      const entry = { id: `earn_${ms}`, type: "earn" as const, amount: credited, description, timestamp };
      return {
        account: { ...credit(account, credited), dailyEarned: account.dailyEarned + credited },
        entry: witness ? { ...entry, witness } : entry,
      };
    },
    claim && { ...claim, at: now().timestamp },
  );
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

/**
 * Credits each claim once, whichever phone or start of the app asks. The account holds more afterwards when that is sure: a
 * claim that waits for the network gets there.
 */
export async function earnEnergy(amount: number, description: string, claim: EnergyClaim): Promise<EnergyAccount> {
  await bookEarning(amount, description, claim);
  return getEnergyAccount();
}

/**
 * Earns what lies elsewhere until it is safe here; false while it must stay there: the phone is full, and no server
 * answers.
 */
export async function bookEarning(amount: number, description: string, claim: EnergyClaim): Promise<boolean> {
  const owner = await ledgerOwner();
  if (owner === null) await earnEnergyLocal(amount, description, undefined, claim);
  if (owner && amount > 0) return claimOnServer(owner, { ...claim, amount, description });
  return owner !== undefined;
}

/** Pays with energy. `isUnanswered`: nobody knows whether it is paid; with the same source id it is paid once. */
export async function spendEnergy(
  amount: number,
  description: string,
  sourceId = `spend:${Date.now()}:${randomBase36(6)}`,
): Promise<{ success: boolean; account: EnergyAccount; isUnanswered?: true }> {
  const asked = holdAsker();
  if (!(await shouldUseServerLedger())) return spendEnergyLocal(amount, description);
  // Energy that has just been earned may be needed.
  await sendClaimsSoon();
  const answer = await apiSpendEnergy(amount, description, sourceId, asked);
  return answer ?? { success: false, account: getEnergyAccount(), isUnanswered: true };
}
