/*
 * Fetches one cycle's settlements and turns the failure values of `cbtiFetch` into thrown codes,
 * for callers that work with rejections.
 */
import { asListOf, asRecord } from "@/core/read";
import type { CbtiSettlement } from "../types";
import { cbtiFetch } from "./cbtiClient";
import { readSettlement } from "./readRecords";

/** The settlements of one round of the plan. Rejects with a code when they can't be had. */
export async function fetchCbtiCycleSettlements(cycleId: number, planId?: string): Promise<CbtiSettlement[]> {
  const query = new URLSearchParams({ cycleId: String(cycleId), ...(planId && { planId }) });
  const answer = await cbtiFetch(`/settlements?${query}`);
  if (!answer.ok) {
    if (answer.error === "api_disabled") throw new Error("no_session");
    // Session codes keep their own word; others, such as "network", become "history_unavailable".
    const isOwnWord = answer.error === "no_session" || answer.error === "session_changed";
    throw new Error(isOwnWord ? answer.error : "history_unavailable");
  }
  const settlements = asListOf(asRecord(answer.data)?.settlements, readSettlement);
  if (!settlements) throw new Error("history_unavailable");
  // Drops settlements of other cycles, should the answer hold some.
  return settlements.filter((settlement) => settlement.cycleId === cycleId);
}
