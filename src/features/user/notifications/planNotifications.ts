/*
 * Works out which reminders the sleep plan wants, without touching phone or storage.
 * buildPlanNotifications turns mode, start date and recorded nights into dated candidates, drops
 * those already past, and passes the rest through applyPlanCaps, which thins out night hours and
 * crowded days. The result is sorted by time, with ids made of kind and date, so planning again
 * yields the same ids. Separately, planNotificationFingerprint writes the underlying state as a
 * text, by which a caller notices that it changed while planning was under way.
 */
import { clockText, localClock, rollCivilDays } from "@/core/time";
import { CARE_DAYS, DEFAULT_BED_TIME, settlementDaysFrom } from "@/features/user/planMode/planCalendar";
import { addMinutesHm, civilDaysBetween } from "@/features/user/planMode/planClock";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import { DAILY_PLAN_CAP, inNightWindow, momentAt } from "./policy";
import type { PlanNotification, PlanNotificationKind } from "./types";

/** Who wins a place in a full day. */
export const PLAN_KIND_PRIORITY: readonly PlanNotificationKind[] = [
  "cbtiSettlement",
  "cbtiDiary",
  "cbtiBedtime",
  "cbtiGapRecall",
  "cbtiQuestionnaire",
  "cbtiCare",
  "cbtiWorry",
  "cbtiMaintenance",
];

export const PLAN_NOTIFICATION_COPY: Readonly<Record<PlanNotificationKind, { title: string; body: string }>> = {
  cbtiDiary: { title: "睡眠日记", body: "昨晚怎么样？30 秒记一下" },
  cbtiBedtime: { title: "睡前提醒", body: "有困意再上床，先做个呼吸" },
  cbtiQuestionnaire: { title: "睡眠计划问卷", body: "花 2 分钟做个问卷，决定接下来怎么走" },
  cbtiCare: { title: "Velmo", body: "留意白天的困倦和感受，可以在计划管理中调整或暂停" },
  cbtiSettlement: { title: "本周回顾", body: "到了本周回顾时间，打开查看记录与计划安排" },
  cbtiGapRecall: { title: "睡眠计划", body: "没关系，从今天续上就好" },
  cbtiWorry: { title: "担心时间", body: "到你的担心时间了，写下来就不用睡前想" },
  cbtiMaintenance: { title: "保持节律", body: "这周起床时间守住了吗？" },
};
/** The text names the time: an Android may hold a notice back, and what counts from now would be untrue by then. */
const windowBody = (from: string) => `你的窗口 ${from} 开始，先放松一下`;

export interface PlanNotificationsInput {
  mode: PlanMode;
  now: number;
  startDate: string | null;
  pausedDaysTotal: number;
  /**
   * A plan day counted from 1, not a date; without it no weekly review is planned.
   */
  activeSinceDay?: number | null;
  isiBaseline?: number | null;
  essBaseline?: number | null;
  /**
   * Local dates as YYYY-MM-DD. They silence the diary of that date, open the way to the
   * questionnaire and set the day of the recall.
   */
  diaryNightDates: readonly string[];
  /** Devices record the nights: no diary is asked for. */
  deviceManaged: boolean;
  worryTime?: string | null;
  /**
   * Limits only what is looked at day by day, 7 days if left out; care, reviews and recall may lie
   * beyond it.
   */
  horizonDays?: number;
}

/** Day 1 is the start; paused days push the later ones back. */
export const planDayDate = (startDate: string, pausedDaysTotal: number, day: number): string =>
  rollCivilDays(startDate, day - 1 + pausedDaysTotal);

/** Nothing comes at night but the way to bed, and no more in a day than the plan may say. */
export function applyPlanCaps(list: readonly PlanNotification[], mode: PlanMode): PlanNotification[] {
  const days = new Map<string, PlanNotification[]>();
  for (const reminder of list) {
    // The way to bed must be exempt: with a bed time of 23:30 it comes at 23:00, which a night
    // window of 23:00 to 07:00 already covers.
    if (reminder.kind !== "cbtiBedtime" && inNightWindow(mode, clockText(reminder.at))) continue;
    const date = localClock(reminder.at).date;
    // Each day gets an array of its own, so the sorting in place below leaves the caller's list as
    // it was.
    days.set(date, [...(days.get(date) ?? []), reminder]);
  }
  // A kind that is absent from the priority list would get -1 and win over all others, so a new
  // kind needs its place there.
  const rank = ({ kind }: PlanNotification) => PLAN_KIND_PRIORITY.indexOf(kind);
  // Rank decides who stays, time decides the final order. Cutting before the sort by rank would
  // keep whoever was found first.
  return [...days.values()]
    .flatMap((day) => day.sort((a, b) => rank(a) - rank(b)).slice(0, DAILY_PLAN_CAP))
    .sort((a, b) => a.at - b.at);
}

