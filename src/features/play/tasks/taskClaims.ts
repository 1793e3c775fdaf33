/*
 * Pays rewards for proved home tasks, for the finished evidence chain and for the week challenge.
 * Claims run through one queue. A home task's claim first settles old doubts, then marks its proof
 * as asked for, pays, and at last removes the proof and counts streak and week. That order
 * matters: the mark is stored before the payment, so settlePayments can later find out what became
 * of a claim whose answer never came. Since the account can change during a wait, it is compared
 * again before anything is paid or noted.
 */
import { createSerialQueue } from "@/core/async";
import { energyDay } from "@/core/days";
import { emitTaskClaimed } from "@/features/talk/chat/proactive/bus";
import { earnEnergy } from "@/features/user/energy/energyAccount";
import { apiClaimReward, shouldUseServerLedger } from "@/features/user/energy/energyClient";
import { earnedAt, getEnergyAccount } from "@/features/user/energy/energyStore";
import { completeTask } from "@/features/user/energy/taskRewards";
import type { EnergyClaim } from "@/features/user/energy/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { CHAIN_BONUS_REWARD, toEvidenceChainUI } from "./evidenceChain";
import { validateTaskClaim } from "./evidenceGuard";
import { askFor, currentWeekKey, entryOf, payProof, streakWithClaim, thisWeeks } from "./runtimeRules";
import { settlePayments } from "./settlePayments";
import { changeRuntime, findDailyTask, isDoneToday, sameAccount, todaysRuntime } from "./taskRuntime";
import { buildTaskWitness, earnedLine, saveTaskWitness, witnessHeader } from "./taskWitness";
import {
  type ChainBonusResult,
  type HomeTaskId,
  isHomeTaskId,
  type TaskClaimResult,
  type TaskProof,
  type TaskRuntimeState,
} from "./types";

export const WEEK_TARGET = 5;
export const WEEK_REWARD = 50;
/**
 * Days 3, 6, 9 and so on of a streak pay the bonus on top of the task's reward.
 */
const STREAK_EVERY_DAYS = 3;
const STREAK_BONUS = 5;

const OFFLINE = "暂时连不上服务器，奖励还在，稍后再领";
/** The answer to an earlier try got lost. */
const PAID_BEFORE = "上次的奖励已经到账了";
const PAID_TODAY = "今日奖励已领完";
/** A reward that isn't written down could be paid twice. */
const FULL_PHONE = "手机暂时存不下记录，奖励还在，稍后再领";
const FULL_TODAY = "今天的能量已经满了，奖励留到明天";

/** One claim after another: streak, week and the day's limit are each counted by the one before. */
const queue = createSerialQueue();
const running = new Map<string, Promise<unknown>>();

/** Two fingers on one button are one claim. */
function oneAtATime<T>(id: string, claim: () => Promise<T>): Promise<T> {
  const known = running.get(id) as Promise<T> | undefined;
  if (known) return known;
  // Nothing is awaited between looking into the map and filling it, so a second tap finds the
  // first. The entry is removed after a failure, too, or the button would stay tied to the failed
  // claim.
  const mine = queue.run(claim).finally(() => running.delete(id));
  running.set(id, mine);
  return mine;
}

const failed = (message?: string): TaskClaimResult => ({ success: false, earned: 0, bonus: 0, weekBonus: 0, message });

/** What was really credited: nothing of what had been paid before, and null while it can't be paid. */
async function pay(amount: number, description: string, claim: EnergyClaim): Promise<number | null> {
  if (await shouldUseServerLedger()) {
    return (await apiClaimReward(claim.claimType, claim.sourceId, amount, description))?.earned ?? null;
  }
  // The total is read before earning because the credit is the difference: 120 before and 170
  // after make 50. Without a booking for the claim the result is null rather than 0.
  const { totalEarned } = getEnergyAccount();
  const credited = (await earnEnergy(amount, description, claim)).totalEarned - totalEarned;
  return earnedAt(claim) === undefined ? null : credited;
}

const countsForWeek = (id: HomeTaskId) =>
  (id === "early_sleep" || id === "ring_sync") && !planBlocksNow("earlyBedChallenge");

