/*
 * Sums up the newest nights in one spoken fact with answers to choose from. Fixed texts stand in
 * when there are no records, when a first lesson should not dwell on scores, or when no score may
 * be or can be named.
 */
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { meanOf, scoredNights } from "../measures";

/** What Velmo says of the nights, and what the user can answer. */
export interface DataBeat {
  fact: string;
  options: readonly string[];
}

const EMPTY_SERIAL: DataBeat = {
  fact: "连载还没有第一格。今晚先不看分数，说说感觉就行。",
  options: ["先随便试试", "想快点好起来", "不知道从哪儿开始"],
};
const FIRST_LESSON: DataBeat = {
  fact: "第一课先别被分数牵着走。明早醒来，留意一下身体是什么感觉。",
  options: ["最近睡得浅", "最近不好入睡", "先随便记记"],
};
const NO_SCORES: DataBeat = {
  fact: "故事已经开头了，今晚想先听听身体怎么说。",
  options: ["睡得浅", "不好入睡", "作息还在调"],
};

const LATEST = 5;
const NOTABLE = 4;

/** In the sleep programme no score is named. */
export function buildDataBeatFromRecords(records: readonly SleepRecord[], lastNight = getLastNightDate()): DataBeat {
  if (!records.length) return EMPTY_SERIAL;
  // The cut to five comes before the filter, so nights without a score shrink the sample and older
  // ones don't fill it up.
  const scored = planBlocksNow("sleepScorePrimary") ? [] : scoredNights(records.slice(-LATEST));
  const latest = scored.at(-1);
  if (!latest) return NO_SCORES;
  const average = Math.round(meanOf(scored.map(({ score }) => score)) ?? 0);
  const { score, nightDate } = latest;
  // Scores 70, 72 and 80 average 74, and 80 is above 78, so it rises. A gap of exactly 4 still
  // counts as steady.
  const trend = score > average + NOTABLE ? "回升" : score < average - NOTABLE ? "回落" : "平稳";
  // A record without a night date is taken for last night.
  const isLastNight = !nightDate || nightDate === lastNight;
  return {
    fact: `近 ${scored.length} 晚均分 ${average}，${isLastNight ? "昨夜" : "最近一晚"} ${score}，整体 ${trend}。今晚目标：先稳住，再慢慢抬。`,
    options: [
      `均分 ${average} 挺符合我的感觉`,
      `${isLastNight ? "昨夜" : "最近"}那晚特别典型`,
      "我想先别管分数，先放松",
    ],
  };
}

/**
 * The prologue and first class skip the scores, but a user without records still gets the text for
 * an empty start.
 */
export const buildDataBeat = (episodeIndex: number, records: readonly SleepRecord[]): DataBeat =>
  episodeIndex <= 1 && records.length ? FIRST_LESSON : buildDataBeatFromRecords(records);
