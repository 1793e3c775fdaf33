import { civilDaysBetween, isCivilDate, rollCivilDays, twoDigits } from "@/core/time";
import type { NightDate } from "@/features/nights/sleep/types";
import type { NightPeriod } from "../agentTypes";
import { NUMBER, readNumber } from "../requests/numbers";
import { FEASTS, findHoliday, findLunarDay, HOLIDAY, LUNAR_DAY } from "./feasts";

export interface NamedNights extends NightPeriod {
  /** Where in the text the nights stand. */
  from: number;
  to: number;
  /** It was named by the morning on which it ended. */
  isMorning: boolean;
}

type Reader = (last: NightDate, found: readonly [string, ...(string | undefined)[]]) => NightPeriod | null;

const WEEKDAYS = "一二三四五六日";
const WEEK = "(?:周|星期|礼拜)";
const EVENING = "(?:(?:那[天日]|当[天日])?的?(?:晚上?|夜里?))?";
const THIS = "[这本今呢介搿]";
/** "这周一共" is no Monday, and "上周日均" no Sunday. */
const NO_WEEKDAY = "[天个次均共般样觉会]|直(?!接)|起(?=[算加看])|点[也都儿]|[晚夜]比一";
/** How far Monday lies back. */
const daysSinceMonday = (date: string): number => (new Date(`${date}T00:00:00Z`).getUTCDay() + 6) % 7;

/** One night, named after its evening. */
const evening = (date: string): NightPeriod => ({ days: 1, endDate: rollCivilDays(date, 1) });

/** Whole weeks and months end with their last morning; the present ones with last night. */
function until(last: NightDate, start: string, next: string, periodName: string): NightPeriod {
  const endDate = next > last ? last : rollCivilDays(next, -1);
  return { days: civilDaysBetween(start, endDate) + 1, endDate, periodName };
}

export function weekOf(last: NightDate, back: number): NightPeriod {
  const monday = rollCivilDays(last, -daysSinceMonday(last) - 7 * back);
  return until(last, monday, rollCivilDays(monday, 7), `${["这", "上", "上上"][back]}周`);
}

/** Months since the year 0. */
const monthCount = (date: string): number => Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7)) - 1;
const firstOf = (count: number): string => `${Math.floor(count / 12)}-${twoDigits((count % 12) + 1)}-01`;

export function monthOf(last: NightDate, back: number): NightPeriod {
  const count = monthCount(last) - back;
  return until(last, firstOf(count), firstOf(count + 1), `${["这", "上", "上上"][back]}个月`);
}

/** A month of a named year, or of long ago, called by its name: "2025年12月". */
function monthsFrom(last: NightDate, count: number, months = 1, name?: string): NightPeriod {
  const year = Math.floor(count / 12);
  const isThisYear = year === Number(last.slice(0, 4));
  return until(
    last,
    firstOf(count),
    firstOf(count + months),
    name ?? `${isThisYear ? "" : `${year}年`}${(count % 12) + 1}月`,
  );
}

const YEAR = "去年|前年|今年|(?:20)?\\d\\d年";
function readYear(last: NightDate, text: string): number {
  const year = Number(last.slice(0, 4));
  const named = Number(text.replace("年", ""));
  if (Number.isFinite(named)) return named < 100 ? 2000 + named : named;
  return year - ["今年", "去年", "前年"].indexOf(text);
}

/** Winter is called by the year in which it begins. */
const SEASONS = { 春: 3, 夏: 6, 秋: 9, 冬: 12 } as const;
const ofSeason: Reader = (last, [whole, year = "今年", season = "冬"]) =>
  monthsFrom(last, readYear(last, year) * 12 + SEASONS[season as keyof typeof SEASONS] - 1, 3, whole);

/** The weekday of the week that is named, or the latest one whose night is over. */
function weekday(last: NightDate, which: string, day: string): NightPeriod {
  const ofThisWeek = rollCivilDays(last, WEEKDAYS.indexOf(day.replace("天", "日")) - daysSinceMonday(last));
  const isNamed = new RegExp(`^(?:上|${THIS})`).test(which);
  // Nobody asks how he slept next Sunday: "this Sunday" is then the last one.
  const isAhead = isNamed ? !which.startsWith("上") && ofThisWeek > last : ofThisWeek >= last;
  const back = which.split("上").length - 1 + Number(isAhead);
  return evening(rollCivilDays(ofThisWeek, -7 * back));
}

/** The mornings of Saturday and Sunday. */
function weekend(last: NightDate, which: string): NightPeriod {
  const sunday = rollCivilDays(last, 6 - daysSinceMonday(last));
  const back = which === "上" || (!which && sunday > last) ? 7 : 0;
  return { days: 2, endDate: rollCivilDays(sunday, -back), periodName: `${which === "上" ? "上" : ""}周末` };
}

