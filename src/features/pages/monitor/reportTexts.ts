import { clockText, localClock, MINUTE_MS } from "@/core/time";
import { wasAwake } from "@/features/nights/sleep/lyingAwake";
import { isObjectiveNight } from "@/features/nights/sleep/reportMode";
import type { SleepNight } from "@/features/nights/sleep/types";
import { SEE_DOCTOR } from "@/features/nights/sleepSafety/farTooLittle";
import { formatMeasuredMinutes, tellHomeNight } from "@/features/nights/sleepWording/format";
import {
  DAWN,
  isBegunLate,
  type SessionKind,
  type SleepMonitorSession,
  timesAwake,
} from "@/features/sound/sleepMonitor";

export interface Advice {
  title: string;
  text: string;
  reward: number;
}

/** What is said of one night. */
export interface NightWords {
  greeting: string;
  verdict: string;
  /** No story when it would have to tell of a sleep that wasn't. */
  story: string | null;
  insight: string;
  advice: Advice;
}

const VERY_SHORT = 180;
const SHORT = 420;
const LONG_AWAKE = 30;
const EVENING = 18;

/** What the first rule that holds says. */
const first = <T>(...rules: [holds: boolean, says: T][]): T => rules.find(([holds]) => holds)![1];

/** All that is said of a night's length is said of its sleep: who lay awake for hours didn't sleep long. */
export const minutesAsleep = ({ deepSleepMinutes, lightSleepMinutes, remMinutes }: SleepMonitorSession): number =>
  Math.round(deepSleepMinutes + lightSleepMinutes + remMinutes);

/** What a session alone doesn't know of its sleeper. */
export interface NightSigns {
  /** Something was heard of his breath, which no score knows: nothing is praised. */
  hasSignal: boolean;
  /** For days he has slept so little that a doctor should know. */
  needsDoctor: boolean;
}

/** What decides how a night may be spoken of. */
interface Sleeper extends NightSigns {
  asleep: number;
  /** A sleep plan is running that forbids to speak of sleeping longer. */
  isPlanned: boolean;
  /** There was time enough, and he lay awake. */
  layAwake: boolean;
}

function greetAndJudge(sleeper: Sleeper, score: number): [greeting: string, verdict: string] {
  const { asleep, isPlanned, layAwake, hasSignal, needsDoctor } = sleeper;
  const bad: [string, string] = ["早安，昨晚没睡好吧？今晚我们再一起试试。", "Velmo心疼你"];
  return first<[string, string]>(
    [hasSignal, ["早安。昨晚的呼吸，想请你先看一眼。", "睡眠记录"]],
    // A plan shortens the nights on purpose; and nobody who lay awake needs to hear how little he slept.
    [asleep === 0 || (isPlanned && asleep < VERY_SHORT) || (layAwake && asleep < SHORT && !isPlanned), bad],
    [asleep < SHORT && needsDoctor, bad],
    [asleep < VERY_SHORT, ["早安，昨晚总睡眠严重不足。今天请优先休息，今晚先把总时长补回来。", "时长严重不足"]],
    [asleep < SHORT && !isPlanned, ["早安，昨晚总时长还不够。阶段比例仅作参考，今晚先争取睡够。", "优先补足时长"]],
    [score >= 90, ["早安，昨晚睡得像只小猫咪，Velmo为你开心。", "状态很好"]],
    [score >= 75, ["早上好，睡眠质量还不错，继续保持。", "还不错~"]],
    [score >= 60, ["早安，昨晚好像有点辗转反侧？今晚Velmo陪你调整。", "要加油哦"]],
    [true, bad],
  );
}

function tellStory(session: SleepMonitorSession, asleep: number): string | null {
  const { startTime, lastAsleepAt, latencyMinutes, awakenings, awakeMinutes, awakeAtEndMinutes, score } = session;
  if (latencyMinutes === null || lastAsleepAt === null || awakeAtEndMinutes >= LONG_AWAKE) return null;
  const layDown = clockText(Date.parse(startTime));
  const fellAsleep = clockText(Date.parse(startTime) + latencyMinutes * MINUTE_MS);
  const end = clockText(Date.parse(lastAsleepAt));
  const morning = localClock(Date.parse(lastAsleepAt)).hour < DAWN ? "凌晨" : "早上";
  if (asleep >= SHORT && score >= 85) {
    return `你昨晚${fellAsleep}左右入睡，Velmo一直在旁边默默守护。深睡阶段Velmo也安心地蜷成一团。${morning}${end}看到你自然醒来，Velmo这才放心地去伸了个懒腰~`;
  }
  if (!awakenings) {
    const wait = latencyMinutes ? `虽然入睡花了${latencyMinutes}分钟，但` : "";
    return `你昨晚${layDown}躺下，${wait}一觉睡到了${end}，中间没有醒来，Velmo整晚都睡得很踏实呢。`;
  }
  const short = awakeMinutes - latencyMinutes - awakeAtEndMinutes < LONG_AWAKE ? "短暂" : "";
  return `你昨晚${fellAsleep}左右入睡，Velmo一直在旁边默默守护。凌晨你有${awakenings}次${short}醒来，Velmo都轻轻数着你的呼吸，直到你再次入睡。${morning}${end}看到你醒来，Velmo这才松了口气~`;
}

