/*
 * Turns the plan, the diary, the server's night facts and the last settlement into the Chinese
 * texts and small models that the screens show. The functions keep no state and take `today` as an
 * argument, so the same input gives the same text. The home card and the care line first bring the
 * plan up to date with `planOn`; other builders use the plan as it is handed in. Nights are cut to
 * the seven days that end on a given date before they are averaged. Settlement texts start from
 * `SETTLEMENT_REASON_COPY` and are then reworded by pattern, so the wording there and the patterns
 * here must change together.
 */
import { mean } from "@/core/mean";
import {
  type CbtiDiaryCore,
  type CbtiPeriodStats,
  nightMetrics,
  periodStats,
  rollingWindow,
} from "@/features/user/planMode/diaryRules";
import { CARE_DAYS, completionDayFrom, planDayIndex, planWeekIndex } from "@/features/user/planMode/planCalendar";
import { addCivilDays, addMinutesHm } from "@/features/user/planMode/planClock";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import { BASELINE_DAYS } from "@/features/user/planMode/planRules";
import { summarizeNightFacts } from "../store/nightFacts";
import type { CbtiCurrent, CbtiDiaryEntry, CbtiNightFact, CbtiPlan, CbtiSettlement } from "../types";
import { SETTLEMENT_REASON_COPY } from "./longTexts";
import { warnOfShortNight } from "./shortNights";

export interface CbtiHomeCardModel {
  headline: string;
  tonight: string;
  explanation: string;
  /**
   * "resume" stands alone, in a pause; otherwise the diary comes before the questionnaire.
   */
  todos: ("diary" | "questionnaire" | "resume")[];
  solTrend: string | null;
}

/** Whole numbers, null in a week without a valid night. */
export interface CbtiWeeklyRow {
  week: number;
  tibMin: number | null;
  tstMin: number | null;
  /**
   * Percent, where the stats hold a share: 390 of 450 minutes gives 87.
   */
  sePct: number | null;
  solMin: number | null;
}

/** The night as the user entered it, without what a device measured. */
const coreOf = (entry: CbtiDiaryEntry): CbtiDiaryCore => ({ ...entry, deviceMetrics: undefined });
/**
 * Works for diary entries and night facts alike. For 2026-03-09 it keeps the nights from 03-03 to
 * 03-09; later nights drop out too.
 */
const lastWeek = <T extends { nightDate: string }>(nights: T[], today: string) => rollingWindow(nights, today);

export function fmtMinutes(minutes: number): string {
  // Rounding comes before the split into hours: 59.6 becomes 60 and reads as one hour, not as 60
  // minutes.
  const whole = Math.round(minutes);
  const [hours, rest] = [Math.floor(whole / 60), whole % 60];
  if (!hours) return `${rest} 分钟`;
  return rest ? `${hours} 小时 ${rest} 分钟` : `${hours} 小时`;
}

/** From this version on the server judges each night, by diary or by device. */
export const hasNightFacts = (plan: CbtiPlan | null | undefined): boolean => (plan?.factPolicyVersion ?? 1) >= 2;
export const isPlanPaused = ({ status }: CbtiPlan): boolean => status === "paused" || status === "safety_paused";
/** The six weeks are through; what is left is to keep the time of getting up. */
export const isPlanOver = ({ status }: CbtiPlan): boolean => status === "maintenance" || status === "completed";
/**
 * A status that isn't known counts as running, because this only excludes the paused and finished
 * ones. The baseline counts as running too.
 */
export const isPlanRunning = (plan: CbtiPlan): boolean => !isPlanPaused(plan) && !isPlanOver(plan);

/** The plan as it stands today: its day goes on also while the server can't be asked. */
export function planOn(plan: CbtiPlan, today: string): CbtiPlan {
  // A paused plan keeps the day it was stopped on.
  if (isPlanPaused(plan)) return plan;
  // The larger day wins, so the phone's calendar can't take back what the server counted. With a
  // start on 03-01, 03-15 is day 15, or day 13 after two paused days.
  const planDay = Math.max(plan.planDay, planDayIndex(plan.startDate, today, plan.pausedDaysTotal ?? 0));
  // The week is worked out again with the day, so that the two agree; if nothing moved, the same
  // object goes back.
  return planDay === plan.planDay ? plan : { ...plan, planDay, planWeek: planWeekIndex(planDay) };
}

