/*
 * Turns a night into four pills, each with a short value and a sentence for when it is pressed.
 * The duration is settled first, because the other three figures count only if the night has one.
 * While a plan blocks advice on duration, the sentences name the device's estimate and pass no
 * judgement.
 */
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { formatStageMinutes } from "@/features/nights/sleepWording/format";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { planBlocksNow } from "@/features/user/planMode/planMode";

export interface SleepMetricPill {
  label: string;
  value: string;
  icon: string;
  /** What is told when the pill is pressed. */
  detail: string;
}

const NOTHING = "—";
const UNMEASURED = "连接戒指并刷新数据后显示";
/**
 * Seven hours in minutes; exactly 420 already counts as enough.
 */
const ENOUGH = 420;

/**
 * The order matters: a plan silences any verdict, and a short night silences the one on the share.
 * So 90 deep minutes of 360 are 25%, yet aren't called sufficient.
 */
function deepVerdict(percent: number, duration: number, isPlanned: boolean): string {
  if (isPlanned) return "（设备估计）";
  if (duration < ENOUGH) return "；总时长不足 7 小时，暂不据此判断深睡是否充足";
  return percent >= 20 ? "，占比达到参考范围" : "，建议增加白天活动量";
}

function durationDetail(duration: number, isPlanned: boolean, name: string): string {
  const slept = formatStageMinutes(duration);
  if (isPlanned) return `设备估计${name}睡了 ${slept}，计划按你的日记计算`;
  return `${name}总睡眠 ${slept}${duration >= ENOUGH ? "，达到 7 小时建议" : "，略低于 7 小时建议"}`;
}

/** A night in four figures; what no device measured stays open. */
export function buildSleepMetricPills(
  night: SleepNight | null,
  last = getLastNightDate(),
  isPlanned = planBlocksNow("durationAdviceCopy"),
): SleepMetricPill[] {
  // No night and no figure both become 0, which everything below takes as unmeasured.
  const duration = (night && analysisMetricValue(night, "duration")) || 0;
  // Without a duration the answer is null, which also keeps share from dividing by zero.
  const measured = (metric: "deep" | "rem" | "heart") =>
    night && duration > 0 ? analysisMetricValue(night, metric) : null;
  const [deep, rem, heart] = [measured("deep"), measured("rem"), measured("heart")];
  // Rounded to whole percent before it is judged: 90 of 450 gives 20 and just reaches the
  // reference.
  const share = (minutes: number) => Math.round((minutes / duration) * 100);
  const told = (name: string, minutes: number) => `${name} ${formatStageMinutes(minutes)}，占 ${share(minutes)}%`;
  // A missing heart rate has two explanations: if the night has a duration, the rate wasn't
  // synced; if not, nothing was measured.
  return [
    {
      label: "深睡时长",
      icon: "sleep_deep",
      value: formatStageMinutes(deep ?? 0),
      detail: deep === null ? UNMEASURED : told("深睡", deep) + deepVerdict(share(deep), duration, isPlanned),
    },
    {
      label: "总时长",
      icon: "sleep_duration",
      value: formatStageMinutes(duration),
      detail: duration ? durationDetail(duration, isPlanned, nightName(night?.nightDate ?? last, last)) : UNMEASURED,
    },
    {
      label: "REM",
      icon: "rem",
      value: formatStageMinutes(rem ?? 0),
      detail: rem === null ? UNMEASURED : told("REM", rem),
    },
    {
      label: "静息心率",
      icon: "heart",
      value: heart === null ? NOTHING : String(heart),
      detail:
        heart !== null
          ? `夜间心率约 ${heart} bpm（来自戒指）`
          : duration
            ? "戒指未同步到心率，可在设备页测量"
            : UNMEASURED,
    },
  ];
}