const SOON = 60;

/** A date without its year is the latest one, unless it lies only just ahead; one without its month is never ahead. */
function findDate(last: NightDate, monthText: string | undefined, dayText: string): string | undefined {
  const day = twoDigits(readNumber(dayText));
  if (!monthText) {
    const dates = [last, monthOf(last, 1).endDate].map((month) => month.slice(0, 8) + day);
    return dates.find((date) => isCivilDate(date) && date <= last);
  }
  const [year, month] = [Number(last.slice(0, 4)), twoDigits(readNumber(monthText))];
  const dates = [year, year - 1].map((years) => `${years}-${month}-${day}`);
  return dates.find((date) => isCivilDate(date) && civilDaysBetween(last, date) <= SOON);
}

/** "How did I sleep on the ninth", asked on the ninth, means the night before, and "on the evening of the ninth" the coming one. */
const nightOn = (last: NightDate, date: string | undefined, name: string): NightPeriod | null =>
  date ? evening(date === last && !/[晚夜]/.test(name) ? rollCivilDays(last, -1) : date) : null;

const dated: Reader = (last, [whole, month, day = ""]) =>
  nightOn(last, findDate(last, /^上/.test(month ?? "") ? monthOf(last, 1).endDate.slice(5, 7) : month, day), whole);

const daysBack =
  (days: number): Reader =>
  (last) =>
    evening(rollCivilDays(last, -days));
const named = (pattern: string) => new RegExp(pattern, "gu");

/** What is found first isn't found again as a part of something else. */
const NAMES: readonly [RegExp, Reader][] = [
  [
    named(`(${YEAR})的?(${NUMBER})月(${NUMBER})[号日]${EVENING}`),
    (last, [, year = "", month = "", day = ""]) => {
      const date = [readYear(last, year), ...[month, day].map((text) => twoDigits(readNumber(text)))].join("-");
      return isCivilDate(date) ? evening(date) : null;
    },
  ],
  [
    named(
      `(?<!(?<![看查问算])下个?)((?:上+|${THIS})?一?个?(?:${WEEK}的)?)${WEEK}([一二三四五六日天])(?!${NO_WEEKDAY})${EVENING}`,
    ),
    (last, [, which = "", day = ""]) => weekday(last, which, day),
  ],
  [named(`(?:(${NUMBER}(?=月)|上个?(?=月))月份?)?(?<!${NUMBER})(${NUMBER})号${EVENING}`), dated],
  [named(`(${NUMBER})[月/](${NUMBER})日?(?!点|${NUMBER})${EVENING}`), dated],
  [
    named(HOLIDAY),
    (last, [whole, name = ""]) => {
      const { start, days } = findHoliday(name, last) ?? {};
      return start && days ? until(last, rollCivilDays(start, 1), rollCivilDays(start, days + 1), whole) : null;
    },
  ],
  [
    named(`(?:(${YEAR})的?)?(${LUNAR_DAY})节?${EVENING}`),
    (last, [whole, year, name = ""]) =>
      nightOn(last, findLunarDay(name, last, year ? readYear(last, year) : undefined), whole),
  ],
  [
    named(`(?:(${YEAR})的?)?(${Object.keys(FEASTS).join("|")})节?${EVENING}`),
    (last, [whole = "", year, feast = ""]) => {
      const day = FEASTS[feast] ?? "";
      return year ? evening(`${readYear(last, year)}-${day}`) : dated(last, [whole, ...day.split("-")]);
    },
  ],
  [
    named(`(${NUMBER})[天晚][以之]?前${EVENING}`),
    (last, [, days = ""]) => evening(rollCivilDays(last, -readNumber(days))),
  ],
  [
    named(`(${NUMBER})个?${WEEK}[以之]?前`),
    (last, [, weeks = ""]) => evening(rollCivilDays(last, -7 * readNumber(weeks))),
  ],
  [
    named(`(${YEAR})的?(${NUMBER})月份?`),
    (last, [, year = "", month = ""]) => monthsFrom(last, readYear(last, year) * 12 + readNumber(month) - 1),
  ],
  [named(`(${YEAR})的?([春夏秋冬])[天季]?`), ofSeason],
  [
    named(`(${NUMBER}|半)(个月|年)[以之]?前`),
    (last, [, amount = "", unit]) => {
      const years = amount === "半" ? 0.5 : readNumber(amount);
      return monthsFrom(last, monthCount(last) - (unit === "年" ? years * 12 : readNumber(amount)));
    },
  ],
  // "This day last year", and for "about this time" its month.
  [
    named("(去年|前年)的?(?:(今[天日])|这(?:个?月|时候?|会儿|阵子?))"),
    (last, [, year = "", today]) => {
      const month = readYear(last, year) * 12 + (monthCount(last) % 12);
      const endDate = rollCivilDays(firstOf(month), Number(last.slice(8)) - 1);
      return today ? { days: 1, endDate } : monthsFrom(last, month);
    },
  ],
  [
    named("(去年|前年)|年初|今年(?=[平一以到的我睡哪最])"),
    (last, [, year = "今年"]) => monthsFrom(last, readYear(last, year) * 12, 12, year),
  ],
  // The night that ended today; this evening's is still to come.
  [
    named("上[次回](?=我?[睡困])|今[早晨]|今[天日儿朝]?个?(?:早[上晨起浪间朝]?|凌晨)|今[天日](?!个?[晚夜])"),
    daysBack(1),
  ],
  [named("[大上]前[天晚夜日儿宿]个?(?:晚上?|夜里?)?"), daysBack(3)],
  [named("前[天晚夜日儿宿]个?(?:晚上?|夜里?)|(?<![睡以之目饭])前[天晚夜日儿宿]"), daysBack(2)],
  [
    named(
      "(?:昨(?:[天晚夜日儿宿黑个暝]|暗?晡日?)|[琴寻噚][晚日]|(?<![\\p{Script=Han}])夜(?:儿个?|来)(?=[黑晚后下睡我俺]))个?(?:晚上?|夜里?|黑[介夜]?)?",
    ),
    daysBack(1),
  ],
  [named(`((?:上|${THIS})?)一?个?周末`), (last, [, which = ""]) => weekend(last, which)],
  [named(`[上大]上个?${WEEK}`), (last) => weekOf(last, 2)],
  [named(`上一?个?${WEEK}`), (last) => weekOf(last, 1)],
  // "This one week" is the last seven days, and "this week" begins on Monday.
  [named(`${THIS}一个?${WEEK}`), (last) => ({ days: 7, endDate: last, periodName: "过去 7 天" })],
  [named(`${THIS}个?${WEEK}`), (last) => weekOf(last, 0)],
  [named("上上个?月"), (last) => monthOf(last, 2)],
  [named("上一?个?(?:月|号头)"), (last) => monthOf(last, 1)],
  [named(`${THIS}个?(?:月|号头)|月初`), (last) => monthOf(last, 0)],
  [
    named(`(?<!${NUMBER}|个)(?![两俩仨])(${NUMBER})月份?`),
    (last, [, months = ""]) => {
      const month = readNumber(months);
      const back = (Number(last.slice(5, 7)) - month + 12) % 12;
      return month > 0 && month <= 12 ? { ...monthOf(last, back), periodName: `${month}月` } : null;
    },
  ],
];