export const planDayLabel = (plan: CbtiPlan): string =>
  isPlanOver(plan) ? "六周完成" : `第 ${plan.planWeek} 周 · 第 ${((plan.planDay - 1) % 7) + 1} 天`;

/**
 * The average sleep of the baseline is told for the first seven days of the window. With
 * `activeSinceDay` 7, day 13 still has it (13 - 7 = 6) and day 14 doesn't. If the start day is
 * missing, the difference is 0 and the window passes for the first one.
 */
export function tonightExplanation(plan: CbtiPlan): string {
  const { prescribedTibMin, earliestBedTime, baselineTstMin, wakeAnchor, planDay, activeSinceDay } = plan;
  if (!prescribedTibMin || !earliestBedTime) return "困了再上床，起床时间照旧。";
  // From the first settlement on the user sleeps otherwise, and the window follows other nights.
  const isFirstWindow = planDay - (activeSinceDay ?? planDay) < 7;
  const asleep = baselineTstMin && isFirstWindow ? `你平均睡着约 ${fmtMinutes(baselineTstMin)}，` : "";
  return `${asleep}在床 ${fmtMinutes(prescribedTibMin)}，起床 ${wakeAnchor}，所以最早 ${earliestBedTime} 上床。攒足睡意，躺下更容易睡着。`;
}

/**
 * Compares the last seven nights with the seven before. Both averages are rounded first, so the
 * difference matches the numbers shown: 20 against 80 minutes reads as one hour faster.
 */
export function solTrend(diary: CbtiDiaryEntry[], today: string): string | null {
  const average = (endDate: string) => {
    // `flatMap` drops nights without a value, yet keeps a 0.
    const values = lastWeek(diary, endDate).flatMap(({ solMin }) => solMin ?? []);
    // Fewer than three values say too little, so there is no average. For the current week that
    // means no text; for the week before, just no comparison.
    return values.length < 3 ? null : Math.round(mean(values));
  };
  const [now, before] = [average(today), average(addCivilDays(today, -7))];
  if (now === null) return null;
  const text = `近 7 晚入睡平均约 ${fmtMinutes(now)}`;
  if (before === null) return text;
  if (now === before) return `${text}，和前一周差不多`;
  return `${text}，比前一周${now < before ? "快" : "慢"}了 ${fmtMinutes(Math.abs(now - before))}`;
}

function factTrend(facts: CbtiNightFact[], today: string): string | null {
  const { avgSolMin, solSamples } = summarizeNightFacts(lastWeek(facts, today));
  if (avgSolMin === null || solSamples < 3) return null;
  return `近 7 晚入睡平均约 ${fmtMinutes(avgSolMin)}（${solSamples} 晚有此记录）`;
}

/**
 * The order matters: from the last baseline day on, open questionnaires outrank both the night
 * count and the general outlook.
 */
function baselineExplanation(plan: CbtiPlan, facts: CbtiNightFact[], needsAnswers: boolean): string {
  if (needsAnswers && plan.planDay >= BASELINE_DAYS) return "花 2 分钟做个问卷，决定接下来怎么走";
  if (!hasNightFacts(plan)) {
    // Only the full track ever gets a window.
    const then =
      plan.track === "gentle" || plan.track === "none" ? "之后守住起床时间就好" : "Velmo再按你自己的数据给窗口";
    return `先记 ${BASELINE_DAYS} 晚，${then}。`;
  }
  if (!facts.length) return "正在确认睡眠记录，确认后显示有效夜数。";
  // Facts that still wait, or were turned down, are left out of the count.
  const included = facts.filter(({ state }) => state === "included").length;
  return `已获得 ${included} 晚有效记录，至少需要 5 晚；第 ${BASELINE_DAYS} 天起判断是否具备调整条件。`;
}

/**
 * Tests the type, not the truth, because a score of 0 is an answer.
 */
const lacks = (...scores: (number | null | undefined)[]) => scores.some((score) => typeof score !== "number");

/** The last questions ask about two weeks: later they would be answered of others. */
const asksForFinalAnswers = ({ planDay, activeSinceDay, isiFinal, essFinal }: CbtiPlan): boolean =>
  lacks(isiFinal, essFinal) && planDay < completionDayFrom(activeSinceDay ?? BASELINE_DAYS) + 14;

