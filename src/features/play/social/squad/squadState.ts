import { asListOf, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { readPendingClaim } from "./readClaim";
import { readSquad } from "./readSquad";
import { JOIN_STATUSES, type SleepSquadState } from "./types";

export const NO_SQUAD: SleepSquadState = { squad: null, joinStatus: "none", pendingClaim: null, joinWeekKey: "" };

/** Earlier versions kept the bare squad. */
function readState(stored: unknown): SleepSquadState | undefined {
  const record = asRecord(stored);
  if (!record) return undefined;
  const isState = "squad" in record;
  const squad = readSquad(isState ? record.squad : record) ?? null;
  const joinMessage = asText(record.joinMessage);
  const owedNights = asListOf(record.owedNights, asText);
  return {
    squad,
    joinStatus: asOneOf(record.joinStatus, JOIN_STATUSES) ?? (squad ? "joined" : "none"),
    ...(joinMessage && { joinMessage }),
    pendingClaim: readPendingClaim(record.pendingClaim),
    joinWeekKey: asText(record.joinWeekKey) ?? squad?.weekKey ?? "",
    ...(owedNights?.length && { owedNights }),
  };
}

/** What the phone knows of the user's circle. */
export const sleepSquad = createStoredState<SleepSquadState>({
  key: "@velmo_sleep_squad",
  storage: kv,
  follows: "account",
  empty: () => NO_SQUAD,
  decode: readState,
});

/** With a new week all begins anew; only a share that waits for the user stays, and what the server hasn't heard of. */
export function openWeek(state: SleepSquadState, weekKey: string): SleepSquadState {
  const { squad, joinStatus, joinWeekKey, pendingClaim, owedNights } = state;
  const isOver = squad ? squad.weekKey !== weekKey : joinStatus === "blocked" && joinWeekKey !== weekKey;
  return isOver ? { ...NO_SQUAD, pendingClaim, joinWeekKey: weekKey, ...(owedNights && { owedNights }) } : state;
}
