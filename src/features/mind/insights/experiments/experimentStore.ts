/*
 * Keeps the list of trials of each account on the phone, and starts, answers, abandons and
 * refreshes them. The async calls first go through `open`, which loads the list and brings over
 * older data; changes then go through `save`, which also tells subscribers. The sync getters read
 * the list without loading it. A new trial is active until it is abandoned, paused by the plan, or
 * settled from the measured nights. Because the account can change during any await, the scope is
 * taken once and checked again before a result counts.
 */
import { createEmitter } from "@/core/emitter";
import { asListOf, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { createStoredState } from "@/core/storedState";
import type { NightDate, SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import {
  getSleepInsightScope,
  isSleepInsightScopeCurrent,
  type SleepInsightScope,
  subscribeSleepInsightScope,
} from "@/features/user/account/insightScope";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { kv } from "@/platform/kv";
import { canStartHomeAdviceExperiment } from "../advice/adviceDetail";
import { buildContext, isHomeAdviceActionAllowed } from "../advice/selection";
import type { HomeAdviceDetail } from "../advice/types";
import { logAdviceAnalytics } from "../adviceAnalytics";
import {
  buildHomeAdviceExperimentEntry,
  experimentDate,
  markExperimentNight,
  settleSleepExperiment,
} from "./experimentLogic";
import { questionOf } from "./experimentQuestion";
import { type AdviceExperiment, EXPERIMENT_STATUSES, type ExperimentResponse } from "./types";

interface History {
  /**
   * Must equal the key of the scope that reads the list; `entriesOf` and `save` treat any other
   * list as having no trials.
   */
  ownerKey: string;
  /** Newest first. */
  entries: AdviceExperiment[];
}

/**
 * One shared object, so `entriesOf` gives the same array each time it finds no list of the owner.
 * Don't change it in place.
 */
const EMPTY: History = { ownerKey: "", entries: [] };

/**
 * Checks an id, a known status and the two night lists. The remaining fields are cast unchecked,
 * so callers still have to allow for missing ones.
 */
function readExperiment(stored: unknown): AdviceExperiment | undefined {
  const record = asRecord(stored);
  const isWhole =
    asText(record?.id) && asOneOf(record?.status, EXPERIMENT_STATUSES) && Array.isArray(record?.completedNights);
  return isWhole && Array.isArray(record?.skippedNights) ? (record as unknown as AdviceExperiment) : undefined;
}

const histories = createStoredFamily<History>({
  prefix: "@velmo_sleep_experiments:v2:",
  follows: "owner",
  storage: kv,
  empty: () => EMPTY,
  decode(stored) {
    const record = asRecord(stored);
    const entries = asListOf(record?.entries, readExperiment);
    return entries && { ownerKey: asText(record?.ownerKey) ?? "", entries };
  },
});

/** Whose trials belong to the nights on this phone: it goes with them when another account takes over. */
const keeper = createStoredState<string>({
  key: "@velmo_sleep_experiments_keeper",
  storage: kv,
  follows: "account",
  empty: () => "",
  decode: asText,
});

const changed = createEmitter();
const completed = createEmitter<[experiment: AdviceExperiment, scope: SleepInsightScope]>();
export const subscribeSleepExperiments = changed.subscribe;
/** Tells of each trial once, when its result is there. */
export const subscribeCompletedExperiments = completed.subscribe;
subscribeSleepInsightScope(changed.emit);

const entriesOf = (scope: SleepInsightScope) => {
  const { ownerKey, entries } = histories(scope.ownerKey).get();
  return ownerKey === scope.ownerKey ? entries : EMPTY.entries;
};

/**
 * The list runs newest first, so the first active entry is the one to keep. Active, completed,
 * active becomes active, completed, abandoned.
 */
const oneActive = (entries: readonly AdviceExperiment[]): AdviceExperiment[] => {
  const active = entries.find(({ status }) => status === "active");
  return entries.map((entry) =>
    entry.status === "active" && entry !== active ? { ...entry, status: "abandoned" } : entry,
  );
};

/** The single trial that early versions kept. */
const early = createStoredState<(AdviceExperiment & { ownerKey?: string }) | null>({
  key: "@velmo_sleep_experiment_v1",
  storage: kv,
  follows: "account",
  empty: () => null,
  // A stored null is what `takeEarly` leaves behind after moving the trial, so it is a valid value
  // here.
  decode: (stored) => (stored === null ? null : (asRecord(stored) as unknown as AdviceExperiment)),
});

async function takeEarly(scope: SleepInsightScope): Promise<void> {
  const found = await early.load();
  // `save` below replaces the whole list with one entry. A list that already has an owner must
  // therefore stop the move, or its trials would be lost.
  if (!found?.id || found.ownerKey !== scope.ownerKey || histories(scope.ownerKey).get().ownerKey) return;
  const { ownerKey: _, ...experiment } = found;
  // Anything but a completed trial is kept as abandoned, so an early trial that was still running
  // does not go on.
  const kept: AdviceExperiment = {
    ...experiment,
    source: experiment.source ?? "report_suggestion",
    status: experiment.status === "completed" ? "completed" : "abandoned",
    completedNights: experiment.completedNights ?? [],
    skippedNights: experiment.skippedNights ?? [],
    resultSummary: "已保留这轮尝试的旧记录。",
  };
  // The early copy goes only after the new list is stored; a failed save leaves it in place.
  if (await save(scope, () => [kept])) await early.change(() => null);
}

/** A guest's trials go along to the account that he opens, as his nights do. */
async function takeOver(scope: SleepInsightScope): Promise<void> {
  const former = await keeper.load();
  // When the keeper couldn't be loaded, `former` doesn't tell whose trials these are, so nothing
  // is moved or overwritten.
  if (!keeper.isLoaded() || former === scope.ownerKey || !isSleepInsightScopeCurrent(scope)) return;
  // Only a `local:` or `guest:` list is merged. From one named account to another, no trial moves
  // and just the keeper changes.
  if (/^(?:local|guest):/.test(former)) {
    const left = histories(former);
    const { entries: theirs } = await left.load();
    // Ids already in the list are skipped, so a move repeated after an interruption adds nothing
    // twice. Both lists may hold an active trial, which is why `oneActive` runs on the sorted
    // result: the one started last stays active.
    const isMoved = await histories(scope.ownerKey).change(({ entries }) => {
      const known = new Set(entries.map(({ id }) => id));
      const all = [...entries, ...theirs.filter(({ id }) => !known.has(id))];
      const sorted = all.sort((a, b) => (a.startedAt < b.startedAt ? 1 : -1));
      return { ownerKey: scope.ownerKey, entries: oneActive(sorted) };
    });
    if (!isMoved) return;
    // The order matters: first the merged list, then the emptied guest list, and the keeper last.
    // If the app ends in between, the keeper still names the guest and the next `open` takes up
    // the move again.
    await left.change(() => ({ ownerKey: former, entries: [] }));
  }
  await keeper.change(() => scope.ownerKey);
}

/** The scope whose trials are loaded now; null when nobody's are. */
async function open(): Promise<SleepInsightScope | null> {
  const scope = getSleepInsightScope();
  if (!scope) return null;
  const store = histories(scope.ownerKey);
  await store.load();
  // `takeEarly` has to come first: `takeOver` can write an owner into the list, after which
  // `takeEarly` would do nothing.
  await takeEarly(scope);
  await takeOver(scope);
  return store.isLoaded() && isSleepInsightScopeCurrent(scope) ? scope : null;
}

/** Answers whether the change is stored. `update` sees the newest list. */
async function save(
  scope: SleepInsightScope,
  update: (entries: readonly AdviceExperiment[]) => readonly AdviceExperiment[],
): Promise<boolean> {
  const isSaved = await histories(scope.ownerKey).change((current) => {
    const entries = current.ownerKey === scope.ownerKey ? current.entries : [];
    const next = update(entries);
    // Sameness of the array means "no change". An `update` that has nothing to do must return the
    // list it was given, not a copy.
    return next === entries ? current : { ownerKey: scope.ownerKey, entries: [...next] };
  });
  // Subscribers are told even when nothing changed or storing failed, so they have to read the
  // list again.
  changed.emit();
  // False can also mean that the change was stored but the account changed meanwhile.
  return isSaved && isSleepInsightScopeCurrent(scope);
}

/** The same list when nothing in it changes. */
function mapEntries(entries: readonly AdviceExperiment[], follow: (entry: AdviceExperiment) => AdviceExperiment) {
  // Compares by identity, so `follow` must return the very same object for an entry it leaves
  // alone; an equal copy counts as a change and causes a write.
  const next = entries.map(follow);
  return next.every((entry, index) => entry === entries[index]) ? entries : next;
}

/**
 * An active trial wins wherever it stands, then the newest one that wasn't abandoned. Abandoned,
 * paused_by_plan, completed gives the paused one; nothing but abandoned entries gives null.
 */
const latestOf = (entries: readonly AdviceExperiment[]): AdviceExperiment | null =>
  entries.find(({ status }) => status === "active") ?? entries.find(({ status }) => status !== "abandoned") ?? null;

/**
 * A trial without a source advice goes on only while the plan level is off. One with an advice
 * needs its action to be allowed, and a safety pause stops it too unless it merely collects
 * nights.
 */
function mayGoOn({ sourceAdviceId, verificationMetric }: AdviceExperiment): boolean {
  const { status, level } = currentPlanMode();
  if (!sourceAdviceId) return level === "off";
  const isSafe = status !== "safety_paused" || verificationMetric === "data_completeness";
  return isSafe && isHomeAdviceActionAllowed(sourceAdviceId);
}

export async function loadSleepExperimentHistory(): Promise<AdviceExperiment[]> {
  const scope = await open();
  return scope ? [...entriesOf(scope)] : [];
}
export const loadSleepExperiment = async (): Promise<AdviceExperiment | null> =>
  latestOf(await loadSleepExperimentHistory());
export const loadSleepExperimentById = async (id: string): Promise<AdviceExperiment | null> =>
  (await loadSleepExperimentHistory()).find((entry) => entry.id === id) ?? null;

/**
 * Tells the latest trial whatever its status, so it may be paused or completed, and the plan isn't
 * asked. `getActiveExperimentSync` adds both checks.
 */
export function getSleepExperimentSync(): AdviceExperiment | null {
  const scope = getSleepInsightScope();
  return scope && latestOf(entriesOf(scope));
}

/** The running trial, unless the programme forbids it now. */
export function getActiveExperimentSync(): AdviceExperiment | null {
  const latest = getSleepExperimentSync();
  return latest?.status === "active" && mayGoOn(latest) ? latest : null;
}

export const getExperimentCheckInSync = (nightDate?: NightDate, now?: Date) =>
  questionOf(getActiveExperimentSync(), nightDate, now);

/** Starts the trial of an advice in place of a running one. Fails when it may not be tried or can't be stored. */
export async function startExperimentFromHomeAdvice(
  detail: HomeAdviceDetail,
  recentRecords: readonly SleepRecord[],
  recentNights: readonly SleepNight[] = [],
): Promise<AdviceExperiment> {
  const scope = await open();
  if (!scope) throw new Error("sleep experiment account unavailable");
  if (!canStartHomeAdviceExperiment(detail)) throw new Error("sleep experiment unavailable");
  const startedAt = new Date();
  const id = `exp_${startedAt.getTime()}_${Math.random().toString(36).slice(2, 10)}`;
  // Kept for the rollback below, when storing fails.
  const before = entriesOf(scope);
  let experiment = buildHomeAdviceExperimentEntry({ detail, startedAt, recentRecords, recentNights, id });
  const isSaved = await save(scope, (entries) => {
    const running = entries.find(
      ({ status, sourceAdviceId }) => status === "active" && sourceAdviceId === detail.adviceId,
    );
    // The same advice is already being tried, so a second start hands back that trial and leaves
    // the list alone. Assigning `experiment` here carries it out of the callback.
    if (running) {
      experiment = running;
      return entries;
    }
    // The new trial must stand first: `oneActive` keeps the first active entry and abandons the
    // one that ran before.
    return oneActive([experiment, ...entries]);
  });
  // The rollback puts `before` back only while `experiment` still heads the list, so it doesn't
  // wipe out a list that has since got another first entry. The error is thrown even when the
  // rollback is skipped because the account changed.
  if (!isSaved) {
    // What the phone couldn't keep must not look begun.
    if (isSleepInsightScopeCurrent(scope))
      await save(scope, (entries) => (entries[0] === experiment ? before : entries));
    throw new Error("sleep experiment not saved");
  }
  // The id differs when a running trial was handed back, and then nothing was started.
  if (experiment.id === id) logAdviceAnalytics({ name: "experiment_started" });
  return experiment;
}

function announce(before: readonly AdviceExperiment[], after: readonly AdviceExperiment[], scope: SleepInsightScope) {
  for (const entry of after) {
    const former = before.find(({ id }) => id === entry.id);
    // Only the step from another status to completed is told. An entry already completed in
    // `before`, or absent from it, is passed over, so `before` has to be read ahead of the save.
    if (entry.status !== "completed" || !former || former.status === "completed") continue;
    logAdviceAnalytics({ name: "experiment_completed" });
    completed.emit(entry, scope);
  }
}

/** Null when the answer is not taken or not stored. */
export async function recordExperimentResponse(
  id: string,
  nightDate: NightDate,
  response: ExperimentResponse,
  recentNights: readonly SleepNight[] = [],
): Promise<AdviceExperiment | null> {
  const scope = await open();
  const before = scope ? entriesOf(scope) : [];
  const experiment = before.find((entry) => entry.id === id);
  // The plan bars answers only for an active trial. One already paused goes on to
  // `markExperimentNight`, so a night from before the pause can still be answered.
  if (!scope || !experiment || (experiment.status === "active" && !mayGoOn(experiment))) return null;
  const mark = (entry: AdviceExperiment) =>
    markExperimentNight({ experiment: entry, nightDate, response, recentNights });
  const isSaved = await save(scope, (entries) =>
    mapEntries(entries, (entry) => (entry.id === id ? mark(entry) : entry)),
  );
  // A successful save doesn't prove that the answer was taken, as `markExperimentNight` may leave
  // the trial unchanged. The stored opportunity is therefore read back; a trial without
  // opportunities gives null here.
  const stored = entriesOf(scope).find((entry) => entry.id === id);
  const isHeld = stored?.opportunities?.some(
    (opportunity) => opportunity.outcomeNightDate === nightDate && opportunity.response === response,
  );
  if (!isSaved || !stored || !isHeld) return null;
  logAdviceAnalytics({ name: "experiment_checkin_saved" });
  announce(before, [stored], scope);
  return stored;
}

export async function abandonActiveExperiment(): Promise<boolean> {
  const scope = await open();
  if (!scope) return false;
  // `map` makes a new array even when no trial runs, so true means that the list was stored, not
  // that something was ended.
  return save(scope, (entries) => {
    const running = entries.find(({ status }) => status === "active" || status === "paused_by_plan");
    return entries.map((entry) => (entry === running ? { ...entry, status: "abandoned" } : entry));
  });
}

/** Who has begun to lie awake since tries no longer to go to bed earlier. */
const isHarmful = ({ status, sourceAdviceId }: AdviceExperiment, nights: readonly SleepNight[]): boolean =>
  status === "active" && sourceAdviceId === "protect-sleep-opportunity" && buildContext(nights).liesAwake;

/** Pauses what the programme forbids now, ends what does harm, and settles what is over. */
export async function refreshSleepExperiments(
  nights: readonly SleepNight[],
  now = new Date(),
): Promise<AdviceExperiment | null> {
  const scope = await open();
  if (!scope) return null;
  const before = entriesOf(scope);
  // The plan is asked first: a forbidden active trial is paused in this pass, neither ended as
  // harmful nor settled.
  const follow = (entry: AdviceExperiment): AdviceExperiment => {
    if (entry.status === "active" && !mayGoOn(entry)) {
      return { ...entry, status: "paused_by_plan", pausedOn: experimentDate(now, entry.timeZone) };
    }
    return isHarmful(entry, nights) ? { ...entry, status: "abandoned" } : settleSleepExperiment(entry, nights, now);
  };
  // A trial run of `follow`: if each entry comes back as the same object, nothing is written and
  // nobody is told. `save` then runs `follow` again, because the list may have changed since
  // `before` was read.
  if (before.every((entry) => follow(entry) === entry)) return latestOf(before);
  if (!(await save(scope, (entries) => mapEntries(entries, follow)))) return null;
  const after = entriesOf(scope);
  announce(before, after, scope);
  return latestOf(after);
}
