/*
 * Picks three ready-made phrases by the phase of the day and by whether the user has written yet.
 */
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";

const isNight = (phase: CircadianPhase) => phase === "guarding" || phase === "standing_watch";
const isWaking = (phase: CircadianPhase) => phase === "dreaming" || phase === "rising";

export function getContextualQuickChips(phase: CircadianPhase, hasWritten: boolean): string[] {
  // Before the first message the phase makes no difference here.
  if (!hasWritten) return ["睡不着怎么办", "记个梦", "今晚有点焦虑"];
  if (isNight(phase)) return ["帮我放松", "讲个睡前故事", "冥想 478"];
  return phase === "active" ? ["记梦", "解梦", "睡眠问答"] : ["睡眠问答", "记梦", "助眠技巧"];
}

/** Three things to say next. */
export function getAgentDemoChips(phase: CircadianPhase, hasWritten: boolean): string[] {
  if (hasWritten) {
    if (isNight(phase)) return ["放雨声", "讲个睡前故事", "Velmo记得什么"];
    // Night is already dealt with, so the call gives the "active" chips or the ones for the
    // remaining phases.
    return isWaking(phase) ? ["最近7天怎么样", "记个梦", "这周睡眠故事"] : getContextualQuickChips(phase, true);
  }
  if (isWaking(phase)) return ["昨晚怎么样", "记个梦", "睡眠报告"];
  return isNight(phase) ? ["睡不着怎么办", "放雨声", "我是什么睡眠类型"] : ["昨晚怎么样", "睡眠报告", "Velmo记得什么"];
}