export function buildHomeCard(state: {
  plan: CbtiPlan;
  mode: PlanMode;
  diary: CbtiDiaryEntry[];
  nightFacts: CbtiNightFact[];
  lastNightDate: string;
  today: string;
}): CbtiHomeCardModel {
  const { mode, diary, nightFacts, lastNightDate, today } = state;
  // All that follows must use this plan and not `state.plan`, whose day may be old.
  const plan = planOn(state.plan, today);
  const { status, track, wakeAnchor } = plan;
  if (isPlanPaused(plan)) {
    const isSafety = status === "safety_paused";
    return {
      headline: isSafety ? "计划已安全暂停" : "计划暂停中",
      tonight: isSafety
        ? "先照顾好身体，确认已就医或情况好转后可以恢复。"
        : "暂停期间不提醒、不结算，起床时间尽量照旧。",
      explanation: "暂停期间不会出现早睡或补觉类内容，恢复后更容易接上。",
      todos: ["resume"],
      solTrend: null,
    };
  }

  const byFacts = hasNightFacts(plan);
  const isLastNight = ({ nightDate }: { nightDate: string }) => nightDate === lastNightDate;
  const fact = nightFacts.find(isLastNight);
  const isDone = byFacts ? fact?.mode === "device" || fact?.state === "included" : diary.some(isLastNight);
  const todos: CbtiHomeCardModel["todos"] = isDone ? [] : ["diary"];
  const trend = byFacts ? factTrend(nightFacts, today) : solTrend(diary, today);
  if (isPlanOver(plan)) {
    // Asked while either final score is missing, and only for a limited time: without an
    // `activeSinceDay`, day 42 still asks and day 56 no longer does.
    if (asksForFinalAnswers(plan)) todos.push("questionnaire");
    return {
      headline: "六周完成，进入维持",
      tonight: `起床时间 ${wakeAnchor}，每周守住就好。`,
      explanation: "窗口不再自动收紧，睡前也不再限制。",
      todos,
      solTrend: trend,
    };
  }

  // From the third day on, one missing score of the two is enough.
  const needsAnswers = status === "baseline" && plan.planDay >= 3 && lacks(plan.isiBaseline, plan.essBaseline);
  if (needsAnswers) todos.push("questionnaire");
  const card = { headline: planDayLabel(plan), todos, solTrend: trend };
  if (status === "baseline" || !track) {
    const explanation = baselineExplanation(plan, nightFacts, needsAnswers);
    return { ...card, tonight: "这周先照常睡，记下来就好。", explanation };
  }
  // The mode has the last word on the window: without a bed time in it, even a full track gets the
  // gentle text.
  if (track === "gentle" || !mode.earliestBedTime) {
    return {
      ...card,
      tonight: `起床 ${wakeAnchor}，困了再上床。`,
      explanation: "温和方式只守两件事：每天同一时间起床，有困意才上床。",
    };
  }
  const tonight = `今晚最早 ${mode.earliestBedTime} 上床，${wakeAnchor} 起床。`;
  return { ...card, tonight, explanation: tonightExplanation(plan) };
}

/** `diary` holds the nights before it, too. */
export function morningFeedback(
  entry: CbtiDiaryEntry,
  plan: CbtiPlan,
  diary: readonly CbtiDiaryEntry[] = [entry],
  night = "昨晚",
): string {
  const { status, wakeAnchor } = plan;
  const metrics = nightMetrics(coreOf(entry));
  // A night whose times don't add up has no metrics, such as 500 minutes awake in 480 minutes of
  // bed. It still gets an answer, but without numbers.
  if (!metrics) return "记下了。今天也按起床时间来。";
  const facts = [`${night}在床 ${fmtMinutes(metrics.tibMin)}`, `睡着约 ${fmtMinutes(metrics.tstMin)}`];
  if (entry.solMin !== null) facts.push(`入睡用了约 ${fmtMinutes(entry.solMin)}`);
  // A warning takes the place of the praise. The last argument tells whether this is last night,
  // since the advice for the day differs for an older one.
  const warning = warnOfShortNight({ diary }, entry.nightDate, isPlanRunning(plan), night === "昨晚");
  if (warning) return `${facts.join("，")}。${warning}`;
  const wakeTime = addMinutesHm(entry.wakeTime, 0);
  // Kept means from 60 minutes before to 30 after, limits included: for 07:00 that is 06:00 to
  // 07:30. The times are compared as text, so all three go through `addMinutesHm` to have one
  // form.
  const isKept = wakeTime >= addMinutesHm(wakeAnchor, -60) && wakeTime <= addMinutesHm(wakeAnchor, 30);
  const praise = isKept ? "起床时间守住了，这是最重要的一步。" : "记下来就是在往前走。";
  return `${facts.join("，")}。${status === "baseline" ? "这周照常记就好。" : praise}`;
}

