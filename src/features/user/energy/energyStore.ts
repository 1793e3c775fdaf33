import { createEmitter } from "@/core/emitter";
import { asListOf, asNumberFrom, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { shanghaiClock } from "@/core/time";
import { kv } from "@/platform/kv";
import { defaultEnergyAccount } from "./energyRules";
import type { EnergyAccount, EnergyState, EnergyTransaction, ShopProduct } from "./types";

const VERSION = 1;
const MAX_ENTRIES = 200;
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

const energy = createStoredState<EnergyState>({
  key: "@velmo_energy_state_v1",
  storage: kv,
  follows: "account",
  empty: () => ({ account: defaultEnergyAccount, earnedOn: "", transactions: [] }),
  decode(stored) {
    const record = asRecord(stored);
    if (record?.version !== VERSION) return undefined;
    return {
      account: readEnergyAccount(record.account),
      earnedOn: asText(record.earnedOn) ?? "",
      transactions: (asListOf(record.transactions, readTransaction) ?? []).slice(0, MAX_ENTRIES),
    };
  },
  encode: (state) => ({ version: VERSION, ...state }),
});

const changed = createEmitter();
/** Hears of the account, the tasks and the check-in; not of the ledger, the products or an achievement alone. */
export const subscribeEnergy = changed.subscribe;
export const notifyEnergy = changed.emit;

let shownAccount = energy.get().account;
energy.subscribe(({ account }) => {
  if (account === shownAccount) return;
  shownAccount = account;
  notifyEnergy();
});

export const loadEnergyState = async (): Promise<void> => void (await energy.load());

/** The day's limit begins anew with the day, whether or not the user has checked in. */
const todaysAccount = ({ account, earnedOn }: EnergyState): EnergyAccount => ({
  ...account,
  dailyEarned: earnedOn === shanghaiClock().date ? account.dailyEarned : 0,
});
export const getEnergyAccount = (): EnergyAccount => todaysAccount(energy.get());
export const getEnergyTransactions = (): EnergyTransaction[] => [...energy.get().transactions];
export const getRecentTransactions = (count = 20): EnergyTransaction[] => energy.get().transactions.slice(0, count);

export async function setEnergyAccount(account: EnergyAccount): Promise<void> {
  await energy.change((state) => ({ ...state, account: { ...account }, earnedOn: shanghaiClock().date }));
}

export async function setEnergyTransactions(transactions: EnergyTransaction[]): Promise<void> {
  await energy.change((state) => ({ ...state, transactions: transactions.slice(0, MAX_ENTRIES) }));
}

/**
 * One step on account and ledger, on what is stored and not on an empty start. `step` answers nothing to leave all as it is.
 */
export async function changeEnergy(
  step: (account: EnergyAccount) => { account: EnergyAccount; entry?: EnergyTransaction } | undefined,
): Promise<boolean> {
  let isDone = false;
  await energy.change((state) => {
    const next = step(todaysAccount(state));
    isDone = next !== undefined;
    if (!next) return state;
    const transactions = next.entry ? [next.entry, ...state.transactions].slice(0, MAX_ENTRIES) : state.transactions;
    return { account: next.account, earnedOn: shanghaiClock().date, transactions };
  });
  return isDone;
}

/** What the shop sells, as the server sent it; belongs to no account. */
export const energyProducts: ShopProduct[] = [];

export function setEnergyProducts(products: readonly ShopProduct[]): void {
  energyProducts.splice(0, energyProducts.length, ...products.map((product) => ({ ...product })));
}

export const getProductById = (id: string): ShopProduct | undefined =>
  energyProducts.find((product) => product.id === id);
