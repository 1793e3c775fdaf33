import { rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatNightDateLabel, nightDateToLegacyDate } from "@/features/nights/sleep/nightDate";
import type { NightDate } from "@/features/nights/sleep/types";
import type { LastAnswer, NightPeriod } from "../agentTypes";
import { NUMBER, parseSleepDays } from "../requests/numbers";
import { findNamedNights } from "./namedNights";
import { readSleepPeriod } from "./sleepPeriod";

export const oneNight = (endDate: NightDate): NightPeriod => ({ days: 1, endDate });
export const isOneNight = ({ days, periodName }: NightPeriod): boolean => days === 1 && !periodName;
export const lastNights = (days: number, endDate: NightDate): NightPeriod => ({
  days,
  endDate,
  periodName: `过去${days}天`,
});

/** What "last night" was when the answer was given, and is for whatever goes on from it. */
export const lastNightIn = ({ lastNight }: LastAnswer): NightDate => lastNight ?? getLastNightDate();

/** Words by which these nights are found again, on any evening. */
export const nameNights = ({ endDate, periodName }: NightPeriod): string =>
  periodName?.replaceAll(" ", "") ?? `${formatNightDateLabel(rollCivilDays(endDate, -1))}晚上`;

/** The nights that an answer was about. */
export function shownNights(last: LastAnswer): NightPeriod & { against?: NightPeriod } {
  const { asked, payload } = last;
  const { days = 7, endDate, periodName, against } = readSleepPeriod(asked, lastNightIn(last));
  if (endDate) return { days, endDate, periodName, against };
  const told = payload?.kind === "table" ? payload.title : payload?.kind === "error" ? payload.message : "";
  return told.includes("昨夜") ? oneNight(lastNightIn(last)) : lastNights(days, lastNightIn(last));
}

/** What was shown of late, the newest first. */
function shownLately(last: LastAnswer): LastAnswer[] {
  const answers = [last];
  for (let answer = last.before; answer; answer = answer.before) answers.push(answer);
  return answers;
}

/** Several nights that were shown of late, or else the last seven. */
export const shownPeriod = (last: LastAnswer): NightPeriod =>
  shownLately(last)
    .filter(({ payload }) => payload?.kind !== "error")
    .map(shownNights)
    .find((nights) => nights.periodName) ?? lastNights(7, lastNightIn(last));

/** The two nights that were shown one after the other, or beside each other. */
export function shownPair(last: LastAnswer): NightPeriod[] {
  const { against, ...shown } = shownNights(last);
  const other = against ?? (last.before && shownNights(last.before));
  return other && isOneNight(shown) && isOneNight(other) && other.endDate !== shown.endDate ? [shown, other] : [];
}

const rowsOf = ({ payload }: LastAnswer): readonly string[][] =>
  payload?.kind === "table" && payload.columns[0] === "日期" ? payload.rows : [];

/** The night of a row in the table that the user sees. */
function nightOfRow(last: LastAnswer, isMeant: (row: readonly string[]) => boolean): NightDate | undefined {
  const rows = shownLately(last)
    .map(rowsOf)
    .find(({ length }) => length > 1);
  const [date] = rows?.find(isMeant) ?? [];
  const today = lastNightIn(last);
  const years = [0, 1].map((back) => `${Number(today.slice(0, 4)) - back}-${date}`);
  return date && years.find((nightDate) => nightDate <= today);
}

const SCORED = /(?:评分)?(\d{2,3})分?的?那一?[天晚夜]/;
/** Such a date is the label of a row; with its evening it says itself which night it is. */
const DATE = /^[\d一二三四五六七八九十].*[月号日/][^晚夜]*$/;
/** "That night", but not "that on which I slept least". */
const SAME = /(?<!最\S{1,4}的?)那一?[天晚夜宿]/;
const LATELY = new RegExp(
  `(?:最近|过去|这|近|前)的?(?:几|${NUMBER})个?(?:[天晚日]|周|星期|礼拜|月)|最近|[每这][天晚]|这几[天晚]`,
);
const NEAR: readonly [RegExp, days: number][] = [
  [/往?前面?的?那?一[天晚夜宿日]|再往前(?=呢|$)|[上头]一[晚夜宿]/, -1],
  [/(?:第二|后面?一|下一)[天晚夜]/, 1],
];
/** "评分最低的是12月3日晚到4日早": the night that an answer has found. */
const FOUND = /^[^。]*?的是([^，。]+)/;

export interface MeantNights {
  nights: NightPeriod[];
  /** What the message says besides. */
  rest: string;
}

/** The nights that a message speaks of: by their names, by what stands in the table, or as seen from the last one shown. */
export function readMeantNights(text: string, last: LastAnswer): MeantNights {
  const [whole = "", score] = SCORED.exec(text) ?? [];
  const scored = score && nightOfRow(last, (row) => row[1] === score);
  if (scored) return { nights: [oneNight(scored)], rest: text.replace(whole, "") };

  const found = findNamedNights(text, lastNightIn(last));
  if (found.length) {
    const nights = found.map(({ from, to, days, endDate, periodName }) => {
      const evening = nightDateToLegacyDate(rollCivilDays(endDate, -1));
      const isRow = !periodName && DATE.test(text.slice(from, to));
      const seen = isRow && nightOfRow(last, ([date]) => date === evening);
      return seen ? oneNight(seen) : { days, endDate, periodName };
    });
    const rest = found.reduceRight((left, { from, to }) => left.slice(0, from) + left.slice(to), text);
    return { nights, rest: rest.replace(SAME, "") };
  }

  const { against, ...shown } = shownNights(last);
  const { payload } = last;
  const told = payload?.kind === "table" && FOUND.exec(payload.summary ?? "")?.[1]?.replace(/到.*/, "");
  const [named] = told ? findNamedNights(told, lastNightIn(last)) : [];
  const seen = named ? oneNight(named.endDate) : shown;
  if (isOneNight(seen)) {
    const first = against && against.endDate < seen.endDate ? against : seen;
    for (const [pattern, days] of NEAR) {
      const near = oneNight(rollCivilDays((days < 0 ? first : seen).endDate, days));
      if (pattern.test(text)) return { nights: [near], rest: text.replace(pattern, "") };
    }
    if (SAME.test(text)) return { nights: [seen], rest: text.replace(SAME, "") };
  }
  const [lately] = LATELY.exec(text) ?? [];
  if (lately)
    return { nights: [lastNights(parseSleepDays(lately), lastNightIn(last))], rest: text.replace(lately, "") };
  return { nights: [], rest: text };
}
