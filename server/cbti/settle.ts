/*
 * Settles a plan: turns the judged nights of a period into a settlement and into new terms for the
 * plan. settle first lets settleAgain recompute stored settlements from the nights as they are
 * now, then findDue names at most one new one. The rule for it, taken from RULES, gives a Verdict,
 * or null while nights are missing. Each result is stored with the terms before it and the change
 * after it, and those two let a later call repeat the computation and see whether the plan still
 * rests on it.
 */
import { rollCivilDays } from "@/core/time";
import type { CbtiSettlement } from "@/features/mind/cbti/types";
import { periodStats } from "@/features/user/planMode/diaryRules";
import { dueSettlementDay } from "@/features/user/planMode/planCalendar";
import { assignTrack } from "@/features/user/planMode/planEntryRules";
import {
  BASELINE_DAYS,
  BASELINE_MAX_DAYS,
  CBTI_ENGINE_VERSION,
  earliestBedFor,
  evaluateBaseline,
  initialWindow,
  settleWeek,
} from "@/features/user/planMode/planRules";
import type { Store } from "../store";
import { inPlanTime, type JudgedNight, judgeNight, nightsOfDays, planDate } from "./nights";
import {
  advance,
  dateOfPlanDay,
  type Programme,
  planDayOn,
  type Settled,
  savePlan,
  saveSettled,
  settledOf,
  type Terms,
  todayOf,
} from "./programme";

/** What is settled, by the very rules that the app knows, and what it changes. */
interface Verdict {
  /**
   * Stored as it is, and compared as JSON when the day is settled again.
   */
  settlement: Settled["settlement"];
  /**
   * Holds only the terms that change; the others stay as they are in the plan.
   */
  change: Partial<Terms>;
}

const REBASELINE_NIGHTS = 3;

/** Null where nothing is set: what is undefined would be lost in the store, and not be set back. */
const termsOf = ({ plan }: Programme): Terms => ({
  status: plan.status,
  track: plan.track ?? null,
  wakeAnchor: plan.wakeAnchor,
  pendingWakeAnchor: plan.pendingWakeAnchor ?? null,
  pendingTrack: plan.pendingTrack ?? null,
  activeSinceDay: plan.activeSinceDay ?? null,
  baselineBedTime: plan.baselineBedTime ?? null,
  baselineTstMin: plan.baselineTstMin ?? null,
  prescribedTibMin: plan.prescribedTibMin ?? null,
  earliestBedTime: plan.earliestBedTime ?? null,
  baselineTibMin: plan.baselineTibMin,
  baselineSe: plan.baselineSe,
  rebaselineFrom: plan.rebaselineFrom,
});

/**
 * A wake time asked for during a week waits here until a settlement takes it over.
 */
const nextAnchor = ({ pendingWakeAnchor, wakeAnchor }: Terms) => pendingWakeAnchor ?? wakeAnchor;

/**
 * Lists all nights of the period, also those that did not count, with the reason. As part of the
 * settlement it enters the comparison in settleAgain, so a changed reason alone is already news.
 */
function snapshotOf(nights: readonly JudgedNight[], wakeAnchor: string, next: string) {
  return {
    windowStart: nights[0]?.nightDate ?? "",
    windowEnd: nights.at(-1)?.nightDate ?? "",
    source: "night_facts",
    nights: nights.map(({ nightDate, reason, mode, source }) => ({ nightDate, exclusion: reason, mode, source })),
    wakeAnchor,
    nextWakeAnchor: next,
    calendarSource: "plan_days",
  };
}

