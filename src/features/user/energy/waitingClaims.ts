import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { kv } from "@/platform/kv";
import type { EarnedClaim, EnergyClaim, WaitingClaim } from "./types";

/** Accounts and claims are written together: a reward lies in the one or in the other. */
export const WRITTEN_TOGETHER = "energy";

export function readClaim(stored: unknown): EarnedClaim | undefined {
  const { claimType, sourceId, at } = asRecord(stored) ?? {};
  const [type, id] = [asText(claimType), asText(sourceId)];
  return type && id !== undefined ? { claimType: type, sourceId: id, at: asText(at) ?? "" } : undefined;
}

function readWaiting(stored: unknown): WaitingClaim | undefined {
  const claim = readClaim(stored);
  const record = asRecord(stored);
  const amount = asNumber(record?.amount) ?? 0;
  if (!claim || !(amount > 0)) return undefined;
  return { ...claim, amount, description: asText(record?.description) ?? "", total: asNumber(record?.total) ?? amount };
}

/** What a user has earned and the server has not answered yet; it waits for his return. */
export const waitingClaims = createStoredFamily<readonly WaitingClaim[]>({
  prefix: "@velmo_energy_claims_v1:",
  follows: "owner",
  storage: kv,
  notesOn: WRITTEN_TOGETHER,
  empty: () => [],
  decode: (stored) => asListOf(stored, readWaiting),
});

export const isSameClaim = (one: EnergyClaim, other: EnergyClaim): boolean =>
  one.claimType === other.claimType && one.sourceId === other.sourceId;

export const withoutClaim = (list: readonly WaitingClaim[], claim: EnergyClaim): readonly WaitingClaim[] =>
  list.filter((other) => !isSameClaim(other, claim));
