/*
 * Sends plan changes and the withdrawal of consent, and keeps what the sheet shows of them: which
 * one is under way and what went wrong. Callers get true or false and decide by it whether to go
 * on; a new attempt clears the last error.
 */
import { useState } from "react";
import { applyCbtiAction, withdrawCbti } from "@/features/mind/cbti/store/planStore";
import type { CbtiAction } from "@/features/mind/cbti/types";

const ERRORS: Partial<Record<string, string>> = {
  wake_anchor_changed_this_week: "这个结算周已经调过一次起床时间，下周再调。",
  full_track_not_allowed: "暂时不满足换完整轨的条件。",
  invalid_state: "当前状态下不能这样操作。",
  revision_conflict: "计划已更新，正在刷新；核对最新配置后再保存。",
  device_not_bound_or_duplicate: "设备绑定已变化，请先到设备管理中核对，再回来配置。",
};

/** Sends the user's changes; `running` is the one under way, by its name. */
export function usePlanActions() {
  const [running, setRunning] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);

  async function run(action: CbtiAction): Promise<boolean> {
    setRunning(action.action);
    setError(null);
    const result = await applyCbtiAction(action);
    // Clears its own name alone: if "pause" ends after "request_full" has begun, the later one
    // still shows as running.
    setRunning((current) => (current === action.action ? null : current));
    if (result.ok) return true;
    const said = ERRORS[result.error] ?? "没能完成，请稍后再试。";
    // Status 0 is told as a network problem, whatever the error code says.
    setError(result.status === 0 ? "网络不太好，联网后再试。" : said);
    return false;
  }

  async function withdraw(): Promise<boolean> {
    setRunning("withdraw");
    setError(null);
    const result = await withdrawCbti();
    setRunning(null);
    if (!result.ok) setError("没能撤回，请稍后再试。");
    return result.ok;
  }

  return { running, error, run, withdraw };
}

export type PlanActions = ReturnType<typeof usePlanActions>;
