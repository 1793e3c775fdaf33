import type { MeasureMetric } from "../agentTypes";

const MOST_NIGHTS = 30;
const NUMERALS = "〇一二三四五六七八九";
const NIGHTS = /(\d+|[一二两三四五六七八九十]+)\s*(天|晚|周|个月)/;
const NIGHTS_OF = { 天: 1, 晚: 1, 周: 7, 个月: 30 };

/** Chinese numerals up to 99; anything else counts as -1 or less. */
export function readNumerals(numerals: string): number {
  const [tens = "", ones = ""] = numerals.split("十");
  if (!numerals.includes("十")) return NUMERALS.indexOf(tens);
  return (tens ? NUMERALS.indexOf(tens) : 1) * 10 + (ones ? NUMERALS.indexOf(ones) : 0);
}

/** "The last two weeks": how many nights a request speaks of. */
export function parseSleepDays(text: string, fallback = 7): number {
  const [, amount = "", unit] = NIGHTS.exec(text) ?? [];
  const count = /\d/.test(amount) ? Number(amount) : readNumerals(amount.replaceAll("两", "二"));
  const nights = count * NIGHTS_OF[(unit as keyof typeof NIGHTS_OF) ?? "天"];
  return amount && nights > 0 ? Math.min(MOST_NIGHTS, nights) : fallback;
}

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