export function careLine(plan: CbtiPlan, diary: CbtiDiaryEntry[], today: string): string | null {
  const { planDay, activeSinceDay, status, track, wakeAnchor, earliestBedTime = null } = planOn(plan, today);
  // Uses the day from `planOn`, so the line appears on the right day also without a network.
  if (!CARE_DAYS.includes(planDay)) return null;
  const { sleepinessAvg } = periodStats(lastWeek(diary, today).map(coreOf), { wakeAnchor, earliestBedTime });
  // On the morning that brings the first window nobody has slept by it yet.
  const hasSleptByWindow = track === "full" && status !== "baseline" && planDay > (activeSinceDay ?? 0);
  const line = hasSleptByWindow
    ? "这几天更困是正常的，说明窗口在起作用：在床时间贴近真实睡着的时间，睡意会攒得更足。"
    : "这几天守住起床时间就很好，节律会一点点稳下来。";
  // No known sleepiness counts as 0 and adds nothing; an average of 3 or more adds the way out.
  return (sleepinessAvg ?? 0) >= 3 ? `${line}如果白天太困，可以换温和一点的方式，或先暂停几天。` : line;
}

function weeklyRow(week: number, stats: CbtiPeriodStats): CbtiWeeklyRow {
  // Null keeps a week without valid nights from looking like one with zero sleep.
  if (!stats.validNights) return { week, tibMin: null, tstMin: null, sePct: null, solMin: null };
  return {
    week,
    tibMin: Math.round(stats.avgTibMin),
    tstMin: Math.round(stats.avgTstMin),
    sePct: Math.round(stats.se * 100),
    solMin: stats.avgSolMin === null ? null : Math.round(stats.avgSolMin),
  };
}

export function weeklyRows(plan: CbtiPlan, diary: CbtiDiaryEntry[]): CbtiWeeklyRow[] {
  const { startDate, planWeek, wakeAnchor, pausedDaysTotal } = plan;
  // One row for each week begun, six at the most, as `planWeek` can run past the end.
  return Array.from({ length: Math.min(6, planWeek) }, (_, index) => {
    // Week 1 of a plan from 03-01 ends on 03-07. The total of paused days moves the end of each
    // week alike, the early ones too.
    const endDate = addCivilDays(startDate, index * 7 + 6 + (pausedDaysTotal ?? 0));
    const nights = lastWeek(diary, endDate).map(coreOf);
    return weeklyRow(index + 1, periodStats(nights, { wakeAnchor, earliestBedTime: null }));
  });
}

/** The last settlement, until it is read. One with a bed time only while that holds: not in a pause, nor after one. */
export function unreadSettlement(current: CbtiCurrent | null, seenDay: number | null): CbtiSettlement | null {
  const { plan, lastSettlement: last } = current ?? {};
  // `seenDay` is the plan day of the settlement read last, so that one and older ones stay quiet.
  if (!plan || !last || isPlanOver(plan) || last.planDay <= (seenDay ?? 0)) return null;
  const hasWindow = !isPlanPaused(plan) && Boolean(plan.earliestBedTime);
  return last.earliestBedTime && !hasWindow ? null : last;
}

/** Why the window moved, and by how much: the rules may grant less than a reason asks for. */
function reasonText(reason: string, change: number | null): string {
  const text = SETTLEMENT_REASON_COPY[reason] ?? "本周结果已整理好。";
  if (change === null) return text;
  const moved = change > 0 ? `窗口放宽 ${change} 分钟` : `窗口收紧 ${-change} 分钟`;
  // Swaps the amount in the copy for the one granted: 390 to 405 minutes writes 15 whatever the
  // copy says. A change of 0 says that the window stays. Copy without such a phrase is left as it
  // is.
  return text.replace(/窗口(?:放宽|收紧) \d+ 分钟/, change ? moved : "窗口保持不变");
}

