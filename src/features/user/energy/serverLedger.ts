import { createSerialQueue } from "@/core/async";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { readLastUserIdForAccountSwitch } from "@/features/user/account/markers";
import { getApiSubjectId, getApiSubjectType } from "@/features/user/account/session";
import { getDefaultAchievements } from "./defaultAchievements";
import { defaultEnergyAccount } from "./energyRules";
import {
  energyState,
  getEnergyAccount,
  isGuestsWallet,
  loadEnergyState,
  readEnergyAccount,
  setEnergyAccount,
} from "./energyStore";
import type { EarnedClaim, EnergyAccount, EnergyState, WaitingClaim } from "./types";
import { claimOfUnlock, creditedFor, describeUnlock, withUnlock } from "./unlocks";
import { isSameClaim, waitingClaims, withoutClaim } from "./waitingClaims";

/**
 * Whose energy lies with the server; null for a guest, whose phone counts it. A user whose session can't be read just now
 * is no guest: what the phone counted for him would be gone with the server's next answer. Undefined when nobody can say.
 */
export async function ledgerOwner(): Promise<string | null | undefined> {
  if (!isApiEnabled()) return null;
  if ((await getApiSubjectType().catch(() => null)) === "user") return (await getApiSubjectId()) ?? undefined;
  return readLastUserIdForAccountSwitch().catch(() => undefined);
}

export const shouldUseServerLedger = async (): Promise<boolean> => (await ledgerOwner()) !== null;

/** What a guest takes along. His achievements go by their own names, so that no other phone is paid for them again. */
function claimsOfGuest({ owner = "", account }: EnergyState): WaitingClaim[] {
  const at = new Date().toISOString();
  let total = 0;
  const take = (most: number) => {
    const amount = Math.min(most, account.balance - total);
    total += amount;
    return { at, amount, total };
  };
  const unlocked = getDefaultAchievements()
    .map(withUnlock)
    .filter((achievement) => achievement.unlocked);
  return [
    ...unlocked.map((achievement) => ({
      ...{ ...claimOfUnlock(achievement), ...take(creditedFor(achievement)) },
      description: describeUnlock(achievement),
    })),
    { claimType: "guest_balance", sourceId: owner, description: "登录前攒下的能量", ...take(account.balance) },
  ].filter(({ amount }) => amount > 0);
}

/** From now on the phone's account is a copy of this user's. Answers whether it is. */
export async function takeOver(userId: string): Promise<boolean> {
  const claims = waitingClaims(userId);
  await Promise.all([loadEnergyState(), claims.load()]);
  const state = energyState.get();
  if (!energyState.isLoaded() || !claims.isLoaded() || state.owner === undefined) return false;
  if (state.owner === userId) return true;
  const brought = isGuestsWallet(state.owner) ? claimsOfGuest(state) : [];
  const isNew = (list: readonly WaitingClaim[]) => (claim: WaitingClaim) =>
    !list.some((known) => isSameClaim(known, claim));
  void claims.change((list) => [...list, ...brought.filter(isNew(list))], { waits: true });
  await energyState.change((current) => ({ ...current, account: defaultEnergyAccount, owner: userId }));
  return energyState.get().owner === userId;
}

/** Each answer brings the whole account: one question after another, or an older answer could come last. */
export const { run: inTurn } = createSerialQueue();
let answers = 0;

/** Takes the server's account over. A claim that is in it leaves the waiting ones in the same write. */
export async function takeServerAccount(userId: string, record: unknown, claim?: EarnedClaim): Promise<void> {
  if (!(await takeOver(userId))) return;
  answers += 1;
  if (claim) void waitingClaims(userId).change((list) => withoutClaim(list, claim), { waits: true });
  await setEnergyAccount(readEnergyAccount(record), claim);
}

/** A guest keeps what the phone has counted, whatever an answer says. */
export async function applyServerEnergyAccount(record: unknown): Promise<EnergyAccount> {
  const owner = await ledgerOwner();
  if (owner) await takeServerAccount(owner, record);
  return getEnergyAccount();
}

/** For an account that is not asked for in turn: whatever has come since this call is newer. */
export function expectServerAccount(): (record: unknown) => Promise<void> {
  const before = answers;
  return async (record) => {
    if (answers === before) await applyServerEnergyAccount(record);
  };
}
