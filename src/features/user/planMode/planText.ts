/*
 * Keeps AI texts in line with the sleep plan, both before and after the model writes.
 * withPlanSystemPrompt puts the facts of the plan and its rules in front of a prompt, and
 * enforcePlanText swaps a finished text for a fallback when violatesPlanRules finds advice against
 * the plan. A separate pair, isEarlyBedRequest and planEarlyBedReply, recognises a user's wish for
 * more time in bed and holds a ready answer to it. The mode is read afresh at each call unless it
 * is passed in, and level "off" leaves prompts and texts as they are.
 */
import { plainWords } from "@/core/simplified";
import { type BedTime, readBedTimes } from "./bedTimes";
import { bedClockToEvening, parseHm } from "./planClock";
import { currentPlanAiFacts, currentPlanMode, type PlanAiFacts } from "./planMode";
import { isInNightWindow, type PlanMode } from "./planPolicy";

/** What AI texts may say while somebody follows the six-week plan. */
export const PLAN_PROMPT_MARKER = "6 周睡眠节律计划";
export const NIGHT_CHAT_PROMPT_MARKER = "【Velmo夜间对话】";
export const PLAN_NAP_TITLE = "今天尽量不补觉";
export const PLAN_NAP_REASON = "计划期间白天尽量不补。实在撑不住，15 点前、20 分钟内。";
export const PLAN_AI_FALLBACK =
  "计划期间先守住起床时间，上床按计划卡上的安排来，有困意再上床。想调整可以白天去计划管理看看。";

/**
 * A status without an entry here is put into the prompt as it stands.
 */
const STATUS_LABELS: Record<string, string> = {
  baseline: "基线周（照常睡，只记日记）",
  active: "执行中",
  paused: "暂停中",
  safety_paused: "安全暂停（窗口冻结，睡前限制和离床提示停止）",
  maintenance: "维持期",
  completed: "已完成",
};

/**
 * The order matters: "partial" outranks status and track, and the baseline week outranks the
 * track.
 */
function trackPhrase({ level, status, track }: PlanMode): string {
  if (level === "partial") return "睡前不再限制";
  if (status === "baseline") return "基线周";
  if (track === "full") return "完整轨（按窗口上床）";
  return track === "gentle" ? "温和轨（守起床时间，有困意再上床）" : "未分轨";
}

/**
 * The averages are printed as they come, so the caller leaves this line out when no night is
 * valid. A missing latency is said in words, or the model would read "null".
 */
function recentLine(recent: NonNullable<PlanAiFacts["recent"]>): string {
  const { validNights, avgTibMin, avgTstMin, avgSolMin } = recent;
  const latency = avgSolMin === null ? "；入睡用时暂无有效数据" : `，入睡用时 ${avgSolMin} 分钟`;
  return `- 近 7 晚记录（${validNights} 晚有效）：平均在床 ${avgTibMin} 分钟，睡着 ${avgTstMin} 分钟${latency}`;
}

/**
 * Parts that do not apply turn out falsy and are filtered away before joining. The day is counted
 * within its week: planDay 10 becomes day 3, and planDay 7 stays 7.
 */
export function buildPlanContextBlock(
  mode = currentPlanMode(),
  facts = currentPlanAiFacts(),
  now = Date.now(),
): string | null {
  if (mode.level === "off") return null;
  const { level, status, track, planWeek, planDay, wakeAnchor, earliestBedTime } = mode;
  // The bedtime is told only on the full track while the plan is active. The rules forbid the
  // model any time that is not in this block, so elsewhere it has no bedtime to quote.
  const hasWindow = track === "full" && status === "active" && earliestBedTime;
  return [
    `【${PLAN_PROMPT_MARKER}】用户正在参加计划。`,
    `- 计划状态：${STATUS_LABELS[status ?? ""] ?? status}；${trackPhrase(mode)}`,
    level === "on" && planWeek && planDay && `- 第 ${planWeek} 周第 ${((planDay - 1) % 7) + 1} 天`,
    wakeAnchor && `- 固定起床时间：${wakeAnchor}`,
    hasWindow && `- 今晚最早上床：${earliestBedTime}`,
    facts?.lastSettlementReason && `- 最近一次结算原因编码：${facts.lastSettlementReason}`,
    facts?.recent && facts.recent.validNights > 0 && recentLine(facts.recent),
    `- 现在${isInNightWindow(mode, now) ? "是" : "不是"}夜间模式时段`,
  ]
    .filter(Boolean)
    .join("\n");
}

