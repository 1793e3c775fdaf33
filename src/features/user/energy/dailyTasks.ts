import { energyDay } from "@/core/days";
import { asFlag, asNumber, asRecord, asText } from "@/core/read";
import { getDefaultDailyTasks } from "./defaultTasks";
import { notifyEnergy } from "./energyStore";
import type { DailyTask } from "./types";

let tasks = getDefaultDailyTasks();
let countedOn = energyDay();

/** What was counted yesterday is nothing today, however long the app has been open. */
function todaysTasks(): DailyTask[] {
  const date = energyDay();
  if (date !== countedOn) tasks = tasks.map((task) => ({ ...task, completedCount: 0, isCompleted: false }));
  countedOn = date;
  return tasks;
}

export const getDailyTasks = (): DailyTask[] => todaysTasks().map((task) => ({ ...task }));

export function setDailyTasks(next: DailyTask[]): void {
  tasks = next.map((task) => ({ ...task }));
  countedOn = energyDay();
  notifyEnergy();
}

/** Counts one completion, up to the day's limit; answers the task as it was, or nothing when it can't be done again. */
export function countCompletion(id: string): DailyTask | undefined {
  const task = todaysTasks().find((known) => known.id === id);
  if (!task || task.completedCount >= task.dailyLimit) return undefined;
  const completedCount = task.completedCount + 1;
  const done = { ...task, completedCount, isCompleted: completedCount >= task.dailyLimit };
  setDailyTasks(tasks.map((known) => (known === task ? done : known)));
  return task;
}

/** The server knows how far the day has come, the phone what the tasks are called. */
export function mergeRemoteEnergyTaskProgress(records: unknown[]): DailyTask[] {
  const remote = new Map(records.map((value) => [asText(asRecord(value)?.id), asRecord(value)]));
  setDailyTasks(
    getDefaultDailyTasks().map((task) => {
      const known = remote.get(task.id);
      if (!known) return task;
      const dailyLimit = asNumber(known.dailyLimit) ?? task.dailyLimit;
      const completedCount = Math.max(0, asNumber(known.completedCount) ?? 0);
      const isCompleted = asFlag(known.isCompleted) ?? completedCount >= dailyLimit;
      return { ...task, reward: asNumber(known.reward) ?? task.reward, dailyLimit, completedCount, isCompleted };
    }),
  );
  return getDailyTasks();
}
