/*
 * Condenses the stored nights, the live sensor and the linked devices into one state: which night
 * to show, which to analyse, how fresh the data is and what to prompt for.
 * buildConsumptionSleepState is the way in and reuses an earlier state while its inputs are the
 * same. Otherwise build has knownNights merge the display night into the stored ones, passes each
 * through asJudged and toldNight, and derives the windows, records and flags from those that are
 * usable. The map of built states is the only state kept here.
 */
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { currentUserDevices, hasNightDevice, hasSleepDeviceLinked } from "@/features/nights/devices/userDevices";
import { getArchivedSleepScore, resolveDisplaySleepNight } from "./displayNight";
import { getSleepHistoryClearBoundary } from "./historyBoundary";
import { type HomeNightKind, type HomeNightPresentation, resolveHomeNightPresentation } from "./homeNight";
import { getLastNightDate } from "./lastNight";
import {
  type AnalysisNightState,
  analysisMetricValue,
  byNightDate,
  getAnalysisNightState,
  isUsableAnalysisNight,
  selectNightWindow,
} from "./nightAnalysis";
import { isPlausibleNightDate } from "./nightDate";
import { storedNights } from "./nightStore";
import { normalizeSleepNightDuration } from "./sleepMinutes";
import { sleepNightToRecord } from "./sleepRecords";
import { compareSleeps, sleepOfNight } from "./sleepSpan";
import { toldNight } from "./toldNight";
import type { NightDate, ObservationSourceKind, SleepNight, SleepRecord, StoredNight } from "./types";

const NIGHT_WINDOW = 30;
const RECORD_WINDOW = 7;

export type SleepDataTier = "empty" | "subjective_estimated" | "objective_cached" | "objective_fresh";

/** What screens and the companion read of the user's recent sleep. */
export interface SleepConsumptionState {
  targetNightDate: NightDate;
  targetNightState: AnalysisNightState;
  /**
   * The target night if it is usable. Failing that, the newest usable night before it, but only
   * when no date was requested.
   */
  lastNight: SleepNight | null;
  lastRecord: SleepRecord | null;
  recentNights: SleepNight[];
  recentRecords: SleepRecord[];
  /**
   * Ends at the date of lastNight instead of the target, so an older last night still has its
   * whole window behind it.
   */
  analysisRecentNights: SleepNight[];
  analysisRecentRecords: SleepRecord[];
  /**
   * Also holds nights that can't be analysed, whereas allRecords is made from usable ones only.
   */
  allNights: SleepNight[];
  allRecords: SleepRecord[];
  homeNight: HomeNightPresentation;
  homeNightKind: HomeNightKind;
  hasData: boolean;
  tier: SleepDataTier;
  provenance: ObservationSourceKind | "none";
  freshness: "fresh" | "cached" | "estimated" | "none";
  deviceLinked: boolean;
  deviceConnected: boolean;
  /**
   * Can be true for last night as well, when the live sensor marks its data as cached.
   */
  isStaleDisplay: boolean;
  isSubjectiveEstimated: boolean;
  canShowStageChart: boolean;
  canShowDeviceMetrics: boolean;
  shouldPromptCheckIn: boolean;
  shouldPromptSync: boolean;
  displayScore: number | null;
  scoreLabel: string;
}

/**
 * Spread straight into the state, so the keys have to match the field names there.
 */
const TIER_TEXTS = {
  objective_fresh: { freshness: "fresh", scoreLabel: "设备同步" },
  objective_cached: { freshness: "cached", scoreLabel: "历史记录" },
  subjective_estimated: { freshness: "estimated", scoreLabel: "用户自报" },
  empty: { freshness: "none", scoreLabel: "待记录" },
} as const;

/**
 * With no night at all, it asks for a check-in and not for a sync, as no device is taken to be
 * linked.
 */