/**
 * Level "partial" softens two of the rules, the one on advice and the one on wishes for an earlier
 * night; the others stay the same.
 */
export function buildPlanRulesBlock({ level } = currentPlanMode()): string | null {
  if (level === "off") return null;
  return [
    "【计划期间硬规则】以下规则优先于人设、语气和其他说明：",
    level === "partial"
      ? "- 用户在维持期：不建议提前上床、周末晚起；继续鼓励守住起床时间。"
      : "- 不建议提前上床、早点睡、补觉、延长睡眠时间、周末晚起；不说「7 小时」之类的时长建议；不表扬睡眠时长。",
    "- 可以肯定：守住起床时间、按计划执行、入睡变快。",
    level === "partial"
      ? "- 用户想早点睡：说明六周走完后几点上床不再限制，有困意再上床，起床时间照旧。"
      : "- 用户想早点睡或改上床时间：说明窗口每满 7 天按有效睡眠记录调整一次，今晚先照现在的来，想调整去计划管理看看；不答应，可以建议先做一段放松练习。",
    "- 回复里出现的时间和数字只能来自上面的计划上下文。",
    "- 不说「治疗」「诊断」，不推荐药物、剂量、保健品。",
    "- 出现伤害自己的想法时，立即给出求助方式，优先于一切计划内容。",
  ].join("\n");
}

/**
 * Can be applied twice without harm: the context block carries the marker, so a prompt that
 * already has it comes back unchanged. An empty or undefined prompt stays as it is too.
 */
export function withPlanSystemPrompt<T extends string | undefined>(prompt: T, mode = currentPlanMode()): T | string {
  if (mode.level === "off" || !prompt || prompt.includes(PLAN_PROMPT_MARKER)) return prompt;
  return `${buildPlanContextBlock(mode)}\n${buildPlanRulesBlock(mode)}\n\n${prompt}`;
}

/**
 * A number with its unit, such as 30分钟, 两个小时 or 一个半小时. It is kept as a string because two patterns
 * below are built with it.
 */
const LENGTH = "(?:[\\d半一二两三四五六十]+个?(?:半?小时|钟头|分钟|刻钟))";
/**
 * 睡 does not count in 睡衣 or 睡前, which are about nightclothes and the time before sleep, not about
 * going to bed.
 */
const TO_BED = "(?:上床|睡(?!衣|前)|躺|入睡|就寝)";
/**
 * The g flag is required, since matchAll throws without it. Every match is looked at, so a negated
 * phrase early in a text does not hide a plain one later.
 */
const FORBIDDEN = [
  /早睡|早(?:一?点儿?|一?些)(?:睡|上床|躺|休息)/g,
  new RegExp(`提[前早]${LENGTH}?${TO_BED}|早${LENGTH}${TO_BED}`, "g"),
  /补[个一]?觉|睡(?:个|一?会儿?)(?:懒|午|回笼)觉|睡到自然醒|多睡(?:一会|会儿|点)/g,
  /周末.{0,6}(?:晚起|多睡|补觉|睡懒觉)/g,
  /(?:睡够|睡满|至少睡|保证).{0,4}[7七8八]个?小时/g,
  /[7七]个?小时.{0,4}(?:建议|推荐|标准)/g,
  /延长(?:睡眠|卧床|在床)/g,
];
/**
 * Tested on the five characters before a match. Most forms must stand directly before it, with one
 * character allowed after 不 or 别, as in 不用; 别为 may stand anywhere among the five. In 别为了多睡提前躺下 the
 * match is 提前躺 and the five before it are 别为了多睡, so it passes.
 */
