import { coalesced } from "@/core/async";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { bookEarning } from "@/features/user/energy/energyAccount";
import { ledgerOwner } from "@/features/user/energy/serverLedger";
import type { EnergyClaim } from "@/features/user/energy/types";
import { kv } from "@/platform/kv";

interface Earning extends EnergyClaim {
  amount: number;
  description: string;
}

function readEarning(stored: unknown): Earning | undefined {
  const record = asRecord(stored);
  const [claimType, sourceId, amount] = [asText(record?.claimType), asText(record?.sourceId), asNumber(record?.amount)];
  if (!claimType || !sourceId || amount === undefined) return undefined;
  return { claimType, sourceId, amount, description: asText(record?.description) ?? "" };
}

/** What a deed has earned and nobody has asked for yet. Written in one with the deed: whatever dies, its energy comes. */
const earnings = createStoredState<readonly Earning[]>({
  key: "@velmo_seed_earnings_v1",
  storage: kv,
  follows: "account",
  notesOn: "garden_seeds",
  empty: () => [],
  decode: (stored) => asListOf(stored, readEarning),
});

/** Loads the earnings, to be waited for before a deed is noted. */
export const loadEarnings = (): Promise<unknown> => earnings.load();

/** Notes what a deed earns, just before the deed itself is written. Answers how to take it back when that fails. */
export function noteEarning(earning: Earning): () => void {
  void earnings.change((list) => [...list, earning], { waits: true });
  return () => void earnings.change((list) => list.filter((other) => other !== earning), { waits: true });
}

/** Asks for each earning until it is in the ledger, which credits it once. */
export const payEarnings = coalesced(async (): Promise<void> => {
  for (const earning of await earnings.load()) {
    const owner = await ledgerOwner();
    // Nobody can say whose the earning is; or its account has left the phone.
    if (owner === undefined || !earnings.get().includes(earning)) return;
    const { amount, description, claimType, sourceId } = earning;
    if (!(await bookEarning(amount, description, { claimType, sourceId }))) return;
    await earnings.change((list) => list.filter((other) => other !== earning));
  }
});
