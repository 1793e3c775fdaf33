/*
 * Turns the day's task record into the values that screens and the evening tool show: task states,
 * unclaimed rewards, the week's challenge and the energy summary. The record comes from
 * todaysRuntime, which first opens a new day if the date has turned and raises the claim counts in
 * the daily task list. A state is then derived from both sources, the record's entry and the daily
 * list. Marking a task as in progress is the one change made here directly to an entry.
 */
import { energyProducts } from "@/features/play/shop/products";
import { getEnergyAccount } from "@/features/user/energy/energyStore";
import { toEvidenceChainUI } from "./evidenceChain";
import { entryOf, thisWeeks, withEntry } from "./runtimeRules";
import { WEEK_REWARD, WEEK_TARGET } from "./taskClaims";
import { getRecommendationHints, isOffered } from "./taskRecommender";
import { changeRuntime, findDailyTask, isDoneToday, todaysRuntime } from "./taskRuntime";
import {
  type DailyEnergyProgress,
  type EvidenceChainUI,
  HOME_TASK_IDS,
  type HomeTaskId,
  isHomeTaskId,
  type TaskRuntimeState,
  type TaskUIState,
  type WeekChallengeUI,
} from "./types";

const SOUND_MINUTES = 10;

/**
 * Whole minutes only, capped at the target: 599 seconds show as 9/10 and 900 as 10/10. Other tasks
 * show a count only if they can be done more than once a day.
 */
function progressOf(state: TaskRuntimeState, id: HomeTaskId): string | undefined {
  if (id === "sound_listen") {
    const minutes = Math.min(SOUND_MINUTES, Math.floor(entryOf(state, id).soundSeconds / 60));
    return `${minutes}/${SOUND_MINUTES} 分钟`;
  }
  const { completedCount, dailyLimit } = findDailyTask(id) ?? { completedCount: 0, dailyLimit: 1 };
  return dailyLimit > 1 ? `${completedCount}/${dailyLimit}` : undefined;
}

/**
 * The order of the checks decides. Done for today comes before a waiting proof, since a proof
 * beyond the daily limit can't be claimed until tomorrow; a waiting proof comes before the
 * in-progress mark, which may still be set.
 */
function statusOf(state: TaskRuntimeState, id: string): Omit<TaskUIState, "hint"> {
  const task = findDailyTask(id);
  if (!isHomeTaskId(id)) return { status: task?.isCompleted ? "done" : "pending" };
  const { waiting, inProgress } = entryOf(state, id);
  // The task was done again after today's reward: the next one is for tomorrow.
  if (isDoneToday(task)) return { status: "done", ...(waiting.length > 0 && { progressText: "明天可再领" }) };
  if (waiting.length) return { status: "claimable" };
  return { status: inProgress ? "in_progress" : "pending", progressText: progressOf(state, id) };
}

/** The states of several tasks at once: what is recommended is worked out only once. */
export async function getTaskUIStates(ids: readonly string[]): Promise<Map<string, TaskUIState>> {
  // Must come before any state is worked out: it corrects the completed counts that statusOf reads
  // from the daily list.
  const state = await todaysRuntime();
  const hints = getRecommendationHints();
  return new Map(ids.map((id) => [id, { ...statusOf(state, id), hint: hints.get(id) }]));
}

export const getTaskUIState = async (taskId: string): Promise<TaskUIState> =>
  (await getTaskUIStates([taskId])).get(taskId) ?? { status: "pending" };

/** The tasks whose reward the user has earned and not claimed. It lies on this phone alone. */
export async function listUnclaimedTasks(): Promise<string[]> {
  const state = await todaysRuntime();
  // A task with no waiting proof, or one that isn't in the daily list, yields an empty array,
  // which flatMap drops.
  return HOME_TASK_IDS.flatMap((id) => (entryOf(state, id).waiting.length && findDailyTask(id)?.name) || []);
}

/** Notes that the user leaves to do the task. */
export async function markTaskInProgress(taskId: string): Promise<void> {
  if (!isHomeTaskId(taskId)) return;
  const { status } = statusOf(await todaysRuntime(), taskId);
  // A claimable or done task keeps its state, and one already in progress needs no second write.
  if (status === "pending") await changeRuntime((state) => withEntry(state, taskId, { inProgress: true }));
}

export const getEvidenceChainUI = async (): Promise<EvidenceChainUI> =>
  toEvidenceChainUI((await todaysRuntime()).evidenceChain);

/** This week's challenge; nothing for who must not go to bed earlier. */
export async function getWeekChallengeUI(): Promise<WeekChallengeUI | null> {
  // Asked at each call and not stored, so the challenge comes and goes with the rule on early
  // nights.
  if (!isOffered("early_sleep")) return null;
  const { earlySleepClaims, claimed } = thisWeeks((await todaysRuntime()).weekChallenge);
  return {
    title: "本周 5 晚早睡",
    progress: earlySleepClaims,
    target: WEEK_TARGET,
    reward: WEEK_REWARD,
    done: claimed,
  };
}

/** What is proposed for today, chosen once a day. */
export async function getTonightHomeTaskIds(): Promise<HomeTaskId[]> {
  const { recommendedIds } = await todaysRuntime();
  // The ids were chosen when the day was opened, and what is offered may have changed since. The
  // list can therefore be shorter than three.
  return recommendedIds.filter(isOffered);
}

export async function getDailyEnergyProgress(): Promise<DailyEnergyProgress> {
  const { dailyEarned, dailyCap, balance } = getEnergyAccount();
  const ids = await getTonightHomeTaskIds();
  const states = await getTaskUIStates(ids);
  // First in the order of recommendation, not the best paid. A claimable task counts too, as its
  // reward is still to come.
  const next = ids.find((id) => states.get(id)?.status !== "done");
  // The dearest product within the balance. The filter makes a new array, so the sort leaves the
  // shop's own order alone.
  const affordable = energyProducts
    .filter(({ energyPrice }) => energyPrice <= balance)
    .sort((one, other) => other.energyPrice - one.energyPrice)[0];
  return {
    earned: dailyEarned,
    cap: dailyCap,
    nextRewardEstimate: (next && findDailyTask(next)?.reward) ?? 0,
    ...(affordable && { affordableProductName: affordable.name }),
  };
}
