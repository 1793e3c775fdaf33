/*
 * Reads the evening's tasks, energy, challenge and chain into one object, and carries out what is
 * pressed. The actions return no new state: they change things through the task engine, whose
 * subscription makes useTonight read everything again.
 */
import { useEffect, useState } from "react";
import { taskWay } from "@/features/pages/wallet/taskWay";
import {
  claimChainBonus,
  claimTask,
  type DailyEnergyProgress,
  type EvidenceChainUI,
  getDailyEnergyProgress,
  getEvidenceChainUI,
  getTaskUIStates,
  getTonightHomeTaskIds,
  getWeekChallengeUI,
  markTaskInProgress,
  refreshAutoChecks,
  subscribeTaskEngine,
  type TaskUIState,
  type WeekChallengeUI,
} from "@/features/play/tasks";
import { getDailyTasks } from "@/features/user/energy/dailyTasks";
import type { DailyTask } from "@/features/user/energy/types";
import { alert } from "@/platform/alert";

interface Tonight {
  tasks: { task: DailyTask; state: TaskUIState }[];
  progress: DailyEnergyProgress;
  challenge: WeekChallengeUI | null;
  chain: EvidenceChainUI;
}

async function readTonight(): Promise<Tonight> {
  // The ids come first, since the states are asked for by them and the tasks keep their order.
  const ids = await getTonightHomeTaskIds();
  const states = await getTaskUIStates(ids);
  const known = getDailyTasks();
  return {
    tasks: ids.flatMap((id) => {
      // An id without a known task is dropped; a known task without a state counts as pending.
      const task = known.find((other) => other.id === id);
      return task ? [{ task, state: states.get(id) ?? { status: "pending" as const } }] : [];
    }),
    progress: await getDailyEnergyProgress(),
    challenge: await getWeekChallengeUI(),
    chain: await getEvidenceChainUI(),
  };
}

/** What there is to do tonight; null until it is read. */
export function useTonight(): Tonight | null {
  const [tonight, setTonight] = useState<Tonight | null>(null);
  useEffect(() => {
    // Readings can overlap, and only the one begun last may be shown. If the first ends after the
    // second, its turn is 1 while newest is 2, and it is discarded.
    let newest = 0;
    const read = async () => {
      newest += 1;
      const turn = newest;
      const read = await readTonight();
      if (turn === newest) setTonight(read);
    };
    void read();
    const release = subscribeTaskEngine(() => void read());
    return () => {
      // Turns start at 1, so no reading still under way can match after this.
      newest = -1;
      release();
    };
  }, []);
  return tonight;
}

const GREAT = [{ text: "太棒了" }];
const refused = (message = "请稍后再试") => alert("领取失败", message);

/** Claims a task's reward once it is earned, else leads to where the task is done. */
export async function pressTask({ id, name }: DailyTask, { status }: TaskUIState): Promise<void> {
  // The task is marked before its page opens. Not every id needs to have a way, hence the optional
  // call.
  if (status !== "claimable") {
    await markTaskInProgress(id);
    taskWay(id)?.();
    return refreshAutoChecks();
  }
  const { success, message, earned, weekBonus, witness } = await claimTask(id);
  // A refusal ends here, before the refresh and the congratulations.
  if (!success) return refused(message);
  await refreshAutoChecks();
  // Witness lines and week bonus are joined if present; with neither, the plain text with the
  // earned points is used.
  const told = [witness?.lines.join("\n"), weekBonus > 0 && `🎯 周挑战达成 +${weekBonus} 梦能量`].filter(Boolean);
  const text = told.join("\n\n") || `「${name}」已完成\n获得 ✨ ${earned} 能量积分`;
  alert(witness ? "Velmo见证" : "🎉 任务完成", text, GREAT);
}

export async function claimChain(): Promise<void> {
  const { success, message, earned, witness } = await claimChainBonus();
  // Follows the same order as a single task: refusal first, then refresh, then the message.
  if (!success) return refused(message);
  await refreshAutoChecks();
  alert("Velmo见证", witness?.lines.join("\n") ?? `睡眠证据链完成\n+${earned} 梦能量`, GREAT);
}
