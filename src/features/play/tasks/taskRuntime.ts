import { singleFlight } from "@/core/async";
import { createStoredState } from "@/core/storedState";
import { utcDate } from "@/core/time";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { getDailyTasks } from "@/features/user/energy/dailyTasks";
import { fetchEnergyTasks, shouldUseServerLedger } from "@/features/user/energy/energyClient";
import type { DailyTask } from "@/features/user/energy/types";
import { kv } from "@/platform/kv";
import { blankRuntime, readRuntime, settlePaid, turnDay } from "./runtimeRules";
import { getTonightRecommendations } from "./taskRecommender";
import { HOME_TASK_IDS, type HomeTaskId, type TaskRuntimeState } from "./types";

const runtime = createStoredState<TaskRuntimeState>({
  key: "@sleep_app/task_runtime_v3",
  storage: kv,
  follows: "account",
  empty: blankRuntime,
  decode: readRuntime,
  showsEarly: true,
});

export const changeRuntime = (update: (state: TaskRuntimeState) => TaskRuntimeState): Promise<boolean> =>
  runtime.change(update);

/** Hears of every change of the day's record. */
export const subscribeTaskEngine = (listener: () => void): (() => void) => runtime.subscribe(() => listener());

export const findDailyTask = (id: string): DailyTask | undefined => getDailyTasks().find((task) => task.id === id);
export const limitOf = (id: HomeTaskId): number => findDailyTask(id)?.dailyLimit ?? 1;

/** What the server has paid already, on whatever phone. Null while it doesn't answer; a guest's phone knows by itself. */
export async function settleWithServer(): Promise<boolean> {
  if (!(await shouldUseServerLedger())) return true;
  if (!(await fetchEnergyTasks())) return false;
  const tasks = new Map(getDailyTasks().map((task) => [task.id, task]));
  await changeRuntime((state) =>
    HOME_TASK_IDS.reduce((settled, id) => {
      const task = tasks.get(id);
      return task ? settlePaid(settled, id, task.completedCount, task.dailyLimit) : settled;
    }, state),
  );
  return true;
}

const openDay = singleFlight(async (): Promise<void> => {
  // What is proposed for the whole day should know the nights.
  await loadSleepNights();
  const ids = getTonightRecommendations().map(({ id }) => id);
  await changeRuntime((state) => turnDay(state, ids, limitOf));
});

/** Today's record, however long the app has been open. */
export async function todaysRuntime(): Promise<TaskRuntimeState> {
  await runtime.load();
  if (runtime.get().date !== utcDate()) {
    await openDay();
    void settleWithServer();
  }
  return runtime.get();
}