export function emptySleepConsumptionState(targetNightDate: NightDate = getLastNightDate()): SleepConsumptionState {
  const homeNight = resolveHomeNightPresentation(null);
  return {
    targetNightDate,
    targetNightState: "missing",
    lastNight: null,
    lastRecord: null,
    recentNights: [],
    recentRecords: [],
    analysisRecentNights: [],
    analysisRecentRecords: [],
    allNights: [],
    allRecords: [],
    homeNight,
    homeNightKind: homeNight.kind,
    hasData: false,
    tier: "empty",
    provenance: "none",
    ...TIER_TEXTS.empty,
    deviceLinked: false,
    deviceConnected: false,
    isStaleDisplay: false,
    isSubjectiveEstimated: false,
    canShowStageChart: false,
    canShowDeviceMetrics: false,
    shouldPromptCheckIn: true,
    shouldPromptSync: false,
    displayScore: null,
  };
}

/** Whether the display night tells better of its date, and isn't the same fragment that is stored already. */
const isBetter = (display: StoredNight, stored: StoredNight): boolean =>
  isUsableAnalysisNight(display) &&
  compareSleeps(sleepOfNight(stored), sleepOfNight(display)) <= 0 &&
  (isUsableAnalysisNight(stored) || display.sleepEndTimeMs !== stored.sleepEndTimeMs);

/** Every night that may be shown, the display night in its place. */
function knownNights(display: StoredNight | null): StoredNight[] {
  const byDate = new Map<NightDate, StoredNight>();
  for (const night of storedNights()) {
    // Keyed by date, so if a date came twice, the later entry would hold.
    if (isPlausibleNightDate(night.nightDate)) byDate.set(night.nightDate, normalizeSleepNightDuration(night));
  }
  if (display && isPlausibleNightDate(display.nightDate)) {
    const stored = byDate.get(display.nightDate);
    // The display night fills an empty date or takes the place of a weaker stored night; a date
    // never ends up with two.
    if (!stored || isBetter(display, stored)) byDate.set(display.nightDate, normalizeSleepNightDuration(display));
  }
  // A display night for a new date sits last in the map, whatever its date. The sort puts it in
  // its place, which the findLast in build relies on.
  return [...byDate.values()].sort(byNightDate);
}

/**
 * The keys set to undefined are needed: left out, they would let the half-seen values through the
 * spread. What isn't listed, such as the date and the check-in answers, stays.
 */
const UNSEEN: Partial<StoredNight> = {
  primarySource: "user_self_report",
  confidence: "low",
  fieldSources: {},
  score: 0,
  durationMinutes: 0,
  deepMinutes: 0,
  lightMinutes: 0,
  remMinutes: 0,
  awakeMinutes: 0,
  sleepStartTimeMs: undefined,
  sleepEndTimeMs: undefined,
  latencyMinutes: undefined,
  awakenings: undefined,
};

/** Of a night that was only half seen, what the user told of it counts. */
const asJudged = (night: StoredNight): StoredNight =>
  night.checkInAt && getAnalysisNightState(night) === "fragment" ? { ...night, ...UNSEEN } : night;

function resolveTier(lastNight: SleepNight | null, isStale: boolean): SleepDataTier {
  if (!lastNight) return "empty";
  // Comes before the cache test, so a self-reported night is never called cached, however old it
  // is.
  if (lastNight.primarySource === "user_self_report") return "subjective_estimated";
  const { snapshot } = currentLiveSensor();
  const isCached = isStale || snapshot.updatedAt === "缓存" || snapshot.extra?.sleepSyncStatus === "no_data";
  return isCached ? "objective_cached" : "objective_fresh";
}

const recordsOf = (nights: SleepNight[], end: NightDate) =>
  selectNightWindow(nights, end, RECORD_WINDOW).map(sleepNightToRecord);

