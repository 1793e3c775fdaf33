/*
 * Decides which advice applies to a user's nights and may be given to him now. buildContext
 * condenses the week into figures, resolveIn asks the plan mode first and then lets a knowledge
 * entry word itself from that context, and the exported functions differ in which entries they
 * try. findBreathingSignal supplies the strictest of the figures: it wants repeated events from
 * one device that covered the nights in full.
 */
import { liesAwake } from "@/features/nights/sleep/lyingAwake";
import { analysisMetricValue, getAnalysisSourceKey, latestNightDate } from "@/features/nights/sleep/nightAnalysis";
import type { FieldRef, NightDate, SleepNight } from "@/features/nights/sleep/types";
import { currentPlanMode, planBlocksNow } from "@/features/user/planMode/planMode";
import { getHomeAdviceKnowledgeEntry, HOME_ADVICE_KNOWLEDGE_BASE, LEAST_NIGHTS, WIDE_SPREAD } from "./entries";
import {
  bedtimesOf,
  clockSpread,
  countStressedMornings,
  hasReportedAfternoonCaffeine,
  meanOf,
  reportedNapAverage,
  tellsSleep,
  valuesOf,
  weekUntil,
} from "./figures";
import type { BreathingSignal, HomeAdvice, HomeAdviceContext } from "./types";

const LEAST_EVENTS = 5;
const LEAST_COVERAGE = 0.9;
const PHONE_ROLES = ["phone_audio", "phone_motion"];

/** Whether a device listened to the whole of the night, and which one. */
function listenerOf(ref: FieldRef, start: number, end: number): string | null {
  const { adapterId, deviceId, observationId, algorithmVersion, role = "", observationWindow: watched } = ref;
  // Each part must be known, or nights couldn't be told to come from the same device. The
  // observation must be named too but stays out of the key, since it may differ from night to
  // night.
  if (!adapterId || !deviceId || !observationId || !algorithmVersion || PHONE_ROLES.includes(role)) return null;
  // Written as a negation so that a coverage of NaN fails as well.
  if (!watched || !(watched.coverage >= LEAST_COVERAGE && watched.coverage <= 1)) return null;
  return watched.startTimeMs <= start && watched.endTimeMs >= end
    ? [adapterId, deviceId, algorithmVersion].join(":")
    : null;
}

function breathingSourceOf({ sleepStartTimeMs: start, sleepEndTimeMs: end, fieldSources }: SleepNight): string | null {
  if (!(start !== undefined && end !== undefined && end > start && Number.isFinite(end - start))) return null;
  const keys = (fieldSources?.breathRisk ?? []).map((ref) => listenerOf(ref, start, end));
  const [key = null] = keys;
  // All sources of the night must agree; one that differs or doesn't qualify leaves the night
  // without a source. An empty list gives null through the default above.
  return keys.every((other) => other === key) ? key : null;
}

/** Suspicious breathing that one device heard in this night and in another one of the same week. */
export function findBreathingSignal(nights: readonly SleepNight[], nightDate: NightDate): BreathingSignal | undefined {
  const week = weekUntil(nights, nightDate);
  const night = week.at(-1);
  // The week's last night must be the one asked about, so an older signal isn't told for a night
  // without a record.
  const key = night?.nightDate === nightDate ? breathingSourceOf(night) : null;
  if (!night || !key) return undefined;
  const eventsOf = (other: SleepNight) => analysisMetricValue(other, "breathEvents") ?? 0;
  const isAlike = (other: SleepNight) => eventsOf(other) >= LEAST_EVENTS && breathingSourceOf(other) === key;
  const matchingNights = week.filter(isAlike).length;
  // The count includes the night itself, so 2 means this night and one more. Five events now and
  // five in another night of the same source are enough; ten in this night alone are not.
  return isAlike(night) && matchingNights >= 2 ? { nightDate, events: eventsOf(night), matchingNights } : undefined;
}

type Extras = Pick<HomeAdviceContext, "dose" | "screenCutoffMinutes">;