const hoursText = (minutes: number) => `${Math.round(minutes / 6) / 10} 小时`;

function findInsight(session: SleepMonitorSession, sleeper: Sleeper): string {
  const { asleep, isPlanned, layAwake, hasSignal, needsDoctor } = sleeper;
  const { durationMinutes, deepSleepMinutes, latencyMinutes, awakenings, score } = session;
  return first(
    [hasSignal, "评分看的是动作和时长，看不出呼吸怎样。这一晚的记录，可以带去给医生看。"],
    [asleep === 0, "昨晚手机没有测到你睡着的时段。这只是按动作估计的，今天对自己温柔一点。"],
    [asleep < SHORT && isPlanned, "设备估计的时长仅供参考，计划期间按你的日记计算，重点看入睡用时和起床时间。"],
    [
      asleep < SHORT && layAwake,
      `昨晚躺了约 ${hoursText(durationMinutes)}，睡着约 ${hoursText(asleep)}，醒着的时间有点长。今天别硬撑。`,
    ],
    [asleep < SHORT && needsDoctor, `昨晚睡着约 ${hoursText(asleep)}。今天别硬撑，先不开车。`],
    [asleep < VERY_SHORT, `昨晚只睡了约 ${hoursText(asleep)}，属于严重不足；先关注总时长，不用阶段占比抵消缺觉。`],
    [asleep < SHORT, "昨晚总睡眠不足 7 小时；即使阶段比例波动不大，也不能判断为睡眠充足。"],
    [score >= 90, "各项指标都很优秀，你的睡眠节奏很健康，Velmo为你骄傲！"],
    [deepSleepMinutes / asleep < 0.15, "深睡时间偏少，今晚试试睡前热敷眼罩或白噪音，Velmo陪你入深睡~"],
    [(latencyMinutes ?? 0) > 30, "入睡有点慢呢，睡前放下手机、调暗灯光，Velmo的助眠音律也在等你~"],
    [awakenings >= 3, "夜间觉醒次数有点多，可能是环境太吵或压力太大，Velmo帮你留意。"],
    [true, "整体还可以，Velmo相信今晚你会睡得更好！"],
  );
}

function advise(session: SleepMonitorSession, sleeper: Sleeper): Advice {
  const { asleep, isPlanned, layAwake, hasSignal, needsDoctor } = sleeper;
  const { deepSleepMinutes, latencyMinutes, score } = session;
  const advice = (title: string, reward: number, text: string): Advice => ({ title, text, reward });
  const regular = advice(
    "Velmo的温馨建议",
    20,
    "保持规律作息是改善睡眠的关键。每天尽量在同一时间上床和起床，即使是周末也不要差太多哦。",
  );
  return first(
    [needsDoctor, advice(SEE_DOCTOR.title, 25, SEE_DOCTOR.text)],
    // Who didn't sleep at all did leave the time for it.
    [asleep === 0 && !isPlanned, regular],
    [
      asleep < SHORT && isPlanned,
      advice("明早按时起床", 25, "计划期间不按 7 小时评价。明早按计划时间起床，白天尽量不补觉，今晚有困意再上床。"),
    ],
    [
      asleep < SHORT && layAwake,
      advice("今晚困了再上床", 25, "早早躺下，多半只是多醒一会儿。起床时间照旧；躺久了没睡着，就起来坐坐，困了再躺。"),
    ],
    [
      asleep < SHORT,
      advice(
        "今晚先补足总时长",
        25,
        "总睡眠不足时，深睡比例和评分都不能代表睡够了。尽量提前结束事务，为连续睡眠留出至少 7 小时。",
      ),
    ],
    [
      score >= 90 && !hasSignal,
      advice("今晚继续保持", 30, "你的睡眠状态很好，保持规律作息就是最大的秘诀。Velmo会在枕边继续守护你。"),
    ],
    [
      deepSleepMinutes < 60,
      advice(
        "今晚试试深睡增强",
        25,
        "深睡是身体修复的黄金时间。睡前30分钟放下手机，打开Velmo的白噪音，调暗灯光，让大脑慢慢静下来。",
      ),
    ],
    [
      // The plan says when to go to bed, and who lies awake there goes early enough.
      (latencyMinutes ?? 0) > 20 && !isPlanned && !layAwake,
      advice(
        "今晚提早准备入睡",
        20,
        "入睡慢可能是因为大脑太兴奋。试试睡前听一节睡眠养生课，或者和Velmo聊聊天，放松一下心情。",
      ),
    ],
    [true, regular],
  );
}

