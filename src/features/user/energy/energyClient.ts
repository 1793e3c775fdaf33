/*
 * Asks the server about energy and brings its answers into the phone's stores. Calls that move
 * energy run one after another through accountCall, which stores the returned account before the
 * caller gets its result. Plain reads go through energyCall; those for account and ledger first
 * let waiting claims be sent. For a guest the stores keep what the phone counted, whatever the
 * server answers.
 */
import { createId } from "@/core/ids";
import { asArray, asFlag, asListOf, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { type Asker, callServerFor, holdAsker } from "@/features/user/account/asker";
import type { ServerRequest } from "@/features/user/account/serverCall";
import { sendClaimsSoon } from "./claims";
import { getDailyTasks, mergeRemoteEnergyTaskProgress } from "./dailyTasks";
import { getEnergyAccount, setEnergyTransactions } from "./energyStore";
import { applyServerEnergyAccount, expectServerAccount, inTurn, shouldUseServerLedger } from "./serverLedger";
import type { DailyTask, EnergyAccount, EnergyTransaction } from "./types";

/** No result, whatever the reason, is null: the caller goes on with what the phone knows. */
type Result<T> = Promise<T | null>;
type Call = Pick<ServerRequest, "path" | "method" | "body" | "headers">;

export { applyServerEnergyAccount, shouldUseServerLedger };

const energyCall = async (call: Call, asker?: Asker): Promise<JsonRecord | null> => {
  // A caller that has waited for something passes the asker it held before; otherwise one is held
  // now.
  const answer = await callServerFor(asker ?? (await holdAsker()), call);
  // An answer that succeeded but holds no record is null as well.
  return (answer.ok && asRecord(answer.data)) || null;
};

/** An answer that moved energy brings the whole account, which is in the store before the caller hears of it. */
const accountCall = <T>(
  call: Call,
  read: (answer: JsonRecord) => T,
  asked = holdAsker(),
): Result<T & { account: EnergyAccount }> =>
  inTurn(async () => {
    // The asker was held when accountCall was called, before the wait in the queue, so a change of
    // account meanwhile doesn't alter in whose name this is sent.
    const answer = await energyCall({ method: "POST", ...call }, await asked);
    // A reply without an account is null too, which spendEnergy reports as unanswered.
    if (!answer || !asRecord(answer.account)) return null;
    return { ...read(answer), account: await applyServerEnergyAccount(answer.account) };
  });

/** What waits goes first, or the answer would lack it. */
export async function fetchEnergyAccount(): Result<EnergyAccount> {
  await sendClaimsSoon();
  // Must come before the request. This call runs outside the queue, so if another answer brings an
  // account meanwhile, take drops this older one.
  const take = expectServerAccount();
  const answer = await energyCall({ path: "/energy/account" });
  if (!answer) return null;
  // Here the answer itself is the account, not a field of it as in accountCall.
  await take(answer);
  // Read from the store, so it is right even when the answer was dropped, and includes claims
  // still waiting.
  return getEnergyAccount();
}

export async function fetchEnergyTasks(): Result<DailyTask[]> {
  const records = asArray((await energyCall({ path: "/energy/tasks" }))?.tasks);
  if (!records) return null;
  // When nobody can say whose energy it is, the server's progress is taken; only a sure guest
  // keeps the phone's tasks.
  return (await shouldUseServerLedger()) ? mergeRemoteEnergyTaskProgress(records) : getDailyTasks();
}

/**
 * Reads one ledger entry. Without a text id or a number as amount it is left out, and a type other
 * than "spend" counts as earned.
 */
function readServerEntry(value: unknown): EnergyTransaction | undefined {
  const { id, type, amount, description, createdAt } = asRecord(value) ?? {};
  if (typeof id !== "string" || asNumber(amount) === undefined) return undefined;
  return {
    id,
    type: type === "spend" ? "spend" : "earn",
    amount: Number(amount),
    description: asText(description) ?? "",
    timestamp: asText(createdAt) ?? "",
  };
}

export async function fetchEnergyTransactions(limit = 50): Result<EnergyTransaction[]> {
  await sendClaimsSoon();
  const answer = await energyCall({ path: `/energy/transactions?limit=${limit}` });
  const entries = asListOf(answer?.transactions, readServerEntry);
  if (!entries) return null;
  // A guest's own ledger is not overwritten, though the entries are still returned.
  if (await shouldUseServerLedger()) await setEnergyTransactions(entries);
  return entries;
}

/**
 * The claim type and source id name the claim, so a repeat must send the same pair. A missing
 * earned amount reads as 0.
 */
export const apiClaimReward = (claimType: string, sourceId: string, amount: number, description: string) =>
  accountCall({ path: "/energy/claim", body: { claimType, sourceId, amount, description } }, ({ earned }) => ({
    earned: asNumber(earned) ?? 0,
  }));

/** Has the server take energy. `asked`: in whose name, when something was waited for since. */
export const apiSpendEnergy = (amount: number, description: string, sourceId: string, asked?: Promise<Asker>) =>
  accountCall(
    { path: "/energy/spend", body: { amount, description, sourceId } },
    ({ success }) => ({ success: asFlag(success) ?? false }),
    asked,
  );

/** Tells the server that a task is done, which counts once for each key, however often it arrives. */
export const apiCompleteTask = (taskId: string, key = createId(taskId), asked?: Promise<Asker>) =>
  accountCall(
    { path: `/energy/tasks/${encodeURIComponent(taskId)}/complete`, headers: { "Idempotency-Key": key } },
    ({ success, earned }) => ({ success: asFlag(success) ?? false, earned: asNumber(earned) ?? 0 }),
    asked,
  );

/**
 * A reply that lacks isNewDay counts as no new day, with a bonus of 0.
 */
export const apiEnergyCheckIn = (asked?: Promise<Asker>) =>
  accountCall(
    { path: "/energy/check-in" },
    ({ isNewDay, streakBonus }) => ({ isNewDay: asFlag(isNewDay) ?? false, streakBonus: asNumber(streakBonus) ?? 0 }),
    asked,
  );

/**
 * Moves no energy, so it needs no turn in the queue and stores nothing. The fields are passed on
 * unchecked, and approved may be absent.
 */
export const apiValidateTaskClaim = (
  taskId: string,
  evidenceSummary: unknown,
): Result<{ approved?: boolean; reason?: string }> =>
  energyCall({ path: "/energy/tasks/validate", method: "POST", body: { taskId, evidenceSummary } });