function noteClaim(state: TaskRuntimeState, id: HomeTaskId, day: string): TaskRuntimeState {
  // A challenge from an earlier week is replaced first, so after 4 claims last week this one
  // counts as 1. Tasks that don't count leave the old challenge in place, which payWeekChallenge
  // then passes over by its weekKey.
  const week = thisWeeks(state.weekChallenge);
  return {
    ...state,
    taskStreakDays: streakWithClaim(state, day),
    lastClaimDate: day,
    weekChallenge: countsForWeek(id) ? { ...week, earlySleepClaims: week.earlySleepClaims + 1 } : state.weekChallenge,
  };
}

async function payWeekChallenge(): Promise<number> {
  const { weekKey, claimed, earlySleepClaims } = (await todaysRuntime()).weekChallenge;
  const isDue = weekKey === currentWeekKey() && !claimed && earlySleepClaims >= WEEK_TARGET;
  if (!isDue || planBlocksNow("earlyBedChallenge")) return 0;
  const isSameAccount = sameAccount();
  const earned = await pay(WEEK_REWARD, "周挑战：本周 5 晚早睡", { claimType: "week_challenge", sourceId: weekKey });
  // After null the challenge stays unclaimed, and the next home task claimed in the same week
  // tries again.
  if (earned === null || !isSameAccount()) return 0;
  await changeRuntime((state) => ({ ...state, weekChallenge: { ...state.weekChallenge, claimed: true } }));
  return earned;
}

/**
 * Comparing times is enough, as accept gives each new proof of a task a later time than the last
 * one waiting.
 */
const isWaiting = (state: TaskRuntimeState, id: HomeTaskId, { at }: TaskProof) =>
  entryOf(state, id).waiting.some((other) => other.at === at);

/** What the phone itself still credits today; the server has its own rules. */
async function roomToday(): Promise<number> {
  // Infinity leaves the amount whole where claimHomeTask takes the smaller of room and reward.
  if (await shouldUseServerLedger()) return Number.POSITIVE_INFINITY;
  const { dailyCap, dailyEarned } = getEnergyAccount();
  return dailyCap - dailyEarned;
}

async function claimHomeTask(id: HomeTaskId): Promise<TaskClaimResult> {
  const isSameAccount = sameAccount();
  // Read before settling, which removes this proof if it turns out to be paid.
  const asked = entryOf(await todaysRuntime(), id).waiting.find(({ askedOn }) => askedOn);
  if (!(await settlePayments())) return failed(OFFLINE);
  const state = await todaysRuntime();
  // The oldest proof is paid first, since new ones are added at the end.
  const [proof] = entryOf(state, id).waiting;
  const task = findDailyTask(id);
  // Comes before the check for a proof: the paid one may have been the last, and the user would be
  // told to do a task he has done.
  if (asked && !isWaiting(state, id, asked)) return failed(PAID_BEFORE);
  if (!proof || !task) return failed("请先完成任务再领取");
  if (isDoneToday(task)) return failed(PAID_TODAY);
  const room = await roomToday();
  if (room <= 0) return failed(FULL_TODAY);

  const guard = await validateTaskClaim(id, JSON.stringify(proof.evidence));
  if (!guard.ok) return failed(guard.reason);
  const today = energyDay();
  // With a last claim yesterday and a streak of 2, today makes 3 and earns the bonus. A second
  // claim today doesn't, as lastClaimDate is then today.
  const isStreakDay = state.lastClaimDate !== today && streakWithClaim(state, today) % STREAK_EVERY_DAYS === 0;
  const bonus = isStreakDay ? STREAK_BONUS : 0;
  // A reward of 20 with a bonus of 5 and a multiplier of 0.5 gives 12.5, rounded down to 12; with
  // room for only 10 it becomes 10.
  const total = Math.min(room, Math.max(0, Math.floor((task.reward + bonus) * guard.penaltyMultiplier)));
  // Used twice, for the expected amount and for the one really earned. Whatever exceeds the plain
  // reward is shown as bonus, so a lowered amount shows none.
  const cardFor = (earned: number) => buildTaskWitness(id, task.name, earned, Math.max(0, earned - task.reward), proof);
  const { taskId, lines, evidenceSummary } = cardFor(total);

  if (!isSameAccount()) return failed();
  // If the mark can't be stored, the claim stops while nothing has been paid yet.
  if (!(await changeRuntime((current) => askFor(current, id, proof, today)))) return failed(FULL_PHONE);
  // The key names the proof and the day, so another try for the same proof on the same day carries
  // the same key.
  const answer = await completeTask(id, {
    bonus,
    witness: { taskId, lines, evidenceSummary },
    totalOverride: total,
    key: `${id}:${proof.at}:${today}`,
  });
  if (!isSameAccount()) return failed();
  let { earned } = answer;
  if (!answer.success) {
    // The server may have paid all the same.
    if (!(await settlePayments())) return failed(OFFLINE);
    // Still waiting means that settling found no payment for this proof, so the claim did fail.
    if (isWaiting(await todaysRuntime(), id, proof))
      return failed(isDoneToday(findDailyTask(id)) ? PAID_TODAY : OFFLINE);
    // Settling brings back counts but no amounts, so the plain reward is taken and the card shows
    // no bonus.
    earned = task.reward;
  }
  // If settling has already removed and counted the proof, payProof changes nothing and the claim
  // isn't counted twice; noteClaim still adds it to streak and week.
  await changeRuntime((current) => noteClaim(payProof(current, id, proof, today), id, today));
  const witness = cardFor(earned);
  void saveTaskWitness(witness);
  // Has to follow noteClaim, so that a fifth counting claim pays the week's reward at once.
  const weekBonus = await payWeekChallenge();
  emitTaskClaimed(id, task.name, earned, witness.lines);
  return { success: true, earned, bonus: witness.bonus, weekBonus, witness };
}

