import type { PlanMode } from "@/features/user/planMode/planPolicy";

/** Words of praise for sleep, and what is said of it when nothing should change. */
const PRAISE =
  /稳定良好|整体良好|继续保持|保持(?:现在|这个|这份|当前)|深睡充足|深睡(?:比例)?理想|REM睡眠比例理想|状态不错|节奏不错|表现不错|身体都准时完成了修复任务|最高级的精彩/i;
const ENOUGH = /(?<![不没未非][^,]{0,3})(?:刚刚好|刚好够|完全足?够|足够了|睡够了|绰绰有余)/g;
/** Words that are said of anything: of sleep only beside its length. "睡了五小时，足够了" has a breath between them. */
const VAGUE = /刚刚好|足够了/;
const VAGUE_OF_LENGTH = /(?:时长|小时|睡了)[^,]*,?[^,]{0,4}(?:刚刚好|足够了)|(?:刚刚好|足够了)[^,]*(?:时长|小时|睡了)/;
const SLEEP = /睡(?!前)|时长|小时/;
const HOURS = /(?<![前后\d.])(\d+(?:\.\d+)?|[一二两三四五六七八九十])个?半?多?(?:小时|钟头|h)/gi;
const ENOUGH_HOURS = /^(?:[7-9]|\d\d|[七八九十])/;

/** While the plan is on, these may be praised. */
const KEEPS_TO_PLAN = /(?:继续)?(?:保持|守住|坚持)住?(?:固定的?)?(?:起床时间|起床|窗口|计划|执行|记日记|日记)/g;
export const withoutPlanPraise = (words: string, { level }: PlanMode): string =>
  level === "on" ? words.replace(KEEPS_TO_PLAN, "") : words;

const sentencesOf = (words: string) => words.split(/[。!?;\n]/);

/** Calls a short sleep enough: the one that it names, or else the user's own. */
function callsEnough(sentence: string, isUserShort: boolean): boolean {
  const isMeant = ([word]: RegExpExecArray) => !VAGUE.test(word) || VAGUE_OF_LENGTH.test(sentence);
  const at = [...sentence.matchAll(ENOUGH)].find(isMeant)?.index;
  if (at === undefined || !SLEEP.test(sentence)) return false;
  const named = [...sentence.matchAll(HOURS)];
  const [, hours] = named.findLast(({ index }) => index < at) ?? named[0] ?? [];
  return hours ? !ENOUGH_HOURS.test(hours) : isUserShort;
}

/** Praise in a text that is about somebody's short nights. */
export const praisesShortNights = (words: string): boolean =>
  PRAISE.test(words) || sentencesOf(words).some((sentence) => callsEnough(sentence, true));

/** Praise of short sleep in a conversation, where most praise is meant for something else. */
export const praisesShortSleep = (words: string, isUserShort: boolean): boolean =>
  sentencesOf(words).some(
    (sentence) => (isUserShort && PRAISE.test(sentence) && SLEEP.test(sentence)) || callsEnough(sentence, isUserShort),
  );
