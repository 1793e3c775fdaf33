/*
 * Reads a waiting claim from unknown data; a missing rewardSe counts as 0.
 */
import { asNumeric, asRecord } from "@/core/read";
import type { SquadPendingClaim } from "./types";

export function readPendingClaim(value: unknown): SquadPendingClaim | null {
  const claim = asRecord(value);
  return claim ? { ...claim, rewardSe: asNumeric(claim.rewardSe) ?? 0 } : null;
}
