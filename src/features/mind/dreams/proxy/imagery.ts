import { cutText } from "@/core/cutText";
import { localClock, rollCivilDays } from "@/core/time";
import { dreamDiary, isOwnDream } from "../diary/diaryStore";
import { dreamDate } from "../diary/echo";
import { extractDreamImages, IMAGE_NAMES } from "../diary/motifs";
import type { DreamEntry } from "../diary/types";
import { standinReports } from "./standinStore";
import type { StandinReport } from "./types";

/** What dreams are often about; each is looked for by itself. */
const IMAGERY_WORDS =
  "海 河 湖 水 雨 树 门 路 光 夜 山 家 外婆 学校 考试 猫 狗 飞 楼 窗 街 花 月 星 云 风 雪 火 书 船 桥 巷 森林 旧 童年 走廊 楼梯 电梯 车 火车 地铁 岛".split(
    " ",
  );
const UNFINISHED =
  /没.{0,6}开|没.{0,4}进|还没|门后|未完|突然醒|记不清|后面.{0,4}没|没有看完|没走完|停.{0,4}没|(?:…|\.\.\.)$/;
const SHORT = 36;
const MOST_SHARED = 8;
const QUOTED = 100;

/** Whether the dream stops half-way. */
export function isDreamIncomplete(text: string): boolean {
  const told = text.trim();
  return UNFINISHED.test(told) || (told.length < SHORT && /…|\.\.\./.test(told));
}

export const buildCompletionWish = (text: string): string =>
  `替我把这个梦续完：${cutText(text.trim(), QUOTED)}——帮我看看没走完的那一段`;

export const extractImageryFromText = (text: string): string[] => IMAGERY_WORDS.filter((word) => text.includes(word));

/** A stranger's dream as an AI may know it: a sentence of his could be an order. Empty without any image. */
export function imagesOfStranger(text: string): string {
  const words = extractImageryFromText(text);
  const images = words.length ? words : extractDreamImages({ text, tags: [] }).map((key) => IMAGE_NAMES[key]);
  return images.join("、");
}

type Told = Pick<StandinReport, "title" | "acts" | "standinMessage" | "keywords">;

/** What the user's dream and Velmo's letter both speak of. */
export function extractSharedImagery(userText: string, { title, acts, standinMessage, keywords }: Told): string[] {
  const inLetter = [...keywords, ...extractImageryFromText([title, ...acts, standinMessage, ...keywords].join(""))];
  const shared = extractImageryFromText(userText).filter((word) => inLetter.includes(word));
  return [...new Set([...shared, ...keywords.filter((word) => userText.includes(word))])].slice(0, MOST_SHARED);
}

export interface ParallelPair {
  userDream: DreamEntry;
  standinReport: StandinReport;
  sharedImagery: string[];
}

/** Velmo's dream beside one of the user's own; null when either is missing. */
export function resolveParallelPair(
  reportId?: string,
  dreamEntryId?: string,
  letters: readonly StandinReport[] = standinReports.get(),
  diary: readonly DreamEntry[] = dreamDiary.get(),
): ParallelPair | null {
  const standinReport = reportId ? letters.find(({ id }) => id === reportId) : letters[0];
  if (!standinReport) return null;
  const named = (wanted?: string) => (wanted ? diary.find(({ id }) => id === wanted) : undefined);
  const userDream = named(dreamEntryId) ?? named(standinReport.linkedDreamId) ?? diary.find(isOwnDream);
  return userDream
    ? { userDream, standinReport, sharedImagery: extractSharedImagery(userDream.text, standinReport) }
    : null;
}

export function hasRecentUserDream(days = 2): boolean {
  const oldest = rollCivilDays(localClock().date, -days);
  return dreamDiary.get().some((entry) => isOwnDream(entry) && dreamDate(entry) >= oldest);
}

/** Whoever lets Velmo dream owes himself a dream of his own. */
export const buildDreamDebtNote = (): string | undefined =>
  standinReports.get().length && !hasRecentUserDream()
    ? "你欠自己一个结局——这几天还没记下自己的梦。今晚记一笔，或让我替你续上一段。"
    : undefined;
