/*
 * Looks for a sleep measure that moved one way over the three newest nights and sends at most one
 * notice of it per check. The nights are cut to a short window, turned into the report's trends
 * and searched in a fixed order of measures. What was told is stored for the account as a week,
 * its keys of measure and direction, and the last night of the run; a find that is already there
 * ends the check in silence.
 */
import { singleFlight } from "@/core/async";
import { willKeepQuiet } from "@/core/quiet";
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock, rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { isAdjacentNightDate, watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { NightDate } from "@/features/nights/sleep/types";
import {
  buildReportStageTrends,
  computeNightOverNightDirection,
  type ReportStageTrend,
} from "@/features/nights/sleepCharts/stageTrends";
import { kv } from "@/platform/kv";
import { notifyTrendInflection } from "./onceNotices";
import { isSleepTime } from "./times";

/**
 * The order is a ranking: the search stops at the first measure with a run. `good` only chooses
 * the closing hint.
 */
const METRICS = [
  { key: "score", label: "睡眠评分", good: "up" },
  { key: "rem", label: "REM", good: "up" },
  { key: "deep", label: "深睡", good: "up" },
  { key: "wake", label: "清醒", good: "down" },
] as const;
const RUN = 3;
/** Only the newest nights are looked at: people keep years of them. */
const WINDOW = 7;

export interface TrendInflection {
  key: (typeof METRICS)[number]["key"];
  label: string;
  direction: "up" | "down";
  summary: string;
}

type Course = Pick<ReportStageTrend, "points" | "anchorNightDate" | "unit">;

function directionOf({ points, anchorNightDate, unit }: Course): "up" | "down" | null {
  const run = points.slice(-RUN);
  // The run must reach the trend's anchor night; three points that end earlier are an old story.
  const isWhole = run.length === RUN && run.at(-1)?.nightDate === anchorNightDate;
  // A missing source fails as well as a mixed one, since a change of source could pass for a
  // change in sleep.
  const isOneSource = run.every(({ sourceKey }) => sourceKey && sourceKey === run[0]?.sourceKey);
  // Each step by the report's own measure: what it calls steady is no trend here either.
  const steps = run.slice(1).map(({ value, nightDate }, index) => {
    // `slice(1)` shifts the index by one, so this is the night before the one in hand.
    const before = run[index];
    // A skipped date makes the step null, and with it the whole run.
    if (!before || !isAdjacentNightDate(before.nightDate, nightDate)) return null;
    return computeNightOverNightDirection([before.value, value], unit).direction;
  });
  const [direction] = steps;
  if (!isWhole || !isOneSource || (direction !== "up" && direction !== "down")) return null;
  // Three nights give two steps: up and up is "up", while up and steady, or up and down, is no
  // trend.
  return steps.every((step) => step === direction) ? direction : null;
}

/** The first measure that rose or fell over the last three nights; at most one. */
export function detectTrendInflections(trends: readonly (Course & Pick<ReportStageTrend, "key">)[]): TrendInflection[] {
  for (const { key, label, good } of METRICS) {
    const trend = trends.find((candidate) => candidate.key === key);
    const direction = trend && directionOf(trend);
    if (!trend || !direction) continue;
    const values = trend.points
      .slice(-RUN)
      .map(({ value }) => value)
      .join(" → ");
    // A rising score meets its `good` and gets the milder hint; rising wake time goes against its
    // own and gets the advice to take care.
    const hint = direction === good ? "值得看看原因" : "Velmo建议你留意一下";
    const course = `连续 3 晚${direction === "up" ? "上升" : "下降"}`;
    return [{ key, label, direction, summary: `${label}${course}（${values}）· ${hint}` }];
  }
  return [];
}

interface Week {
  /** The week's Monday. */
  weekKey: string;
  /**
   * Measure and direction joined, as in "deep:down".
   */
  keys: string[];
  /** The night with which the last run ended that was told. */
  night: NightDate;
}

const told = createStoredState<Week>({
  key: "@velmo_report_trend_notified",
  storage: kv,
  follows: "account",
  empty: () => ({ weekKey: "", keys: [], night: "" }),
  // A damaged field falls back to its empty value alone; the others are kept.
  decode(stored) {
    const { weekKey, keys, night } = asRecord(stored) ?? {};
    return { weekKey: asText(weekKey) ?? "", keys: asListOf(keys, asText) ?? [], night: asText(night) ?? "" };
  },
});

function mondayOf(date: string): string {
  // Sunday is 0 and becomes 6 days back, Monday is 1 and becomes 0. Parsing and reading both in
  // UTC keeps the phone's time zone from shifting the day.
  const daysSince = (new Date(`${date}T00:00:00Z`).getUTCDay() + 6) % 7;
  return rollCivilDays(date, -daysSince);
}

/** Tells of a trend once a week for each measure and direction, while it is news. */
export const checkTrendInflectionNotifications = singleFlight(async (): Promise<void> => {
  if (isSleepTime() || (await willKeepQuiet())) return;
  // Filtered before it is cut, so the window holds up to seven watched nights and not seven dates.
  const nights = (await loadSleepNights()).filter((night) => watchedMinutes(night) > 0).slice(-WINDOW);
  const newest = nights.at(-1)?.nightDate;
  // The newest night may lag one day behind the last night's date; beyond that its trend is stale.
  if (!newest || nights.length < RUN || newest < rollCivilDays(getLastNightDate(), -1)) return;
  const [run] = detectTrendInflections(buildReportStageTrends(nights));
  if (!run) return;
  const weekKey = mondayOf(localClock().date);
  const before = await told.load();
  // A new week starts with no keys, while `before` still holds the old ones for the check below.
  const keys = before.weekKey === weekKey ? before.keys : [];
  const key = `${run.key}:${run.direction}`;
  // On a Monday the run of Sunday is no news any more.
  if (keys.includes(key) || (before.keys.includes(key) && before.night === newest)) return;
  await notifyTrendInflection(run.label, run.summary, run.direction);
  // Written after the sending, so a call that throws leaves the stored week as it was.
  await told.change(() => ({ weekKey, keys: [...keys, key], night: newest }));
});
