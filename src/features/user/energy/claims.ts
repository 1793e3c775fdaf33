import { coalesced, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { asNumber, asRecord } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import { type ApiUserSession, captureApiUserSession } from "@/features/user/account/captures";
import { callServer, type ServerFailure } from "@/features/user/account/serverCall";
import { isServersNo } from "@/features/user/account/serverRaw";
import { earnedAt, getEnergyAccount, notifyEnergy } from "./energyStore";
import { inTurn, takeOver, takeServerAccount } from "./serverLedger";
import type { EnergyClaim, WaitingClaim } from "./types";
import { waitingClaims, withoutClaim } from "./waitingClaims";

const RETRY_MS = MINUTE_MS;
/** Longer nobody waits to hear of his reward: it is safe on the phone. */
const ANSWER_MS = 4000;

const log = createLog("energy");
let retry: ReturnType<typeof setTimeout> | undefined;

/** The server's no ends a claim, or what else is tried again, unless it only means "not now". */
export const isRefused = (answer: ServerFailure): boolean => isServersNo(answer) && answer.status !== 429;

async function drop(userId: string, claim: WaitingClaim): Promise<void> {
  await waitingClaims(userId).change((list) => withoutClaim(list, claim));
  notifyEnergy();
}

/** Of a daily task, whose name begins the source id, the server itself knows what it pays, and how often a day. */
export const DAILY_TASK = "daily_task";

function requestOf({ claimType, sourceId, amount, description }: WaitingClaim) {
  if (claimType !== DAILY_TASK) return { path: "/energy/claim", body: { claimType, sourceId, amount, description } };
  const [taskId = ""] = sourceId.split(":");
  const headers = { "Idempotency-Key": encodeURIComponent(sourceId) };
  return { path: `/energy/tasks/${encodeURIComponent(taskId)}/complete`, headers };
}

/** What each claim has brought, as far as the server has answered. */
const brought = new Map<string, number>();
const nameOf = ({ claimType, sourceId }: EnergyClaim) => `${claimType} ${sourceId}`;
/** Nothing for what the user has claimed on another phone; undefined until the server has said so. */
export const broughtBy = (claim: EnergyClaim): number | undefined => brought.get(nameOf(claim));

/** Answers whether there is a way to the server. */
async function send(claim: WaitingClaim, session: ApiUserSession): Promise<boolean> {
  const { claimType, sourceId } = claim;
  const answer = await callServer({ ...requestOf(claim), method: "POST", access: "user", session });
  const { account, earned } = (answer.ok && asRecord(answer.data)) || {};
  const known = asRecord(account);
  if (known) {
    brought.set(nameOf(claim), asNumber(earned) ?? claim.amount);
    await takeServerAccount(session.userId, known, claim);
  } else if (!answer.ok && isRefused(answer)) {
    brought.set(nameOf(claim), 0);
    log.warn("refused:", claimType, sourceId);
    await drop(session.userId, claim);
  }
  return answer.status > 0;
}

/** Sends what the user in has earned and the server has not answered; what doesn't get through is tried again. */
export const sendClaims = coalesced(async (): Promise<void> => {
  clearTimeout(retry);
  const session = await captureApiUserSession().catch(() => null);
  if (!session || !(await takeOver(session.userId))) return;
  const { get } = waitingClaims(session.userId);
  for (const claim of get()) if (!(await inTurn(() => send(claim, session)))) break;
  if (get().length) retry = setTimeout(() => void sendClaims(), RETRY_MS);
});

export const sendClaimsSoon = (): Promise<unknown> => withTimeLimit(sendClaims(), ANSWER_MS).catch(() => undefined);

/** Keeps a reward before it is sent. What could be neither kept nor credited is not earned: then it answers false. */
export async function claimOnServer(userId: string, reward: Omit<WaitingClaim, "at" | "total">): Promise<boolean> {
  if (!(await takeOver(userId))) return false;
  const store = waitingClaims(userId);
  const total = getEnergyAccount().totalEarned + reward.amount;
  const claim = { ...reward, at: new Date().toISOString(), total };
  brought.delete(nameOf(claim));
  const isKept = earnedAt(claim) !== undefined || (await store.change((list) => [...list, claim]));
  notifyEnergy();
  await sendClaimsSoon();
  const isLost = !isKept && store.get().includes(claim);
  if (isLost) await drop(userId, claim);
  return !isLost;
}