/** For a phone that hardly moved, which was watching all the same. */
const adviseOnPlace = (session: SleepMonitorSession): Advice => ({
  title: "今晚给手机换个地方",
  text: "放到枕边的床垫上，屏幕朝下。你翻身时它也跟着动，才看得出你睡得怎样。",
  reward: minutesAsleep(session) < SHORT ? 25 : 20,
});

/** `isPlanned`: a sleep plan is running that forbids to speak of sleeping longer. */
export function describeInWords(
  session: SleepMonitorSession,
  isPlanned: boolean,
  { hasSignal = false, needsDoctor = false }: Partial<NightSigns> = {},
): NightWords {
  const asleep = minutesAsleep(session);
  const layAwake = wasAwake([{ asleep, inBed: session.durationMinutes }]);
  const sleeper = { asleep, isPlanned, layAwake, hasSignal, needsDoctor };
  const [greeting, verdict] = greetAndJudge(sleeper, session.score);
  return {
    greeting,
    verdict,
    story: hasSignal ? null : tellStory(session, asleep),
    insight: findInsight(session, sleeper),
    advice: advise(session, sleeper),
  };
}

/** Why a session is shown without a word on the night. */
const WHY_UNJUDGED: Readonly<Record<Exclude<SessionKind, "night">, string>> = {
  short: "这次记录不到 30 分钟，还说明不了睡眠，所以不评分，也不算作一晚。",
  unmoved: "手机几乎没有动过，可能没有放在枕边，所以不评分，也不算作一晚。",
  nap: "这次算小睡，不评分，也不算作一晚。",
  gaps: "中间有一段时间手机没有记录到，所以只显示测到的部分，不评分。",
};

export interface Unjudged {
  /** What stands first, where it isn't how long was recorded. */
  lead?: string;
  reason: string;
  advice?: Advice;
}

/** Why nothing is said of how somebody slept, and what may help; null for a night that can be judged. */
export function whyUnjudged(session: SleepMonitorSession): Unjudged | null {
  const { kind, isUnfinished, isStill, startTime, endTime = "" } = session;
  if (kind !== "night") return { reason: WHY_UNJUDGED[kind] };
  if (isUnfinished) {
    const [begun, end] = [startTime, endTime].map((time) => clockText(Date.parse(time)));
    const reason = isBegunLate(Date.parse(startTime))
      ? `只记录了 ${begun} 到 ${end}，其余时间睡得怎样没有测到，所以不评分。`
      : `记录到 ${end} 为止，后来睡得怎样没有测到，所以不评分。`;
    return { reason };
  }
  if (!isStill) return null;
  const times = timesAwake(session);
  const awake = times ? `夜里至少醒过 ${times} 次。` : "";
  const reason = `${awake}手机几乎没动过，只知道它躺了多久，不知道你睡得怎样，所以不评分。`;
  // Home and the report tell this length of the night, too.
  const lead = `手机躺了 ${formatMeasuredMinutes(minutesAsleep(session))}`;
  return { lead, reason, advice: adviseOnPlace(session) };
}

/** A bed or a ring may have measured the same night, and every other page shows its figures. */
export function tellOtherSource(night: SleepNight | null): string | null {
  if (!night || !isObjectiveNight(night) || night.primarySource === "phone_motion") return null;
  return `这里是手机按动作的估计。${tellHomeNight(night)}`;
}

/** Who is up in the middle of the night may go back to bed. */
export function isNightStillOn({ kind, startTime }: SleepMonitorSession, now: number): boolean {
  if (kind === "short" || kind === "unmoved") return false;
  const { hour } = localClock(now);
  return hour < DAWN || (hour >= EVENING && localClock(Date.parse(startTime)).hour >= EVENING);
}
