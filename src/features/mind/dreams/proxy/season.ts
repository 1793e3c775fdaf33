/*
 * Gives the dream letters their season: a label, keywords and hints chosen by the month of a date.
 * getSeasonalContext picks one of four fixed records, and getSeasonalPromptLine draws two of its
 * keywords and sets them into one Chinese sentence. A caller that hands the same record to each
 * function keeps words and label within one season.
 */
import { type Dice, drawBy } from "./dice";

export interface SeasonalContext {
  readonly season: "spring" | "summer" | "autumn" | "winter";
  readonly label: string;
  readonly keywords: readonly string[];
  readonly visualHint: string;
  /** The season's style, in words for the painter. */
  readonly imageStyle: string;
}

const SPRING: SeasonalContext = {
  season: "spring",
  label: "春夜",
  keywords: ["桃花", "新芽", "细雨", "归燕", "纸鸢"],
  visualHint: "薄雾与初绽的花，色调偏柔粉与浅绿",
  imageStyle: "soft spring night, pale pink and mint green, misty petals",
};
const SUMMER: SeasonalContext = {
  season: "summer",
  label: "夏夜",
  keywords: ["萤火", "蝉鸣", "荷风", "竹席", "晚潮"],
  visualHint: "闷热后的凉风，偶有萤火与远处水声",
  imageStyle: "midsummer night, fireflies, deep blue sky, warm humidity",
};
const AUTUMN: SeasonalContext = {
  season: "autumn",
  label: "秋夜",
  keywords: ["桂香", "落叶", "远灯", "霜气", "旧巷"],
  visualHint: "凉意与桂香，落叶在路灯下打旋",
  imageStyle: "autumn night, golden leaves, amber streetlight, cool air",
};
const WINTER: SeasonalContext = {
  season: "winter",
  label: "冬夜",
  keywords: ["初雪", "呵气", "暖灯", "枯枝", "静街"],
  visualHint: "雪意或霜气，窗上有呵气的雾",
  imageStyle: "winter night, soft snow, warm window glow, quiet streets",
};
const YEAR = [SPRING, SUMMER, AUTUMN, WINTER];

/** The season by the month of the phone's own calendar; March begins the year. */
export function getSeasonalContext(date = new Date()): SeasonalContext {
  // getMonth counts from 0, so adding 10 moves March (2) to 0 and January (0) to 10. December
  // gives 21 % 12 = 9, which falls into the last quarter, winter.
  const month = (date.getMonth() + 10) % 12;
  // An invalid date makes the index NaN, which ends in WINTER.
  return YEAR[Math.floor(month / 3)] ?? WINTER;
}

export const pickSeasonalKeywords = (
  { keywords } = getSeasonalContext(),
  count = 2,
  dice: Dice = Math.random,
): string[] => drawBy(dice, keywords, count);

export function getSeasonalPromptLine(season = getSeasonalContext(), dice?: Dice): string {
  const keywords = pickSeasonalKeywords(season, 2, dice).join("、");
  return `当季（${season.label}）意象可自然融入：${keywords}。视觉气质：${season.visualHint}`;
}