/** The plan's reminders that are still to come. */
export function buildPlanNotifications(input: PlanNotificationsInput): PlanNotification[] {
  const { mode, now, startDate, pausedDaysTotal, activeSinceDay, deviceManaged, worryTime, horizonDays = 7 } = input;
  const { level, status, track, wakeAnchor, earliestBedTime, baselineBedTime } = mode;
  // Every morning reminder is reckoned from the wake time and every plan day from the start date,
  // so without either there is nothing to plan.
  if (level === "off" || !startDate || !wakeAnchor) return [];
  const today = localClock(now).date;
  const recorded = new Set(input.diaryNightDates);
  const isTreated = status === "baseline" || status === "active";
  const hasWindow = track === "full" && status === "active";
  const found: PlanNotification[] = [];

  function add(kind: PlanNotificationKind, date: string, hm: string, body = PLAN_NOTIFICATION_COPY[kind].body) {
    const at = momentAt(date, hm);
    // Written as a negation so that a moment that is NaN is dropped along with the past ones.
    if (!(at > now)) return;
    const { title } = PLAN_NOTIFICATION_COPY[kind];
    found.push({ id: `cbti_${kind}_${date}`, kind, at, title, body, data: { action: "cbti", kind, date } });
  }
  const afterWaking = (minutes: number) => addMinutesHm(wakeAnchor, minutes);
  const dayOf = (day: number) => planDayDate(startDate, pausedDaysTotal, day);

  for (let ahead = 0; ahead < horizonDays; ahead += 1) {
    const date = rollCivilDays(today, ahead);
    if (level === "partial") {
      // Counts from the start date, which is itself a multiple of seven: a start on 1 June gives
      // the 8th, 15th and 22nd.
      if (civilDaysBetween(startDate, date) % 7 === 0) add("cbtiMaintenance", date, afterWaking(60));
    } else if (isTreated) {
      if (!deviceManaged && !recorded.has(date)) add("cbtiDiary", date, afterWaking(30));
      const windowFrom = hasWindow && earliestBedTime;
      // Only a treated full track has a window to name; otherwise the usual bed time of the
      // baseline serves, then the default.
      const bedTime = windowFrom || baselineBedTime || DEFAULT_BED_TIME;
      // Passing undefined lets add fall back to the standard text.
      add("cbtiBedtime", date, addMinutesHm(bedTime, -30), windowFrom ? windowBody(windowFrom) : undefined);
      if (worryTime) add("cbtiWorry", date, worryTime);
    }
  }
  if (!isTreated) return applyPlanCaps(found, mode);

  for (const day of CARE_DAYS) add("cbtiCare", dayOf(day), "12:30");
  // A score of 0 is a score; only null or undefined counts as lacking.
  const lacksScore = (input.isiBaseline ?? null) === null || (input.essBaseline ?? null) === null;
  // Asked on day 4, and only if the night of day 3 is recorded. Started on 1 June with waking at
  // 07:00, that is 4 June at 08:30.
  if (status === "baseline" && lacksScore && recorded.has(dayOf(3))) {
    add("cbtiQuestionnaire", dayOf(4), afterWaking(90));
  }
  if (status === "active" && activeSinceDay) {
    for (const day of settlementDaysFrom(activeSinceDay)) add("cbtiSettlement", dayOf(day), afterWaking(60));
  }
  if (!deviceManaged) {
    // ISO dates sort as text in order of time, so the last one up to today is the latest night.
    const latest = [...recorded]
      .filter((date) => date <= today)
      .sort()
      .at(-1);
    // Three days after the latest night. With none recorded it counts from the day before the
    // start, so a start on 1 June gives 3 June; once that is past, add drops it.
    add("cbtiGapRecall", rollCivilDays(latest ?? rollCivilDays(startDate, -1), 3), afterWaking(60));
  }
  return applyPlanCaps(found, mode);
}

/** What of the programme's state shapes its reminders. */
export interface PlanReminderState {
  current: {
    plan: PlanReminderPlan | null;
    flags?: { modeKillSwitch?: boolean } | null;
    consent?: { withdrawnAt?: string | null; needsReconsent?: boolean } | null;
  } | null;
  /** With the nights that the server has not seen yet. */
  diary: readonly { nightDate: string }[];
  /**
   * The fingerprint takes these values over as they are, so a night that merely changes its state
   * or reason also changes the text.
   */
  nightFacts: readonly { nightDate: string; mode?: unknown; state?: unknown; reason?: unknown }[];
  ui: { worryTime?: string | null };
}

interface PlanReminderPlan {
  planId: string;
  cycleId?: number | null;
  version?: number;
  planDay?: number;
  status?: string;
  track?: string | null;
  startDate: string;
  pausedDaysTotal?: number | null;
  activeSinceDay?: number | null;
  isiBaseline?: number | null;
  essBaseline?: number | null;
  wakeAnchor?: string | null;
  earliestBedTime?: string | null;
  baselineBedTime?: string | null;
  modeDisabled?: boolean;
  factPolicyVersion?: number | null;
  devices?: readonly unknown[];
}

const PLAN_FIELDS = [
  ...(["planId", "cycleId", "version", "planDay", "status", "track", "pausedDaysTotal", "activeSinceDay"] as const),
  ...(["isiBaseline", "essBaseline", "wakeAnchor", "earliestBedTime", "baselineBedTime", "modeDisabled"] as const),
];

/** What the reminders hang on, as a text: with another one they have to be planned anew. */
export function planNotificationFingerprint(state: PlanReminderState, ownerId: string | null): string {
  const { current, diary, nightFacts, ui } = state;
  const { plan, flags, consent } = current ?? {};
  // The order is part of the text: both sides of a comparison must come from the same list, and
  // moving an entry makes equal states look different.
  const parts = [
    ownerId,
    ...PLAN_FIELDS.map((field) => plan?.[field]),
    flags?.modeKillSwitch,
    consent?.withdrawnAt,
    consent?.needsReconsent,
    ui.worryTime,
    diary.map(({ nightDate }) => nightDate),
    plan?.factPolicyVersion,
    plan?.devices,
    nightFacts.map(({ nightDate, mode, state: found, reason }) => [nightDate, mode, found, reason]),
  ];
  // JSON writes what is missing in a list as null.
  return JSON.stringify(parts);
}