export function buildContext(nights: readonly SleepNight[], extras: Extras = {}): HomeAdviceContext {
  const latest = latestNightDate(nights);
  const week = latest ? weekUntil(nights, latest) : [];
  const usable = week.filter(tellsSleep);
  const reference = usable.at(-1);
  const key = reference && getAnalysisSourceKey(reference);
  // Averages come from the source of the latest usable night, so values of different devices
  // aren't mixed. Stress, caffeine and naps are counted over the whole week below, whatever the
  // source.
  const alike = key ? usable.filter((night) => getAnalysisSourceKey(night) === key) : [];
  const bedtimes = bedtimesOf(alike.filter(({ timezone }) => timezone === reference?.timezone));
  const [durations, latencies] = [valuesOf(alike, "duration"), valuesOf(alike, "latency")];
  // Too few values give undefined, which averageDuration turns into 0; an entry must read that 0
  // as unknown and not as a night without sleep.
  const meanOfEnough = (values: number[]) =>
    values.length >= LEAST_NIGHTS ? (meanOf(values) ?? undefined) : undefined;
  // For bedtimeVariation the latest bedtime is first left aside. If the earlier ones lie close
  // together there is no variation to tell; if they are too few for a spread, the default lets the
  // spread of all bedtimes through.
  return {
    nights: usable,
    averageDuration: meanOfEnough(durations) ?? 0,
    durationNights: durations.length,
    liesAwake: liesAwake(alike),
    averageLatency: meanOfEnough(latencies),
    // One late night makes no habit: where enough came before it, those must lie apart too.
    bedtimeVariation:
      (clockSpread(bedtimes.slice(0, -1)) ?? WIDE_SPREAD) < WIDE_SPREAD
        ? undefined
        : (clockSpread(bedtimes) ?? undefined),
    breathingSignal: latest === undefined ? undefined : findBreathingSignal(week, latest),
    stressNights: countStressedMornings(week),
    reportedCaffeineAfter14: hasReportedAfternoonCaffeine(week),
    averageNapMinutes: reportedNapAverage(week) ?? undefined,
    ...extras,
  };
}

const ALWAYS_ALLOWED = ["breathing-risk-follow-up", "short-nights-follow-up", "collect-three-nights"];

/** The six-week programme sets bed times itself; while it is paused for safety, only records and help remain. */
export function isHomeAdviceActionAllowed(adviceId: string): boolean {
  // Stands before the check for the pause, so these three remain available while the programme is
  // paused for safety.
  if (ALWAYS_ALLOWED.includes(adviceId)) return true;
  if (currentPlanMode().status === "safety_paused") return false;
  switch (adviceId) {
    case "protect-sleep-opportunity":
      return !planBlocksNow("earlyBedAdvice") && !planBlocksNow("bedTimeExperiments");
    case "stabilize-bedtime":
      return !planBlocksNow("bedTimeExperiments");
    case "shorten-long-nap":
      return !planBlocksNow("napContent");
    default:
      return true;
  }
}

function resolveIn(context: HomeAdviceContext, id: string): HomeAdvice | null {
  // An advice that is blocked, unknown or doesn't fit the context gives null in each case, so
  // callers can't tell these apart.
  const advice = isHomeAdviceActionAllowed(id) ? getHomeAdviceKnowledgeEntry(id)?.resolve(context) : null;
  return advice ? { id, ...advice } : null;
}

/** Whether somebody should see a doctor: this goes before everything else that could be advised. */
export const isUrgent = (advice: Pick<HomeAdvice, "action"> | undefined): boolean =>
  advice?.action === "expert_consultation";

/** What applies to these nights, the most pressing first. What is urgent stands alone. */
export function listSafeHomeAdviceCandidates(nights: readonly SleepNight[], limit = 3): HomeAdvice[] {
  const context = buildContext(nights);
  // Keeps the order of the knowledge base and doesn't sort, so that list must hold the most
  // pressing entries first.
  const candidates = HOME_ADVICE_KNOWLEDGE_BASE.flatMap(({ id }) => resolveIn(context, id) ?? []);
  // A limit of 0 or less still lets one advice through.
  return candidates.slice(0, isUrgent(candidates[0]) ? 1 : Math.max(1, limit));
}

/**
 * Relies on at least one entry resolving for whatever nights are given, an empty list included.
 */
export const selectSafeHomeAdvice = (nights: readonly SleepNight[]): HomeAdvice =>
  listSafeHomeAdviceCandidates(nights, 1)[0] as HomeAdvice;

export const resolveHomeAdviceFromContext = (
  adviceId: string,
  nights: readonly SleepNight[],
  extras?: Extras,
): HomeAdvice | null => resolveIn(buildContext(nights, extras), adviceId);

/**
 * The order of the ids decides, not their priority: the first that is allowed and applies is
 * returned. The context is built once for all of them.
 */
export function resolveHomeAdviceFromIds(ids: readonly string[], nights: readonly SleepNight[]): HomeAdvice | null {
  const context = buildContext(nights);
  for (const id of ids) {
    const advice = resolveIn(context, id);
    if (advice) return advice;
  }
  return null;
}
