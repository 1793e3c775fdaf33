import { energyDay } from "@/core/days";
import { holdAsker } from "@/features/user/account/asker";
import { DAILY_TASK } from "./claims";
import { countCompletion, setDailyTasks } from "./dailyTasks";
import { getDefaultDailyTasks } from "./defaultTasks";
import { earnEnergy, earnEnergyLocal } from "./energyAccount";
import { apiCompleteTask, apiEnergyCheckIn, shouldUseServerLedger } from "./energyClient";
import { openDay } from "./energyRules";
import { changeEnergy, earnedAt, getEnergyAccount, loadEnergyState } from "./energyStore";
import type { EnergyAccount, TaskWitnessNote } from "./types";

export interface CompletionOptions {
  /** Energy on top of the task's reward. */
  bonus?: number;
  witness?: TaskWitnessNote;
  /** Energy instead of reward and bonus. */
  totalOverride?: number;
  /** Names this one time of doing the task: the server pays for it once. */
  key?: string;
}

export interface CompletionResult {
  success: boolean;
  earned: number;
  account: EnergyAccount;
}

export interface CheckInResult {
  isNewDay: boolean;
  streakBonus: number;
  account: EnergyAccount;
}

export async function completeTaskLocal(id: string, options: CompletionOptions = {}): Promise<CompletionResult> {
  const task = countCompletion(id);
  if (!task) return { success: false, earned: 0, account: getEnergyAccount() };
  const { bonus = 0, witness, totalOverride } = options;
  const earned = Math.max(0, totalOverride ?? task.reward + bonus);
  const description = `完成任务：${task.name}${bonus > 0 ? `（含加成 +${bonus}）` : ""}`;
  return { success: true, earned, account: await earnEnergyLocal(earned, description, witness) };
}

export async function completeTask(id: string, options?: CompletionOptions): Promise<CompletionResult> {
  const asked = holdAsker();
  if (!(await shouldUseServerLedger())) return completeTaskLocal(id, options);
  const answer = await apiCompleteTask(id, options?.key, asked);
  if (answer?.success) countCompletion(id);
  return answer ?? { success: false, earned: 0, account: getEnergyAccount() };
}

/**
 * A task that nobody claims, since doing it is enough. Its reward waits for the network like every other, and comes once
 * for each occasion. Answers what was earned.
 */
export async function completeTaskOnce(id: string, occasion: string): Promise<number> {
  await loadEnergyState();
  const claim = { claimType: DAILY_TASK, sourceId: `${id}:${occasion}` };
  const task = earnedAt(claim) === undefined ? countCompletion(id) : undefined;
  if (!task) return 0;
  const { totalEarned } = getEnergyAccount();
  const account = await earnEnergy(task.reward, `完成任务：${task.name}`, claim);
  return Math.max(0, account.totalEarned - totalEarned);
}

/** A new day: the streak goes on or begins anew, and the day's tasks are open again. */
export async function checkInLocal(date?: string): Promise<CheckInResult> {
  const today = energyDay();
  const checkInDate = date ?? today;
  let streakBonus = 0;
  const isNewDay = await changeEnergy((account) => {
    const opened = openDay(account, checkInDate, today);
    if (!opened?.streakBonus) return opened;
    streakBonus = opened.streakBonus;
    const [id, timestamp] = [`streak_${Date.now()}`, new Date().toISOString()];
    const description = `连续打卡${opened.account.streakDays}天奖励`;
    return { account: opened.account, entry: { id, type: "earn", amount: streakBonus, description, timestamp } };
  });
  if (isNewDay) setDailyTasks(getDefaultDailyTasks());
  return { isNewDay, streakBonus, account: getEnergyAccount() };
}

export async function checkIn(date?: string): Promise<CheckInResult> {
  const asked = holdAsker();
  if (!(await shouldUseServerLedger())) return checkInLocal(date);
  const answer = await apiEnergyCheckIn(asked);
  return answer ?? { isNewDay: false, streakBonus: 0, account: getEnergyAccount() };
}