/** The first window, or the one after a long pause. */
function firstWindow(
  { plan }: Programme,
  day: number,
  nights: readonly JudgedNight[],
  stats: CbtiSettlement["stats"],
  track: Terms["track"],
): Verdict {
  const wakeAnchor = nextAnchor(plan);
  const [avgTib, avgTst, se] = [stats.avgTibMin, stats.avgTstMin, stats.se];
  const baseline = { baselineSe: se, baselineAvgTibMin: avgTib, baselineAvgTstMin: avgTst, wakeAnchor };
  // Only the full track gets a window. Otherwise bed time and time in bed are null and the reason
  // is gentle_review.
  const window = track === "full" ? initialWindow(baseline) : null;
  const { prescribedTibMin = null, earliestBedTime = null, reason = "gentle_review" } = window ?? {};
  const common = { engineVersion: CBTI_ENGINE_VERSION, suggestions: [], cycleId: plan.cycleId, planDay: day, stats };
  const inputSnapshot = snapshotOf(nights, wakeAnchor, wakeAnchor);
  const settlement = { kind: "initial", reason, newTibMin: prescribedTibMin, earliestBedTime, inputSnapshot } as const;
  // activeSinceDay is set to this day, which is right for the end of the baseline only. The other
  // callers put the former day back, since the weeks are counted from it.
  const change: Partial<Terms> = {
    ...{ status: "active", track, activeSinceDay: day, rebaselineFrom: null, pendingTrack: null },
    ...{ wakeAnchor, pendingWakeAnchor: null, prescribedTibMin, earliestBedTime },
  };
  return { settlement: { ...common, ...settlement }, change };
}

/** Needs five good nights of the latest two weeks, and both questionnaires. */
function settleBaseline(store: Store, user: string, programme: Programme, day: number): Verdict | null {
  const { plan, staysGentle } = programme;
  const { isiBaseline, essBaseline, safetyFlags, wakeAnchor } = plan;
  if (isiBaseline == null || essBaseline == null) return null;
  // Never before day 1. With a maximum of 14 days, day 16 looks back to day 3, while day 9 starts
  // at day 1.
  const from = Math.max(1, day - BASELINE_MAX_DAYS + 1);
  const nights = nightsOfDays(store, user, programme, from, day);
  const cores = inPlanTime(programme, nights);
  // Takes plan dates without pauses, like the cores from inPlanTime; calendar dates would not
  // match them. While it is not ready nothing is stored, and the next call tries again with the
  // nights known by then.
  const baseline = evaluateBaseline(cores, planDate(programme, from), day, wakeAnchor);
  if (baseline.status !== "ready") return null;
  const { avgTibMin, avgTstMin, se, avgBedTime } = baseline;
  // Chosen anew, now with the measured sleep, so the track may differ from the one that the
  // questionnaires gave.
  const choice = assignTrack({ isi: isiBaseline, ess: essBaseline, safetyFlags, baselineAvgTstMin: avgTstMin });
  const track = staysGentle && choice.track === "full" ? "gentle" : choice.track;
  const stats = periodStats(cores, { wakeAnchor, earliestBedTime: null });
  const verdict = firstWindow(programme, day, nights, stats, track);
  const measured = {
    baselineBedTime: avgBedTime,
    baselineTstMin: avgTstMin,
    baselineTibMin: avgTibMin,
    baselineSe: se,
  };
  return { ...verdict, change: { ...verdict.change, ...measured } };
}

/** Three good nights give a window once more; who doesn't record them within a week goes on with the former one. */
function settleRebaseline(store: Store, user: string, programme: Programme, day: number): Verdict | null {
  const { plan } = programme;
  // The night dated rebaselineFrom is left out; counting begins with the plan day after it.
  const from = planDayOn(programme, plan.rebaselineFrom ?? "") + 1;
  const nights = nightsOfDays(store, user, programme, from, day);
  const stats = periodStats(inPlanTime(programme, nights), { wakeAnchor: plan.wakeAnchor, earliestBedTime: null });
  if (stats.validNights < REBASELINE_NIGHTS) return null;
  const verdict = firstWindow(programme, day, nights, stats, plan.track);
  // The weeks are counted on as before. How long the user sleeps is told by these nights, no longer by the first week.
  const { activeSinceDay } = plan;
  // baselineTibMin and baselineSe are not in the change, so the values of the first weeks stay in
  // force.
  return { ...verdict, change: { ...verdict.change, activeSinceDay, baselineTstMin: stats.avgTstMin } };
}

