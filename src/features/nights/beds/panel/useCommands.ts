/*
 * Runs a panel's commands one at a time and tells the user how they ended. A press enters
 * runPanelCommand, which takes the lock, awaits the action and frees the lock; the action reaches
 * the server through sendIotService. A refusal is worded there and a thrown error in attempt, so
 * runPanelCommand itself speaks only of success.
 */
import { useRef, useState } from "react";
import { createLog } from "@/core/log";
import type { JsonRecord } from "@/core/read";
import { showToast } from "@/ui";
import { invokeIotCommand } from "../qel/iotApi";
import type { Action, PanelCommands } from "./types";

const log = createLog("bedPanel");

async function attempt(action: Action): Promise<boolean> {
  try {
    return await action();
  } catch (failure) {
    log.warn("command failed", failure);
    showToast("下发失败");
    return false;
  }
}

/** Does one action after another, until one is refused. */
export async function inOrder(actions: readonly Action[]): Promise<boolean> {
  for (const action of actions) if (!(await action())) return false;
  return true;
}

export function useCommands(sn: string, productKey: string, onRefresh?: () => void): PanelCommands {
  const [busyKey, setBusyKey] = useState<string | null>(null);
  /** Two presses may come before the next draw. */
  const isInFlight = useRef(false);

  async function sendIotService(service: string, params: JsonRecord): Promise<boolean> {
    const answer =
      sn && productKey
        ? await invokeIotCommand(sn, { productKey, service, params })
        : { ok: false as const, message: "设备未绑定" };
    if (!answer.ok) showToast(answer.message);
    return answer.ok;
  }

  async function runPanelCommand(key: string, action: Action, done = "已下发"): Promise<boolean> {
    // A press during a command is dropped, not queued, and its caller gets false as after a
    // failure.
    if (isInFlight.current) return false;
    isInFlight.current = true;
    setBusyKey(key);
    // Attempt turns a thrown error into false, so the two lines below run after a failure too;
    // otherwise the panel would stay locked.
    const isDone = await attempt(action);
    isInFlight.current = false;
    setBusyKey(null);
    if (isDone) {
      showToast(done);
      onRefresh?.();
    }
    return isDone;
  }

  return { busyKey, sendIotService, runPanelCommand };
}