/**
 * Tasks outside the home list have no proofs here, so completeTask alone decides.
 */
async function claimOtherTask(id: string): Promise<TaskClaimResult> {
  const { success, earned } = await completeTask(id);
  return success ? { success, earned, bonus: 0, weekBonus: 0 } : failed("今日已完成");
}

export const claimTask = (taskId: string): Promise<TaskClaimResult> =>
  oneAtATime(taskId, () => (isHomeTaskId(taskId) ? claimHomeTask(taskId) : claimOtherTask(taskId)));

const CHAIN = "evidence_chain";
const noBonus = (message?: string): ChainBonusResult => ({ success: false, earned: 0, message });

export const claimChainBonus = (): Promise<ChainBonusResult> =>
  oneAtATime(CHAIN, async () => {
    const isSameAccount = sameAccount();
    const { evidenceChain, date } = await todaysRuntime();
    if (!toEvidenceChainUI(evidenceChain).claimable) return noBonus("证据链尚未完成");
    const guard = await validateTaskClaim(CHAIN, "chain_complete");
    if (!guard.ok) return noBonus(guard.reason);
    if (!isSameAccount()) return noBonus();
    // However low the multiplier, a finished chain pays at least 1.
    const reward = Math.max(1, Math.floor(CHAIN_BONUS_REWARD * guard.penaltyMultiplier));
    const earned = await pay(reward, "睡眠证据链整链奖励", { claimType: CHAIN, sourceId: date });
    if (!isSameAccount()) return noBonus();
    // Null has two causes: with room left today the payment didn't get through, otherwise the day
    // is full.
    if (earned === null) return noBonus((await roomToday()) > 0 ? OFFLINE : FULL_TODAY);
    // If the day turned during the payment, the record holds a new chain, which must not be marked
    // as paid.
    await changeRuntime((state) =>
      state.date === date ? { ...state, evidenceChain: { ...state.evidenceChain, bonusClaimed: true } } : state,
    );
    const witness = {
      ...buildTaskWitness(CHAIN, "睡眠证据链", earned, 0),
      lines: [
        witnessHeader(Date.now()),
        "你完成了今夜睡眠证据链：连接监测 → 睡前放松 → 入睡记录 → 晨起记梦。",
        earnedLine(earned),
      ],
    };
    void saveTaskWitness(witness);
    return { success: true, earned, witness };
  });