function build(last: NightDate, requested: NightDate | undefined, onlyPrimaryDevice: boolean): SleepConsumptionState {
  const target = requested ?? last;
  const known = knownNights(resolveDisplaySleepNight(storedNights().at(-1) ?? null, last, onlyPrimaryDevice));
  // Who lies awake at midnight has begun a night that nobody can judge yet.
  const newest = target > last ? target : last;
  // asJudged has to come first, so that toldNight gets the night already stripped of its half-seen
  // figures.
  const judged = known.map((night) => toldNight(asJudged(night)));
  const usable = judged.filter((night) => night.nightDate <= newest && isUsableAnalysisNight(night));
  // Searched in judged and not in usable, so that a fragment on the target date is reported as a
  // fragment and not as missing.
  const targetNight = judged.find(({ nightDate }) => nightDate === target) ?? null;
  const targetNightState = getAnalysisNightState(targetNight);
  // A requested date stands alone, and no older night steps in for it. Without a request, if last
  // is the 13th and the 10th and 12th are usable, the 12th is taken.
  const latest = requested ? null : (usable.findLast(({ nightDate }) => nightDate <= target) ?? null);
  const lastNight = targetNight && isUsableAnalysisNight(targetNight) ? targetNight : latest;

  const recentNights = selectNightWindow(usable, target, NIGHT_WINDOW);
  // Cutting from recentNights gives the same records as cutting from usable, since both windows
  // end at the target and 7 is shorter than 30.
  const recentRecords = recordsOf(recentNights, target);
  const analysisEnd = lastNight?.nightDate ?? target;
  const sameWindow = analysisEnd === target;

  // Measured against last and not against target, so a requested older night counts as stale.
  const isStaleNight = lastNight !== null && lastNight.nightDate !== last;
  const tier = resolveTier(lastNight, isStaleNight);
  const deviceLinked = hasSleepDeviceLinked();
  // Splits the two prompts: while a device may still deliver the night, only a sync can be asked
  // for, otherwise only a check-in.
  const mayArrive = hasNightDevice();
  // A snore pillow's counts tell of no sleep, nor does a phone that ended the app.
  const isUntold = targetNightState === "missing" || targetNightState === "fragment";
  const homeNight = resolveHomeNightPresentation(lastNight, last);
  // allNights is made from known and so bypasses asJudged: a half-seen night keeps its measured
  // figures there.
  return {
    targetNightDate: target,
    targetNightState,
    lastNight,
    lastRecord: lastNight && sleepNightToRecord(lastNight),
    recentNights,
    recentRecords,
    analysisRecentNights: sameWindow ? recentNights : selectNightWindow(usable, analysisEnd, NIGHT_WINDOW),
    analysisRecentRecords: sameWindow ? recentRecords : recordsOf(usable, analysisEnd),
    allNights: known.map(toldNight),
    allRecords: usable.map(sleepNightToRecord),
    homeNight,
    homeNightKind: homeNight.kind,
    hasData: lastNight !== null,
    tier,
    provenance: lastNight?.primarySource ?? "none",
    ...TIER_TEXTS[tier],
    deviceLinked,
    deviceConnected: currentLiveSensor().connected,
    isStaleDisplay: isStaleNight || tier === "objective_cached",
    isSubjectiveEstimated: lastNight?.primarySource === "user_self_report",
    canShowStageChart: lastNight !== null && analysisMetricValue(lastNight, "deep") !== null,
    canShowDeviceMetrics: tier === "objective_fresh" || tier === "objective_cached",
    shouldPromptCheckIn: isUntold && !mayArrive,
    shouldPromptSync: mayArrive && (targetNightState !== "complete" || tier === "objective_cached"),
    displayScore: lastNight && getArchivedSleepScore(lastNight),
  };
}

/** The companion asks on every turn and every minute, mostly with nothing changed since. */
const built = new Map<string, { inputs: unknown[]; state: SleepConsumptionState }>();

export function buildConsumptionSleepState(requested?: NightDate, onlyPrimaryDevice = false): SleepConsumptionState {
  const last = getLastNightDate();
  const key = `${requested ?? ""}:${onlyPrimaryDevice}`;
  // Compared by identity, so a source has to hand out a new object when its content changes.
  // Whatever else build comes to depend on belongs in this list too, or an outdated state would be
  // returned.
  const inputs = [last, storedNights(), currentLiveSensor(), currentUserDevices(), getSleepHistoryClearBoundary()];
  const known = built.get(key);
  // Callers share this one object until an input changes, so they must not alter it.
  if (known?.inputs.every((input, index) => input === inputs[index])) return known.state;
  const state = build(last, requested, onlyPrimaryDevice);
  // Every requested date makes a key of its own. Emptying the map at 8 entries keeps it small, at
  // the cost of building some states again.
  if (built.size >= 8) built.clear();
  built.set(key, { inputs, state });
  return state;
}
