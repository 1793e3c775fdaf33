import type { MeasureMetric } from "../agentTypes";

const MOST_NIGHTS = 30;
const NUMERALS = "〇一二三四五六七八九";
/** A number as people say or type it: "12", "十二", "俩". */
export const NUMBER = "(?:\\d+|[零〇一二两俩三仨四五六七八九十]+)";
const SPAN = new RegExp(
  `(${NUMBER}|半)[来多几拉]?\\s*(?:(?<day>个?大?[天晚夜宿日])|(?<week>个?(?:周|星期|礼拜))|(?<month>个[多来半]?月|(?<=[半两俩仨]拉?)月)|年)(?![以之]?[前后])`,
  "g",
);

/** Chinese numerals up to 99; anything else counts as -1 or less. */
export function readNumerals(numerals: string): number {
  const [tens = "", ones = ""] = numerals.split("十");
  if (!numerals.includes("十")) return NUMERALS.indexOf(tens);
  return (tens ? NUMERALS.indexOf(tens) : 1) * 10 + (ones ? NUMERALS.indexOf(ones) : 0);
}

/** What a `NUMBER` says. */
export const readNumber = (text: string): number =>
  /^\d+$/.test(text)
    ? Number(text)
    : readNumerals(
        text
          .replace(/[两俩]/g, "二")
          .replaceAll("仨", "三")
          .replaceAll("零", "〇"),
      );

/** How many nights a text speaks of: "两周", "半个月". "A day" is none: it asks for the mean. */
export function countNights(text: string): number | undefined {
  for (const { 1: amount = "", groups: { day, week, month } = {} } of text.matchAll(SPAN)) {
    const unit = day ? 1 : week ? 7 : month ? 30 : 365;
    const nights = Math.floor((amount === "半" ? 0.5 : readNumber(amount)) * unit);
    if (nights > 1) return nights;
  }
  return undefined;
}

/** "The last two weeks": how many nights a request speaks of. */
export const parseSleepDays = (text: string, fallback = 7, most = MOST_NIGHTS): number =>
  Math.min(most, countNights(text) ?? fallback);

export function parseReportDays(text: string): number {
  const days = /(\d+)\s*天/.exec(text)?.[1];
  if (days) return Math.min(MOST_NIGHTS, Math.max(3, Number(days)));
  if (text.includes("月")) return MOST_NIGHTS;
  return text.includes("两周") ? 14 : 7;
}

export function measureTypeForMetric(metric: MeasureMetric | "heart_rate" | "single" | undefined) {
  if (metric === "spo2") return "spo2";
  return metric === undefined || metric === "health" ? "health" : "heart_rate";
}
