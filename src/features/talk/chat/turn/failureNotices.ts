import { createLog } from "@/core/log";
import { keepsQuiet } from "@/core/quiet";
import type { AiChatResult } from "@/features/mind/ai/types";
import { alert } from "@/platform/alert";
import { probeAiConnectivity } from "../diagnostics/connectivityProbe";
import type { ChatSession } from "./chatSession";
import type { Turn } from "./turnTypes";

const log = createLog("CompanionChat");
const ALERT_GAP_MS = 45_000;
/** When the user was last told, one time for the whole app. */
let lastAlertAt = 0;
/** What somebody was told, while no AI has answered since: he needn't hear it with each answer of the evening. */
let told: "no network" | "no AI" | null = null;

/** Says why Velmo answered by itself: the server did so, or none was reached. Says nothing where the AI has answered. */
export function tellWhyLocal(
  { screen }: ChatSession,
  turn: Turn,
  { isFallback, usedApi: reachedServer }: AiChatResult,
) {
  if (!isFallback) {
    told = null;
    return;
  }
  if (reachedServer) return screen.toast("云端 LLM 异常，本条为本地兜底（非当前风格）");
  void probeAiConnectivity().then(({ isOffline, steps }) => {
    log.warn("AI fallback:", steps.join(" | "));
    if (!turn.isReplyCurrent() || Date.now() - lastAlertAt < ALERT_GAP_MS) return;
    const now = isOffline ? "no network" : "no AI";
    if (told === now) return;
    told = now;
    lastAlertAt = Date.now();
    screen.toast("AI 未接通，已用本地回复");
    // Somebody without a network knows it, and can do nothing with a report. Nor does one cover the way to help.
    if (isOffline || keepsQuiet()) return;
    alert("AI 连接异常", `CorvanVelmo未接通，当前为本地兜底回复。\n\n${steps.join("\n")}`);
  });
}