function settleOneWeek(store: Store, user: string, programme: Programme, day: number): Verdict {
  const { plan } = programme;
  const { track, wakeAnchor, prescribedTibMin, pendingTrack, baselineTibMin, baselineTstMin, baselineSe } = plan;
  // Seven nights with both ends: for day 14 these are days 8 to 14.
  const nights = nightsOfDays(store, user, programme, day - 6, day);
  const entries = inPlanTime(programme, nights);
  const next = nextAnchor(plan);
  const common = { planDay: day, cycleId: plan.cycleId, inputSnapshot: snapshotOf(nights, wakeAnchor, next) };
  // The past week is judged by the wake time that was in force, and the new one holds from here
  // on. That is why earliestBedTime below is counted from next and not from wakeAnchor.
  const change: Partial<Terms> = { wakeAnchor: next, pendingWakeAnchor: null };
  if (track === "full" && prescribedTibMin) {
    const week = {
      wakeAnchor,
      prescribedTibMin,
      baselineTibMin,
      entries,
      settlementNightDate: planDate(programme, day),
    };
    const settled = settleWeek(week);
    const earliestBedTime = earliestBedFor(next, settled.newTibMin);
    return {
      settlement: { ...settled, ...common, kind: "weekly", earliestBedTime },
      change: { ...change, prescribedTibMin: settled.newTibMin, earliestBedTime },
    };
  }
  const stats = periodStats(entries, { wakeAnchor, earliestBedTime: null });
  // A wish for the full track is met at the end of a week, and only with a measured baseline. The
  // window is built from the baseline averages, not from this week's, while the other statistics
  // remain those of the week.
  if (pendingTrack === "full" && baselineTibMin && baselineTstMin) {
    const baseline = { ...stats, avgTibMin: baselineTibMin, avgTstMin: baselineTstMin, se: baselineSe ?? 0 };
    const verdict = firstWindow(programme, day, nights, baseline, "full");
    // The weeks are counted on as before.
    return { ...verdict, change: { ...verdict.change, activeSinceDay: plan.activeSinceDay } };
  }
  const review = { engineVersion: CBTI_ENGINE_VERSION, reason: "gentle_review", suggestions: [], stats };
  return { settlement: { ...common, ...review, kind: "gentle_review" }, change };
}

/**
 * The key is stored as how with each settlement, so settleAgain repeats it by the same rule.
 */
const RULES = { baseline: settleBaseline, rebaseline: settleRebaseline, week: settleOneWeek };

/** The day up to which the nights are in: today, or yesterday while last night is still missing. */
function lastWholeDay(store: Store, user: string, programme: Programme): number {
  const today = todayOf(store);
  const day = planDayOn(programme, today);
  // If today is plan day 12 and its night is not in, settling goes up to day 11. After a pause the
  // plan day can map to an earlier date than today, and then nothing is waited for. A special
  // night counts as in, although it is excluded.
  const isOpen = dateOfPlanDay(programme, day) === today && !judgeNight(store, user, programme, today).isIn;
  return isOpen ? day - 1 : day;
}

/** Which settlement is due, and for which day of the plan. */
function findDue(store: Store, user: string, programme: Programme): [how: Settled["how"], day: number] | null {
  const { status, activeSinceDay, rebaselineFrom } = programme.plan;
  const day = lastWholeDay(store, user, programme);
  // Due on each call from BASELINE_DAYS on; settleBaseline answers null until the nights and
  // questionnaires suffice.
  if (status === "baseline") return day >= BASELINE_DAYS ? ["baseline", day] : null;
  if ((status !== "active" && status !== "completed") || !activeSinceDay) return null;
  // While nights are recorded anew no week is settled.
  if (rebaselineFrom) return ["rebaseline", day];
  // Nobody is judged by a window that he has not had for a week.
  const settled = settledOf(store, user, programme.plan).map(
    ({ how, settlement: { planDay } }) => planDay + (how === "rebaseline" ? 6 : 0),
  );
  // A rebaseline on day 20 is entered as day 26, so the week in which the window changed is not
  // taken for a full one. The due day may lie before the latest whole day, when the app was not
  // opened in time.
  const due = dueSettlementDay(activeSinceDay, day, settled);
  return due ? ["week", due] : null;
}

/** These terms are still those that a settlement made. */
const isBuiltOn = (terms: Terms, { after }: Settled) =>
  (["track", "wakeAnchor", "prescribedTibMin", "earliestBedTime"] as const).every(
    (field) => !(field in after) || (terms[field] ?? null) === (after[field] ?? null),
  );