const NEGATED = /(?:不|别|勿|没必要|无需|不建议|避免|[不别].)(?:在|特意)?$|别为/s;
/** Whoever should be in bed before this goes there too early for any plan. */
const EARLY_LIMIT = bedClockToEvening(parseHm("23:00"));

/**
 * NaN makes every comparison false, so on the gentle track or at level "partial" just the limits
 * up to 23:00 are refused. On the full track with a window from 00:30, a bedtime of 23:30 is
 * refused, and so is 00:30 itself when it is given as a limit.
 */
function tooEarly({ level, track, earliestBedTime }: PlanMode): (time: BedTime) => boolean {
  const earliest = track === "gentle" || level === "partial" ? Number.NaN : bedClockToEvening(parseHm(earliestBedTime));
  return ({ minute, isLimit }) => minute < earliest || (isLimit && (minute <= EARLY_LIMIT || minute === earliest));
}

/** True for advice against the plan; the same words right after a "don't" are fine. */
export function violatesPlanRules(text: string, mode = currentPlanMode()): boolean {
  if (mode.level === "off" || !text) return false;
  // Matches and bed times carry positions in these converted words, so the look back must cut from
  // them and not from the original text.
  const words = plainWords(text);
  const isMeant = ({ index }: { index: number }) => !NEGATED.test(words.slice(Math.max(0, index - 5), index));
  return (
    FORBIDDEN.some((advice) => [...words.matchAll(advice)].some(isMeant)) ||
    readBedTimes(words).filter(isMeant).some(tooEarly(mode))
  );
}

/**
 * One forbidden phrase replaces the whole text. The fallback is handed out unchecked, so a
 * caller's own fallback must itself keep to the plan.
 */
export function enforcePlanText(
  text: string,
  fallback: string = PLAN_AI_FALLBACK,
  mode = currentPlanMode(),
): { text: string; replaced: boolean } {
  const replaced = violatesPlanRules(text, mode);
  return { text: replaced ? fallback : text, replaced };
}

const EARLY_BED_REQUEST =
  /早[点些]睡|早睡|提[前早](?:[睡躺]|上床)|早点(?:上床|躺)|多睡(?:会|一会|点)|补个?觉|睡个懒觉|晚点起|(?:[改调]|放宽|延长).{0,4}(?:上床|窗口|时间)/;

/**
 * Line breaks go first, so a phrase split over two lines is still found. Anything longer than 80
 * characters after that is not treated as a request, even if it holds one.
 */
export function isEarlyBedRequest(message: string): boolean {
  const words = plainWords(message).replaceAll("\n", "");
  return words.length <= 80 && EARLY_BED_REQUEST.test(words);
}

/**
 * Status is asked before level and track, so a paused plan does not answer with its window. The
 * last reply takes whatever is left, such as the gentle track.
 */
export function planEarlyBedReply({ level, status, track, earliestBedTime } = currentPlanMode()): string {
  if (status === "baseline") {
    return "这周是基线周，照常睡就好，不用特意提前上床。把每天早上的日记记下来，第 8 天Velmo会按你的记录给出第一版安排。";
  }
  if (status === "paused" || status === "safety_paused") {
    return "计划现在暂停着，先不用按窗口来。不过也别为了多睡提前躺下，有困意再上床，起床时间尽量照旧。";
  }
  if (level === "partial") {
    return "六周走完了，几点上床不再限制。不过别为了多睡提前躺下：有困意再上床，起床时间照旧。现在要不要先做一段放松练习？";
  }
  if (track === "full") {
    const when = earliestBedTime ? `${earliestBedTime}前` : "最早上床时间前";
    return `还没到窗口，${when}先别上床。窗口每满 7 天按你的日记调整一次，今晚先照现在的来，想调整可以去计划管理看看。现在要不要先做一段放松练习？`;
  }
  return "温和轨不限制几点上床，但别为了多睡提前躺下：有困意再上床，起床时间照旧。现在要不要先做一段放松练习？";
}