/** "Sunday morning", "yesterday at dawn": a morning belongs to the night before it. "Sunday early to bed" doesn't name one. */
const MORNING = /^的?(?:那天)?(?:早(?:[上晨起浪间朝]|(?=几点))|[清今]早|一?大?清早|一早|[凌清]晨|天[没刚快]亮)/;
/** "The night before Christmas", "the day before the exams". */
const EVE = /^节?的?[前头]头?(?:那|([一两二三1-3]))?[天晚夜]个?(?:晚上?|夜里?)?/;

const followed = (pattern: RegExp, text: string): readonly [string, ...(string | undefined)[]] =>
  (pattern.exec(text) as [string] | null) ?? [""];

/** All nights, weeks and months that a text names, as they stand in it; `last` is the date of last night. */
export function findNamedNights(text: string, last: NightDate): NamedNights[] {
  const found: NamedNights[] = [];
  for (const [pattern, read] of NAMES) {
    for (const match of text.matchAll(pattern)) {
      const [from, to] = [match.index, match.index + match[0].length];
      if (found.some((other) => from < other.to && other.from < to)) continue;
      const [before, days = "一"] = followed(EVE, text.slice(to));
      // The eve of Christmas is counted from the evening of Christmas, on Christmas itself, too.
      const name = before ? `${match[0]}晚` : match[0];
      const period = read(last, [name, ...match.slice(1)]);
      if (!period) continue;
      const isOneNight = !period.periodName;
      const eve = isOneNight ? before : "";
      const [morning] = isOneNight && !eve && !/今|[晚夜]/.test(match[0]) ? followed(MORNING, text.slice(to)) : [""];
      const back = eve ? readNumber(days) : Number(morning !== "");
      const endDate = rollCivilDays(period.endDate, -back);
      found.push({ ...period, endDate, from, to: to + eve.length + morning.length, isMorning: morning !== "" });
    }
  }
  return found.sort((one, other) => one.from - other.from);
}
