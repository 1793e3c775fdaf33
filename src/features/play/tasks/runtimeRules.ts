import { asArray, asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { localClock, rollCivilDays, utcDate } from "@/core/time";
import { CHAIN_STEP_ORDER, emptyEvidenceChain } from "./evidenceChain";
import {
  type EvidenceChain,
  HOME_TASK_IDS,
  type HomeTaskId,
  isHomeTaskId,
  type TaskEntry,
  type TaskEvidence,
  type TaskProof,
  type TaskRuntimeState,
  type WeekChallenge,
} from "./types";

export const EMPTY_ENTRY: TaskEntry = {
  inProgress: false,
  evidenceCount: 0,
  claimsCount: 0,
  soundSeconds: 0,
  waiting: [],
};

export const entryOf = ({ entries }: TaskRuntimeState, id: HomeTaskId): TaskEntry => entries[id] ?? EMPTY_ENTRY;

export function withEntry(state: TaskRuntimeState, id: HomeTaskId, part: Partial<TaskEntry>): TaskRuntimeState {
  return { ...state, entries: { ...state.entries, [id]: { ...entryOf(state, id), ...part } } };
}

/** The Monday of the phone's own week. */
export function currentWeekKey(now = Date.now()): string {
  const sinceMonday = (new Date(now).getDay() + 6) % 7;
  return rollCivilDays(localClock(now).date, -sinceMonday);
}

export const emptyWeekChallenge = (): WeekChallenge => ({
  weekKey: currentWeekKey(),
  earlySleepClaims: 0,
  claimed: false,
});

export const thisWeeks = (challenge: WeekChallenge): WeekChallenge =>
  challenge.weekKey === currentWeekKey() ? challenge : emptyWeekChallenge();

export const blankRuntime = (): TaskRuntimeState => ({
  date: "",
  recommendedIds: [],
  entries: {},
  provenBy: {},
  taskStreakDays: 0,
  lastClaimDate: null,
  weekChallenge: emptyWeekChallenge(),
  evidenceChain: emptyEvidenceChain(),
});

/** A new day: what was proved and never paid waits on, as many as one day pays; all else begins anew. */
export function turnDay(
  state: TaskRuntimeState,
  recommendedIds: readonly HomeTaskId[],
  limitOf: (id: HomeTaskId) => number,
): TaskRuntimeState {
  const date = utcDate();
  if (state.date === date) return state;
  const entries: TaskRuntimeState["entries"] = Object.fromEntries(
    HOME_TASK_IDS.flatMap((id) => {
      const waiting = entryOf(state, id).waiting.slice(-limitOf(id));
      return waiting.length ? [[id, { ...EMPTY_ENTRY, waiting }]] : [];
    }),
  );
  return {
    ...blankRuntime(),
    date,
    recommendedIds,
    entries,
    provenBy: state.provenBy,
    taskStreakDays: state.lastClaimDate === rollCivilDays(date, -1) ? state.taskStreakDays : 0,
    lastClaimDate: state.lastClaimDate,
    weekChallenge: thisWeeks(state.weekChallenge),
  };
}

/**
 * The server has paid more than this phone has claimed: another phone did, or its answer got lost on the way. That much
 * is proved and paid.
 */
export function settlePaid(state: TaskRuntimeState, id: HomeTaskId, paid: number, limit: number): TaskRuntimeState {
  const { claimsCount, evidenceCount, waiting } = entryOf(state, id);
  const elsewhere = paid - claimsCount;
  if (elsewhere <= 0) return state;
  const unproved = Math.max(0, elsewhere - waiting.length);
  return withEntry(state, id, {
    claimsCount: paid,
    evidenceCount: Math.min(limit, evidenceCount + unproved),
    waiting: waiting.slice(elsewhere),
  });
}

export const isWaiting = (state: TaskRuntimeState, id: HomeTaskId, proof: TaskProof): boolean =>
  entryOf(state, id).waiting.some(({ at }) => at === proof.at);

/** One proof is paid; nothing when it isn't there any more. */
export function payProof(state: TaskRuntimeState, id: HomeTaskId, proof: TaskProof): TaskRuntimeState {
  const { waiting, claimsCount } = entryOf(state, id);
  const at = waiting.findIndex((other) => other.at === proof.at);
  if (at < 0) return state;
  const next = { claimsCount: claimsCount + 1, inProgress: false, waiting: waiting.toSpliced(at, 1) };
  return {
    ...withEntry(state, id, next),
    taskStreakDays: streakWithClaim(state),
    lastClaimDate: state.date,
  };
}

/** How many days in a row there were claims, with one today. */
export function streakWithClaim({ lastClaimDate, date, taskStreakDays }: TaskRuntimeState): number {
  if (lastClaimDate === date) return taskStreakDays;
  return lastClaimDate === rollCivilDays(date, -1) ? taskStreakDays + 1 : 1;
}

function readProof(value: unknown): TaskProof | undefined {
  const { evidence, at } = asRecord(value) ?? {};
  const type = asText(asRecord(evidence)?.type);
  return type && asNumber(at) !== undefined ? { evidence: evidence as TaskEvidence, at: Number(at) } : undefined;
}

function readEntry(value: unknown): TaskEntry | undefined {
  const entry = asRecord(value);
  if (!entry) return undefined;
  const evidenceCount = asNumber(entry.evidenceCount) ?? 0;
  const claimsCount = asNumber(entry.claimsCount) ?? 0;
  return {
    inProgress: asFlag(entry.inProgress) ?? false,
    evidenceCount,
    claimsCount,
    soundSeconds: asNumber(entry.soundSeconds) ?? 0,
    waiting: asListOf(entry.waiting, readProof) ?? [],
  };
}

function readChain(value: unknown): EvidenceChain {
  const chain = asRecord(value);
  const steps = asRecord(chain?.steps) ?? {};
  const done = Object.fromEntries(CHAIN_STEP_ORDER.map((id) => [id, asFlag(steps[id]) ?? false]));
  return { steps: done as EvidenceChain["steps"], bonusClaimed: asFlag(chain?.bonusClaimed) ?? false };
}

const pick = <T>(value: unknown, read: (item: unknown) => T | undefined): Partial<Record<HomeTaskId, T>> =>
  Object.fromEntries(
    HOME_TASK_IDS.flatMap((id) => {
      const item = read(asRecord(value)?.[id]);
      return item === undefined ? [] : [[id, item]];
    }),
  );

export function readRuntime(value: unknown): TaskRuntimeState | undefined {
  const state = asRecord(value);
  const date = asText(state?.date);
  if (!state || date === undefined) return undefined;
  const week = asRecord(state.weekChallenge);
  const ids = (asArray(state.recommendedIds) ?? []).filter((id): id is HomeTaskId => isHomeTaskId(String(id)));
  return {
    date,
    recommendedIds: ids,
    entries: pick(state.entries, readEntry),
    provenBy: pick(state.provenBy, asText),
    taskStreakDays: asNumber(state.taskStreakDays) ?? 0,
    lastClaimDate: asText(state.lastClaimDate) ?? null,
    weekChallenge: {
      weekKey: asText(week?.weekKey) ?? "",
      earlySleepClaims: asNumber(week?.earlySleepClaims) ?? 0,
      claimed: asFlag(week?.claimed) ?? false,
    },
    evidenceChain: readChain(state.evidenceChain),
  };
}
