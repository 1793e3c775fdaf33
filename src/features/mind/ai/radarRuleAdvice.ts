/*
 * Puts together sleep advice for a day, week or month from fixed Chinese texts, without asking a
 * model. The period picks one set of readings and one list of recommendations. The flags and the
 * short mean can then change just the overview and the first recommendation; stage texts,
 * conclusion and later recommendations depend on the period alone.
 */
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import type { RadarPeriod, RadarSleepAdvice } from "./radarTypes";

/**
 * The order must match the destructuring in `buildRadarRuleAdvice`: all six are strings, so two
 * swapped texts would still compile.
 */
type Reading = [overview: string, deep: string, light: string, rem: string, wake: string, conclusion: string];

const READINGS: Readonly<Record<RadarPeriod, Reading>> = {
  day: [
    "Velmo看到了这一晚的节奏。评分和在床时长放在一起，就知道身体这一觉睡得沉还是浅。",
    "深睡决定身体有没有真正关机。留意一下，今早醒来时清不清醒。",
    "浅睡是入睡和深睡之间的缓冲。占比稍高，说明沉下去之前多漂了一会儿。",
    "REM 照看着梦和记忆，昨晚它也在替你消化白天。",
    "短暂醒来是浅睡里正常的起伏。反复醒的话，看看睡前是不是太饱，或者房间太热。",
    "这一晚有它自己的节奏。先站在身体的感受这边，不必追一个完美的夜晚。",
  ],
  week: [
    "这一周像潮水，评分有起有落。落下去的那几晚，最值得回头看看。",
    "深睡有些起伏。后半周偏低的话，多半和周中的压力或作息摇晃有关。",
    "浅睡占比跟着入睡顺不顺走。看看偏高的那几晚，睡前在做什么。",
    "REM 的摆动常跟着情绪和总时长走，单独一天的变化不用担心。",
    "周末前后清醒变多，可能是累积的疲惫，也可能是作息往后挪了。",
    "身体正在找平衡。与其追满分，不如先找出最拖后腿的那一两晚。",
  ],
  month: [
    "这个月先看两件事：评分有没有往前走，达标的夜晚有没有多起来。睡眠变得好预料，就是在进步。",
    "深睡的均值是这个月的韧性。后半月更好的话，说明作息的调整起了作用。",
    "浅睡一直偏高的话，检查一下卧室温度，还有傍晚以后的咖啡和茶。",
    "REM 走得平稳是好事。若有哪几周沉下去，回想一下那时的生活节奏。",
    "清醒时间看一整个月的走向就好，偶尔升高很正常。",
    "一个月足够画出一条曲线，不必每晚都在上面。深睡和稳定的作息，比哪一晚的分数都要紧。",
  ],
};

const RECOMMENDATIONS: Readonly<Record<RadarPeriod, readonly string[]>> = {
  day: ["今晚提早 20 分钟放下屏幕", "睡前试试Velmo的白噪音，帮身体进入更深的状态"],
  week: ["尽量固定 23:00 前上床", "周中偏浅的两晚，白天可加 20 分钟温和运动"],
  month: ["保持当前作息，周末也别晚睡超过 1 小时", "深睡偏少的夜晚，睡前做几次缓慢呼吸"],
};
const PLANNED = "每天按计划的起床时间起床，周末也一样";
const AWAKE_WEEK = "困了再上床，起床时间每天差不多，周末也一样";

/** Regular isn't enough: nights that were too short are no rhythm to be kept. */
const SHORT_MONTH = "睡着的时间一直偏短，白天又总犯困，就去睡眠门诊看看";
const tellShort = (minutes: number) =>
  `平均每晚睡着 ${formatMeasuredMinutes(minutes)}，偏短。先看睡着了多久，再看评分。`;

/** Says nothing that needs a figure, but for `shortMinutes`, the mean of nights that were too short. */
export function buildRadarRuleAdvice(
  period: RadarPeriod,
  isEarlyBedBlocked: boolean,
  liesAwake = false,
  shortMinutes?: number,
): RadarSleepAdvice {
  const [told, deep, light, rem, wake, conclusion] = READINGS[period] ?? READINGS.month;
  // A mean of 0 counts as none given, and a single day keeps its own text even when it was short.
  const overview = shortMinutes && period !== "day" ? tellShort(shortMinutes) : told;
  const [first = "", ...others] = RECOMMENDATIONS[period] ?? RECOMMENDATIONS.month;
  // A blocked early bedtime comes first, since the usual weekly tip names 23:00; with both flags
  // set, PLANNED wins over AWAKE_WEEK.
  const week = isEarlyBedBlocked ? PLANNED : liesAwake ? AWAKE_WEEK : first;
  const month = isEarlyBedBlocked ? PLANNED : shortMinutes ? SHORT_MONTH : first;
  return {
    overview,
    stageInsights: [
      { key: "deep", text: deep },
      { key: "light", text: light },
      { key: "rem", text: rem },
      { key: "wake", text: wake },
    ],
    conclusion,
    recommendations: [{ day: first, week, month }[period] ?? first, ...others],
    summary: "",
  };
}
