/*
 * Turns the action named by a piece of advice into something that happens: a page opens, a tool
 * starts, or a question goes to the companion. The label and the run both look in the same table,
 * so an action without an entry gets no button and does nothing when run. Running checks first
 * whether the advice is still allowed, then logs, then acts.
 */
import { isHomeAdviceActionAllowed } from "@/features/mind/insights/advice/selection";
import type { HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import { logAdviceAnalytics } from "@/features/mind/insights/adviceAnalytics";
import { askToPlan } from "@/features/mind/insights/askedByPages";
import type { NightDate } from "@/features/nights/sleep/types";
import { emitCompanionIntent } from "@/features/talk/intents";
import { toTool } from "@/features/talk/intents/toTool";
import { alert } from "@/platform/alert";
import { openPage } from "@/ui";

function askVelmo(initialMessage: string): void {
  emitCompanionIntent({ initialMessage });
  openPage("companion");
}

/** What each advice leads to. One whose page is still to come has no button. */
const ACTIONS: Partial<Record<HomeAdviceDetail["action"], (detail: HomeAdviceDetail, night?: NightDate) => void>> = {
  companion_plan: ({ title }) => askVelmo(askToPlan(title)),
  meditation: () => toTool("meditation")?.(),
  morning_checkin: () => openPage("checkIn"),
  // Without a night the page is opened with no parameters at all, not with an empty date.
  report: (_, nightDate) => openPage("report", nightDate ? { nightDate } : undefined),
  expert_consultation: () => openPage("experts"),
  sleep_monitor: () => openPage("sleepMonitor"),
  sound_player: () => openPage("soundPlayer"),
};

/**
 * The missing table entry itself is handed back, so the result is undefined exactly when there is
 * nothing to run.
 */
export const primaryLabel = ({ action, ctaLabel }: HomeAdviceDetail): string | undefined =>
  ACTIONS[action] && (action === "companion_plan" ? "和Velmo一起规划" : ctaLabel);

/** `night` is the one that was looked at. */
export function runAdvice(detail: HomeAdviceDetail, night?: NightDate): void {
  // Asked again at the press, because the plan may have changed since the advice was drawn. A
  // refused press is neither logged nor run.
  if (!isHomeAdviceActionAllowed(detail.adviceId)) {
    alert("当前计划已更新", "请返回Velmo建议，查看现在可以执行的行动。");
    return;
  }
  logAdviceAnalytics({ name: "advice_action_confirmed", origin: "detail", channel: detail.action });
  ACTIONS[detail.action]?.(detail, night);
}
