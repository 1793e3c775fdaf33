import type { CircadianPhase } from "@/features/mind/velmo/persona/types";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import { type Dice, pickBy } from "./dice";

const LINE_OF_THE_HOUR = "深梦里时间走得很慢，Velmo替你多留了一会儿。";
/** Lines that speak of how somebody slept: only for who was measured. */
const LINES = [
  LINE_OF_THE_HOUR,
  "这一夜沉得够深，梦底有光在慢慢浮上来。",
  "深睡像一层厚毯，Velmo走在上面，脚步很轻。",
  "你在很深的地方睡着，Velmo在更深一点的地方替你看了全程。",
];
const DEEP_MINUTES = 50;
const DEEP_SHARE = 0.22;

export interface DeepSleepBonus {
  active: boolean;
  /** The line that stands in the letter. */
  line: string;
  /** A hint for the AI that writes the letter. */
  promptHint: string;
}

interface MeasuredNight {
  deep: number;
  duration: number;
}

function readLastNight(): MeasuredNight | null {
  const night = getLastNight();
  const [deep, duration] = night ? [analysisMetricValue(night, "deep"), analysisMetricValue(night, "duration")] : [];
  return deep && duration ? { deep, duration } : null;
}

/** Dreams go slower and deeper in the deep of the night, and after one. */
export function computeDeepSleepBonus(
  phase: CircadianPhase,
  night: MeasuredNight | null = readLastNight(),
  dice: Dice = Math.random,
): DeepSleepBonus {
  const isDeepHour = phase === "dreaming" || phase === "standing_watch";
  const isDeepNight = night !== null && (night.deep >= DEEP_MINUTES || night.deep / night.duration >= DEEP_SHARE);
  if (!isDeepHour && !isDeepNight) return { active: false, line: "", promptHint: "" };
  const reason = !isDeepNight
    ? "当前处于深梦相位"
    : isDeepHour
      ? "用户昨夜深睡充足，且正值梦醒/站岗相位"
      : `昨夜深睡约 ${night.deep} 分钟`;
  return {
    active: true,
    line: isDeepNight ? pickBy(dice, LINES) : LINE_OF_THE_HOUR,
    promptHint: `${reason}。叙事可更深、更慢、意象更沉入水底；第三幕可有一丝「从深处浮起」的感觉。`,
  };
}
