import { energyDay, taskDay } from "@/core/days";
import { localClock, rollCivilDays } from "@/core/time";
import { emptyEvidenceChain } from "./evidenceChain";
import type { HomeTaskId, TaskEntry, TaskProof, TaskRuntimeState, WeekChallenge } from "./types";

const EMPTY_ENTRY: TaskEntry = {
  inProgress: false,
  evidenceCount: 0,
  provedOn: "",
  claimsCount: 0,
  claimedOn: "",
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

const emptyWeekChallenge = (): WeekChallenge => ({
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
  const date = taskDay();
  if (state.date === date) return state;
  const entries = Object.entries(state.entries).map(([id, entry]) => {
    const waiting = entry.waiting.slice(-limitOf(id as HomeTaskId));
    return [id, { ...entry, inProgress: false, soundSeconds: 0, waiting }];
  });
  return {
    ...blankRuntime(),
    date,
    recommendedIds,
    entries: Object.fromEntries(entries),
    provenBy: state.provenBy,
    taskStreakDays: state.taskStreakDays,
    lastClaimDate: state.lastClaimDate,
    weekChallenge: thisWeeks(state.weekChallenge),
  };
}

/** The day whose limit a proof falls under: one of the calendar, but of sound that which the player counts. */
export const proofDay = (id: HomeTaskId): string => (id === "sound_listen" ? taskDay() : energyDay());
export const proofsToday = (state: TaskRuntimeState, id: HomeTaskId): number => {
  const { evidenceCount, provedOn } = entryOf(state, id);
  return provedOn === proofDay(id) ? evidenceCount : 0;
};

export const claimsOn = ({ claimedOn, claimsCount }: TaskEntry, day: string): number =>
  claimedOn === day ? claimsCount : 0;

/** The phone asks for the proof's reward; until it hears more, it can't know whether that was paid. */
export function askFor(state: TaskRuntimeState, id: HomeTaskId, proof: TaskProof, day: string): TaskRuntimeState {
  const waiting = entryOf(state, id).waiting.map((other) =>
    other.at === proof.at ? { ...other, askedOn: day } : other,
  );
  return withEntry(state, id, { waiting });
}

/** One proof has been paid. */
export function payProof(state: TaskRuntimeState, id: HomeTaskId, proof: TaskProof, day: string): TaskRuntimeState {
  const entry = entryOf(state, id);
  const waiting = entry.waiting.filter(({ at }) => at !== proof.at);
  if (waiting.length === entry.waiting.length) return state;
  return withEntry(state, id, { claimsCount: claimsOn(entry, day) + 1, claimedOn: day, inProgress: false, waiting });
}

/** How often a task was paid on one day. */
export interface Payments {
  id: HomeTaskId;
  day: string;
  paid: number;
  lastNight?: string;
}

/** Last night's check-in and measurements are known to all phones of an account. */
const isSeenByAllPhones = (id: HomeTaskId) => id === "morning_report_checkin" || id === "ring_sync";

/** More was paid than this phone knows of: an answer got lost on its way, or another phone has claimed the same night. */
export function settlePaid(state: TaskRuntimeState, { id, day, paid, lastNight }: Payments): TaskRuntimeState {
  const entry = entryOf(state, id);
  const known = claimsOn(entry, day);
  if (paid <= known && !entry.waiting.some(({ askedOn }) => askedOn === day)) return state;
  let unknown = Math.max(0, paid - known);
  const waiting: TaskProof[] = [];
  for (const proof of entry.waiting) {
    const isAsked = proof.askedOn === day;
    if (unknown > 0 && (isAsked || isSeenByAllPhones(id))) unknown -= 1;
    else waiting.push(isAsked ? { evidence: proof.evidence, at: proof.at } : proof);
  }
  const next = withEntry(state, id, { claimsCount: Math.max(paid, known), claimedOn: day, waiting });
  const isNightPaid = unknown > 0 && lastNight !== undefined && isSeenByAllPhones(id);
  return isNightPaid ? { ...next, provenBy: { ...next.provenBy, [id]: lastNight } } : next;
}

/** How many days in a row there were claims, with one on this day. */
export function streakWithClaim({ lastClaimDate, taskStreakDays }: TaskRuntimeState, day: string): number {
  if (lastClaimDate === day) return taskStreakDays;
  return lastClaimDate === rollCivilDays(day, -1) ? taskStreakDays + 1 : 1;
}