/** Nights that came late settle their day once more, and with it what was built on that. */
function settleAgain(store: Store, user: string, programme: Programme): [Programme, CbtiSettlement | null] {
  // Read once, before anything is saved, so each before below is still the one from the former
  // computation. The loop relies on the order by plan day, because carried passes from one
  // settlement to the next.
  const all = settledOf(store, user, programme.plan);
  let newest: Settled["settlement"] | null = null;
  /** The terms that an earlier settlement now sets instead. */
  let carried: Partial<Terms> = {};
  for (const [index, item] of all.entries()) {
    const { how, settlement } = item;
    const before = { ...item.before, ...carried };
    // The plan as it stood before this settlement, but with the nights and pauses known today.
    const former = { ...programme, plan: { ...programme.plan, ...before } };
    const again = RULES[how](store, user, former, settlement.planDay);
    const isNews = again && JSON.stringify(again.settlement) !== JSON.stringify(settlement);
    // Cleared for each item: only a settlement that was really replaced hands terms to the next
    // one.
    carried = {};
    // If the track, wake time or window was changed in another way since, the old settlement stays
    // as it was. A rule that now gives null also changes nothing, so a settlement is replaced but
    // not withdrawn.
    if (!isNews || !isBuiltOn(all[index + 1]?.before ?? programme.plan, item)) continue;
    newest = again.settlement;
    saveSettled(store, user, programme, { how, before, settlement: newest, after: again.change });
    // What was asked for since then still waits.
    const { status: _, pendingWakeAnchor: __, pendingTrack: ___, ...change } = again.change;
    carried = change;
  }
  // Something is left in carried only when the last settlement was replaced. A correction that
  // ended earlier in the chain does not touch the plan.
  return [Object.keys(carried).length ? savePlan(store, user, programme, carried) : programme, newest];
}

/** Settles what is due. Answers the newest settlement that this made or changed. */
export function settle(store: Store, user: string): [Programme | null, CbtiSettlement | null] {
  const found = advance(store, user);
  // A paused plan or one in maintenance is returned as it is, without looking at its old
  // settlements.
  if (!found || !["baseline", "active", "completed"].includes(found.plan.status)) return [found, null];
  // Must come before findDue, so that the new settlement builds on corrected terms.
  const [programme, changed] = settleAgain(store, user, found);
  const [how, day] = findDue(store, user, programme) ?? [];
  // One call makes at most one new settlement; if several weeks are due, the next calls make the
  // others.
  const verdict = how && day ? RULES[how](store, user, programme, day) : null;
  if (how && verdict) {
    const { settlement, change: after } = verdict;
    // Stored with the terms from before savePlan, which settleAgain needs as its starting point.
    saveSettled(store, user, programme, { how, before: termsOf(programme), settlement, after });
    // firstWindow sets the status to active, which would set a completed plan running again; this
    // puts completed back.
    const status = programme.plan.status === "completed" ? { status: "completed" as const } : {};
    return [savePlan(store, user, programme, { ...verdict.change, ...status }), verdict.settlement];
  }
  const { rebaselineFrom } = programme.plan;
  // With rebaselineFrom on 2025-03-01 the nights are awaited through 2025-03-08, and from
  // 2025-03-09 on the former window holds again. Reached only when no settlement was made just
  // now.
  const isGivenUp = rebaselineFrom && todayOf(store) > rollCivilDays(rebaselineFrom, 7);
  return [isGivenUp ? giveUpRebaseline(store, user, programme) : programme, changed];
}

/**
 * Keeps the former time in bed and counts the bed time back from the wake time; the gentle track
 * has none. Clearing rebaselineFrom lets the weeks be settled again, and no settlement is stored
 * for this.
 */
function giveUpRebaseline(store: Store, user: string, programme: Programme): Programme {
  const { track, wakeAnchor, prescribedTibMin } = programme.plan;
  const earliestBedTime = track === "full" && prescribedTibMin ? earliestBedFor(wakeAnchor, prescribedTibMin) : null;
  return savePlan(store, user, programme, { rebaselineFrom: null, earliestBedTime });
}