/** On how many days the user kept his time of getting up. A day that nobody recorded is not held against him. */
function keptText(stats: Partial<CbtiPeriodStats> = {}): string {
  const { nights = 7, keptWakeNights: kept } = stats;
  // Without a count, or with no recorded day, the sentence is dropped. A missing `nights` stands
  // for a full week.
  if (typeof kept !== "number" || !nights) return "";
  return `${nights < 7 ? `有记录的 ${nights} 天里，` : "这 7 天"}有 ${kept} 天守住了起床时间。`;
}

/** After a long pause a few nights give a window once more. */
const isMeasuredAnew = ({ kind, inputSnapshot }: CbtiSettlement): boolean =>
  kind === "initial" && (inputSnapshot?.nights.length ?? BASELINE_DAYS) < BASELINE_DAYS;

export function settlementText(settlement: CbtiSettlement, plan: CbtiPlan): string {
  const { kind, reason, stats, oldTibMin, newTibMin, earliestBedTime, inputSnapshot } = settlement;
  // Null, unlike 0, means that there is nothing to compare, as with a first window that has no old
  // length.
  const change = typeof oldTibMin === "number" && typeof newTibMin === "number" ? newTibMin - oldTibMin : null;
  const told = reasonText(reason, change);
  const text = isMeasuredAnew(settlement) ? told.replace("基线周", "最近几晚").replace("第一个", "新的") : told;
  if (kind === "gentle_review") return `${keptText(stats)}${text}`;
  // Without a next anchor the current one stands in, so nothing counts as shifted.
  const { wakeAnchor, nextWakeAnchor = wakeAnchor } = inputSnapshot ?? {};
  const isShifted = nextWakeAnchor !== wakeAnchor;
  // A new wake time moves the bed time even if the length stays, so either change leads to the
  // sentence on the new bed time.
  if (change || isShifted) {
    const moved = !change ? "" : change > 0 ? `你多赢回 ${change} 分钟。` : `在床时间少了 ${-change} 分钟。`;
    const wake = isShifted ? `起床时间改为 ${nextWakeAnchor}，` : "";
    // The window moves as a whole: only its length is what it was.
    const ofLength = text.replace(/窗口(?=保持不变|先不调)/, "在床时间").replace("同一窗口", "同样的在床时间");
    return `${isShifted ? ofLength : text}${moved}${wake}新的最早上床时间是 ${earliestBedTime ?? plan.earliestBedTime ?? ""}。`;
  }
  if (kind !== "initial" || !earliestBedTime) return text;
  // Without a snapshot the wake time follows from the window itself: 00:30 plus 390 minutes is
  // 07:00.
  const wakeTime = inputSnapshot?.wakeAnchor ?? (newTibMin ? addMinutesHm(earliestBedTime, newTibMin) : null);
  const wake = wakeTime ? `起床 ${wakeTime}，` : "";
  return `${text}在床 ${fmtMinutes(newTibMin ?? 0)}，${wake}最早 ${earliestBedTime} 上床。`;
}

export function weeklyAssociations(diary: CbtiDiaryEntry[], today: string): string[] {
  const nights = lastWeek(diary, today);
  const lines: [happened: (night: CbtiDiaryEntry) => unknown, tell: (count: number) => string][] = [
    [({ special }) => special, (count) => `这周有 ${count} 晚标了特殊夜，结算时不计入。`],
    [({ alcohol }) => alcohol, (count) => `有 ${count} 天喝了酒，可以留意那几晚的入睡和夜醒。`],
    [({ caffeine }) => caffeine, (count) => `有 ${count} 天下午或晚上喝了咖啡或茶，可以对照看看。`],
    [({ napMin }) => napMin, (count) => `有 ${count} 天白天小睡过，可能会分走夜里的睡意。`],
  ];
  return lines.flatMap(([happened, tell]) => {
    // Counts by truth: a nap of 0 minutes, a `false` and a null are all left out.
    const count = nights.filter(happened).length;
    return count ? tell(count) : [];
  });
}
