import { singleFlight } from "@/core/async";
import { energyDay, taskDay } from "@/core/days";
import { createStoredState } from "@/core/storedState";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { getDailyTasks, setDailyTasks } from "@/features/user/energy/dailyTasks";
import type { DailyTask } from "@/features/user/energy/types";
import { kv } from "@/platform/kv";
import { readRuntime } from "./readRuntime";
import { blankRuntime, claimsOn, entryOf, turnDay } from "./runtimeRules";
import { getTonightRecommendations } from "./taskRecommender";
import { type HomeTaskId, isHomeTaskId, type TaskRuntimeState } from "./types";

const runtime = createStoredState<TaskRuntimeState>({
  key: "@sleep_app/task_runtime_v3",
  storage: kv,
  follows: "account",
  empty: blankRuntime,
  decode: readRuntime,
});

export const changeRuntime = (update: (state: TaskRuntimeState) => TaskRuntimeState): Promise<boolean> =>
  runtime.change(update);

/** Hears of every change of the day's record. */
export const subscribeTaskEngine = (listener: () => void): (() => void) => runtime.subscribe(() => listener());

let accounts = 0;
/** The stores forget by themselves; what is under way must not end in the next account's. */
export function resetTaskEngineMemory(): void {
  accounts += 1;
}
/** Asked after a wait: whether the account is still the one of before. */
export function sameAccount(): () => boolean {
  const mine = accounts;
  return () => mine === accounts;
}

export const findDailyTask = (id: string): DailyTask | undefined => getDailyTasks().find((task) => task.id === id);
export const limitOf = (id: HomeTaskId): number => findDailyTask(id)?.dailyLimit ?? 1;
export const isDoneToday = (task: DailyTask | undefined): boolean =>
  task !== undefined && task.completedCount >= task.dailyLimit;

/** The list of tasks forgets its counts with every start and check-in; the day's record knows what was claimed. */
function recountClaims(state: TaskRuntimeState): void {
  const today = energyDay();
  const tasks = getDailyTasks();
  const known = tasks.map((task) => {
    const claims = isHomeTaskId(task.id) ? claimsOn(entryOf(state, task.id), today) : 0;
    return claims > task.completedCount
      ? { ...task, completedCount: claims, isCompleted: claims >= task.dailyLimit }
      : task;
  });
  if (known.some((task, index) => task !== tasks[index])) setDailyTasks(known);
}

const openDay = singleFlight(async (): Promise<void> => {
  // What is proposed for the whole day should know the nights and the dreams.
  await Promise.all([loadSleepNights(), dreamDiary.load()]);
  const ids = getTonightRecommendations().map(({ id }) => id);
  await changeRuntime((state) => turnDay(state, ids, limitOf));
});

/** Today's record, however long the app has been open. */
export async function todaysRuntime(): Promise<TaskRuntimeState> {
  await runtime.load();
  if (runtime.get().date !== taskDay()) await openDay();
  recountClaims(runtime.get());
  return runtime.get();
}
