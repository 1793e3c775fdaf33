import { energyDay } from "@/core/days";
import { createEmitter } from "@/core/emitter";
import { randomBase36 } from "@/core/ids";
import { asListOf, asNumberFrom, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import type { ShownStore } from "@/core/useStored";
import { readLastUserIdForAccountSwitch } from "@/features/user/account/markers";
import { kv } from "@/platform/kv";
import { credit, defaultEnergyAccount } from "./energyRules";
import type { EarnedClaim, EnergyAccount, EnergyClaim, EnergyState, EnergyTransaction } from "./types";
import { isSameClaim, readClaim, WRITTEN_TOGETHER, waitingClaims } from "./waitingClaims";

const VERSION = 1;
const MAX_ENTRIES = 200;
const MOST_PAID = 200;
export const ACHIEVEMENT = "achievement";
const asAmount = asNumberFrom(-1e9, 1e9);

/** From the phone's own storage and from the server alike: what is no number counts as never set. */
export function readEnergyAccount(value: unknown): EnergyAccount {
  const record = asRecord(value) ?? {};
  const count = (key: keyof EnergyAccount) => Math.max(0, asAmount(record[key]) ?? Number(defaultEnergyAccount[key]));
  return {
    balance: count("balance"),
    totalEarned: count("totalEarned"),
    totalSpent: count("totalSpent"),
    streakDays: count("streakDays"),
    maxStreakDays: count("maxStreakDays"),
    dailyEarned: count("dailyEarned"),
    dailyCap: count("dailyCap"),
    lastCheckIn: asText(record.lastCheckIn) ?? null,
  };
}

function readTransaction(value: unknown): EnergyTransaction | undefined {
  const entry = asRecord(value);
  const isWhole =
    entry !== undefined &&
    [entry.id, entry.type, entry.description, entry.timestamp].every((text) => typeof text === "string") &&
    asAmount(entry.amount) !== undefined;
  return isWhole ? (value as EnergyTransaction) : undefined;
}

const GUEST = "guest:";
export const isGuestsWallet = (owner: string): boolean => owner.startsWith(GUEST);
/** A guest's wallet keeps its name for life: copies of one phone go along to an account once. */
const newGuest = () => `${GUEST}${randomBase36(10)}`;

export const energyState = createStoredState<EnergyState>({
  key: "@velmo_energy_state_v1",
  storage: kv,
  follows: "account",
  notesOn: WRITTEN_TOGETHER,
  empty: () => ({ account: defaultEnergyAccount, earnedOn: "", transactions: [], paid: [], owner: newGuest() }),
  decode(stored) {
    const record = asRecord(stored);
    if (record?.version !== VERSION) return undefined;
    return {
      account: readEnergyAccount(record.account),
      earnedOn: asText(record.earnedOn) ?? "",
      transactions: (asListOf(record.transactions, readTransaction) ?? []).slice(0, MAX_ENTRIES),
      paid: asListOf(record.paid, readClaim) ?? [],
      owner: asText(record.owner),
    };
  },
  encode: (state) => ({ version: VERSION, ...state }),
});

const changed = createEmitter();
/** Hears of the account, the tasks and the check-in; not of the ledger, the products or an achievement alone. */
export const subscribeEnergy = changed.subscribe;
export const notifyEnergy = changed.emit;

let shownAccount = energyState.get().account;
energyState.subscribe(({ account }) => {
  if (account === shownAccount) return;
  shownAccount = account;
  notifyEnergy();
});

const waiting = ({ owner }: EnergyState) =>
  owner === undefined || isGuestsWallet(owner) ? undefined : waitingClaims(owner);

/** What early versions left is the last user's, or a guest's who has not logged in yet. */
async function nameOwner(): Promise<void> {
  if (energyState.get().owner !== undefined) return;
  const lastUser = await readLastUserIdForAccountSwitch();
  await energyState.change((state) =>
    state.owner === undefined ? { ...state, owner: lastUser ?? newGuest() } : state,
  );
}

export async function loadEnergyState(): Promise<void> {
  await energyState.load();
  await nameOwner().catch(() => undefined);
  const claims = waiting(energyState.get());
  if (!claims || claims.isLoaded()) return;
  await claims.load();
  notifyEnergy();
}

/** The day's limit begins anew with the day, whether or not the user has checked in. */
const todaysAccount = ({ account, earnedOn }: EnergyState): EnergyAccount => ({
  ...account,
  dailyEarned: earnedOn === energyDay() ? account.dailyEarned : 0,
});
/**
 * The account with all that the user was told he has earned. The server's account may hold a claim already whose answer
 * got lost: it is not counted twice.
 */
export function getEnergyAccount(): EnergyAccount {
  const state = energyState.get();
  const account = todaysAccount(state);
  const claims = waiting(state)?.get() ?? [];
  const coming = claims.reduce((sum, { amount }) => sum + amount, 0);
  const missing = Math.min(coming, Math.max(0, ...claims.map(({ total }) => total)) - account.totalEarned);
  return missing > 0 ? { ...credit(account, missing), dailyEarned: account.dailyEarned + missing } : account;
}

/** For screens, through `useStored`. */
export const energyAccount: ShownStore<EnergyAccount> = {
  get: getEnergyAccount,
  isLoaded: () => energyState.isLoaded() && waiting(energyState.get())?.isLoaded() !== false,
  async load() {
    await loadEnergyState();
    return getEnergyAccount();
  },
  subscribe: (listener) => subscribeEnergy(() => listener(getEnergyAccount())),
};
export const isSameEnergy = (one: EnergyAccount, other: EnergyAccount): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

export const getEnergyTransactions = (): EnergyTransaction[] => [...energyState.get().transactions];
export const getRecentTransactions = (count = 20): EnergyTransaction[] =>
  energyState.get().transactions.slice(0, count);

/** When this was earned, as far as the phone knows. */
export const earnedAt = (claim: EnergyClaim): string | undefined =>
  [...energyState.get().paid, ...(waiting(energyState.get())?.get() ?? [])].find((known) => isSameClaim(known, claim))
    ?.at;

/** The newest paid claims. Achievements, which are reached again and again for years, are never forgotten. */
const withPaid = (paid: readonly EarnedClaim[], { claimType, sourceId, at }: EarnedClaim) =>
  [{ claimType, sourceId, at }, ...paid].filter((claim, index) => index < MOST_PAID || claim.claimType === ACHIEVEMENT);

/** Takes an account over. `claim`: what has come into it. */
export async function setEnergyAccount(account: EnergyAccount, claim?: EarnedClaim): Promise<void> {
  await energyState.change((state) => ({
    ...state,
    account: { ...account },
    earnedOn: energyDay(),
    paid: claim ? withPaid(state.paid, claim) : state.paid,
  }));
}

export async function setEnergyTransactions(transactions: EnergyTransaction[]): Promise<void> {
  await energyState.change((state) => ({ ...state, transactions: transactions.slice(0, MAX_ENTRIES) }));
}

/**
 * One step on account and ledger, on what is stored and not on an empty start. `step` answers nothing to leave all as it
 * is. What is done for a claim is done once.
 */
export async function changeEnergy(
  step: (account: EnergyAccount) => { account: EnergyAccount; entry?: EnergyTransaction } | undefined,
  claim?: EarnedClaim,
): Promise<boolean> {
  let isDone = false;
  await energyState.change((state) => {
    const isPaid = claim && state.paid.some((known) => isSameClaim(known, claim));
    const next = isPaid ? undefined : step(todaysAccount(state));
    isDone = next !== undefined;
    if (!next) return state;
    const transactions = next.entry ? [next.entry, ...state.transactions].slice(0, MAX_ENTRIES) : state.transactions;
    const paid = claim ? withPaid(state.paid, claim) : state.paid;
    return { ...state, account: next.account, earnedOn: energyDay(), transactions, paid };
  });
  return isDone;
}
