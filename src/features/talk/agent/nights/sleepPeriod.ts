import { plainText } from "@/core/plainText";
import { civilDaysBetween, rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { NightDate } from "@/features/nights/sleep/types";
import type { AgentToolArgs, NightPeriod } from "../agentTypes";
import { countNights, NUMBER, parseSleepDays } from "../requests/numbers";
import type { QuestionKind } from "./learnt/labels";
import { findNamedNights, monthOf, type NamedNights, weekOf } from "./namedNights";
import { readNightQuestion } from "./nightQuestion";
import { readOwnTime } from "./ownTimes";

type AskedNights = Pick<AgentToolArgs, "days" | "endDate" | "periodName" | "against" | "unclear">;

const WEEK = 7;
/** How many nights are kept at most. */
export const MOST_NIGHTS = 120;
const MOST_COMPARED = MOST_NIGHTS / 2;

/** Kinds of days: who names two of them asks which are better. "While I was away" is one time, and can be dated. */
const KINDS =
  /(?:(?<![上这本]一?个?)周末|工作日|平[时日]|平常|上[班课学]|返工|休息|双休|休假|放假|出差|在[家校]|[夜白晚早中]班|值班|[前后]两周|[上下]半个?月)(?!那)/g;
/** "With wine and without", but not "I slept as if I hadn't slept". */
const WITH_AND_WITHOUT = /((?!睡)[^\s，,。]{1,3})[^，,。]{0,5}[跟和与同比][^，,。]{0,3}[不没]\1/;
const LATELY = /最近|近[来期排段几日些]|这(?:几|些|半|一?[阵向排段程])|呢排|(?<!的)[前头]几[天晚日]|眼下|目前/;
/** "That time at four", "while I was dreaming" lies within a night, and names none. */
const IN_NIGHT = /(?<=(?:半夜|夜里|凌晨|点|醒|梦)[^，,。]{0,5})(?:那(?:一?[次回趟]|阵|段|会儿?)|的时候)/g;
const HIS_OWN_DAYS = /那(?:几[天晚夜]|些|段|阵)/g;
/** "The days before National Day", "those days around Christmas". */
const IS_HIS_OWN = /^节?前|^[^，,。]{0,2}那(?:[几些][天晚夜日宿个]|段|阵)/;
/** "The first night there", said of a time that only he knows. */
const NTH_NIGHT = /(?:头一?|第[一二三四五六七八九十\d]+)个?(?=[晚夜宿])|嗰/g;
/** "The two nights in New York" are none of the last two. */
const HIS_COUNT =
  /(?<=\p{Script=Han}{2})(?<!最近|上面|前面|刚才|[和跟比])那(?:[两俩三四五六七八九十]|\d+)个?(?=[天晚夜宿])/gu;
/** "12月3号到5号": both lie in December. */
const SAME_MONTH = new RegExp(`((?:${NUMBER}|上个?)月份?)(${NUMBER})[号日]?([到至~—-])(${NUMBER})(?=[号日])`);
const SINCE = /^[^，,。醒]{0,2}(?:到(?:现在|今)|至今|[以之][来后]|后(?![半来天面])|开始|起(?![来床身夜]))/;
/** "周一到周五", "周六和周日". */
const UNTIL = /^\s*[到至~—、和跟-]?\s*$/;
const ORDERED = /^\s*[到至~—-]\s*$/;

/** All other questions are about several nights, named or not. */
const ONE_NIGHT: readonly QuestionKind[] = ["plain", "two", "norm", "why", "means", "trust"];
/** These look for a night among several, whichever one is named besides. */
const LOOKS_FOR: readonly QuestionKind[] = ["most", "least"];
const OF_NIGHT = /那一?[晚夜宿]|晚上|夜里|半夜|第二天|[点半\d]睡.*[点半\d][起醒]/;
/** "How long did I sleep altogether?" is asked of last night, too. */
const SUMS_UP_NIGHTS = /周|星期|礼拜|[每些]天|加|合计|累计/;
const LEAST_NIGHTS = 3;
const isOneNight = ({ days, periodName }: NightPeriod) => days === 1 && !periodName;

const lastNights = (days: number, endDate: NightDate): NightPeriod => ({
  days,
  endDate,
  periodName: `过去 ${days} 天`,
});

const between = (start: NightDate, endDate: NightDate): NightPeriod => ({
  days: civilDaysBetween(start, endDate) + 1,
  endDate,
  periodName: [start, endDate].map((night) => formatNightDateLabel(rollCivilDays(night, -1))).join("到"),
});

/** "From Monday to Wednesday", "from the tenth on". */
function readSpan(text: string, [first, second]: NamedNights[], last: NightDate): NightPeriod | null {
  if (!first) return null;
  const start = rollCivilDays(first.endDate, 1 - first.days);
  if (SINCE.test(text.slice(first.to)))
    return first.endDate === last ? first : lastNights(civilDaysBetween(start, last) + 1, last);
  if (!second || second.endDate === first.endDate || !UNTIL.test(text.slice(first.to, second.from))) return null;
  const { endDate } = second;
  if (start <= endDate) return between(start, endDate);
  // On a Wednesday the latest Friday lies before the latest Monday.
  return ORDERED.test(text.slice(first.to, second.from))
    ? between(rollCivilDays(start, -7), endDate)
    : between(endDate, first.endDate);
}

/** As many nights as these, and a week at least: "has it been better since Monday?" */
function before({ days, endDate }: NightPeriod): NightPeriod {
  const nights = Math.max(days, WEEK);
  return { days: nights, endDate: rollCivilDays(endDate, -days), periodName: `之前 ${nights} 天` };
}

/** What a named time is compared with when the other one isn't named: "better than last month?" */
function otherSide(text: string, named: NightPeriod, last: NightDate): NightPeriod {
  const nights = countNights(text);
  if (nights || LATELY.test(text)) return lastNights(nights ?? WEEK, last);
  const { days, endDate, periodName } = named;
  // A night isn't compared with itself.
  if (isOneNight(named) && /平[时日常]|往常|以前|一般/.test(text)) return before(named);
  if (days === 1 && endDate === last) return { days, endDate: rollCivilDays(last, -1) };
  if (!periodName) return { days, endDate: /前一[天晚日]/.test(text) ? rollCivilDays(endDate, -1) : last };
  const back = endDate === last ? 1 : 0;
  return periodName.includes("月") ? monthOf(last, back) : weekOf(last, back);
}

/** The two that are compared; of a Saturday and its weekend, the nights. */
function readPair(found: readonly NamedNights[]): readonly NamedNights[] {
  const single = found.filter(isOneNight);
  const named = single.length > 1 ? single : found;
  return named.filter(({ endDate }, index) => named.findIndex((night) => night.endDate === endDate) === index);
}

/** Which of the named nights is meant. "I worked late on Wednesday, how did I sleep last night?" names its night as one. */
function pickNights(text: string, found: readonly NamedNights[], last: NightDate): NamedNights | undefined {
  const nightly = found.filter((night) => isOneNight(night) && /[晚夜宿]/.test(text.slice(night.from, night.to + 2)));
  const named = nightly.length ? nightly : found;
  return named.find(({ endDate, days }) => endDate !== last || days > 1) ?? named[0];
}

/**
 * Which nights a request speaks of. "上周" is the week before this one, not the last seven days; a single night has no
 * `periodName`, and nothing is answered where no time is named. `unclear` are times that only he knows, and comparisons that no
 * table makes.
 */
export function readSleepPeriod(message: string, last = getLastNightDate()): AskedNights {
  const text = plainText(message)
    .replace(/[这近]?个把/, "近一个")
    .replace(SAME_MONTH, "$1$2号$3$1$4")
    .replace(NTH_NIGHT, "那")
    .replace(HIS_COUNT, "那几")
    .replace(IN_NIGHT, "");
  const found = findNamedNights(text, last);
  const rest = found.reduce((left, { from, to }) => left.slice(0, from) + " ".repeat(to - from) + left.slice(to), text);
  const { kind, figures } = readNightQuestion(message);
  const [one, other] = kind === "two" ? readPair(found) : [];
  if (one && other && !ORDERED.test(text.slice(one.to, other.from))) return asked(one, other);
  if ((text.match(KINDS)?.length ?? 0) > 1 || WITH_AND_WITHOUT.test(text)) return { unclear: "comparison" };
  const span = readSpan(text, found, last);
  if (span) return kind === "two" && span.days < MOST_COMPARED ? asked(span, before(span)) : asked(span);

  const nights = countNights(rest);
  const named = pickNights(text, found, last);
  if (named) {
    if (IS_HIS_OWN.test(text.slice(found[0]?.to))) return { unclear: "time" };
    // "Do I sleep longer at the weekend?" is asked of the working days.
    if (one?.periodName?.endsWith("周末")) return { unclear: "comparison" };
    if (one) {
      // "The night of the storm, compared with last night": when the storm was he says in front, once he was asked.
      if (readOwnTime(rest.slice(0, one.from), { kind: "plain", figures }) === "time") return { unclear: "time" };
      const against = otherSide(rest, one, last);
      // "Did I sleep less last night than usually?" begins with the night.
      return isOneNight(one) && (one.endDate === last || against.days > 1) ? asked(one, against) : asked(against, one);
    }
    // On Monday morning this week has but one night.
    if (!isOneNight(named))
      return asked(named.days < LEAST_NIGHTS && kind !== "plain" ? lastNights(WEEK, last) : named);
    // "The best one, so that I can do tonight as I did yesterday."
    if (LOOKS_FOR.includes(kind)) return { days: nights ?? WEEK };
    // Who asks when he woke on Sunday asks for the night before.
    const isMorning = figures.join() === "woke" && !named.isMorning && named.endDate !== last && !OF_NIGHT.test(text);
    return asked(isMorning ? { days: 1, endDate: rollCivilDays(named.endDate, -1) } : named);
  }
  if ((rest.match(HIS_OWN_DAYS)?.length ?? 0) > 1) return { unclear: "comparison" };
  if (kind === "two" && nights === 14) return asked(weekOf(last, 0), weekOf(last, 1));
  const isNamed = nights !== undefined || LATELY.test(rest);
  const unclear = isNamed ? undefined : readOwnTime(rest, { kind, figures });
  if (unclear) return { unclear };
  const isOfOne = ONE_NIGHT.includes(kind) || (kind === "sum" && !SUMS_UP_NIGHTS.test(rest));
  return isNamed || !isOfOne ? { days: parseSleepDays(rest, WEEK, MOST_NIGHTS) } : {};
}

const bare = ({ days, endDate, periodName }: NightPeriod): NightPeriod => ({ days, endDate, periodName });
const asked = (nights: NightPeriod, against?: NightPeriod): AskedNights => ({
  ...bare(nights),
  ...(against && { against: bare(against) }),
});
