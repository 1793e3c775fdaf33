import { civilDaysBetween, rollCivilDays, shanghaiClock } from "@/core/time";
import type {
  CbtiDiaryEntry,
  CbtiDiaryInput,
  CbtiNightEvent,
  CbtiPlan,
  CbtiSettlement,
} from "@/features/mind/cbti/types";
import { completionDayFrom, planDayIndex, planWeekIndex } from "@/features/user/planMode/planCalendar";
import { serverNow } from "../clock";
import type { Store } from "../store";

type Derived = "planDay" | "planWeek" | "pausedDaysTotal";
export type KeptPlan = Omit<CbtiPlan, Derived | "cycleId"> & { cycleId: number };

/** What a settlement starts from, and what it changes. */
export interface Terms
  extends Pick<
    KeptPlan,
    | "status"
    | "track"
    | "wakeAnchor"
    | "pendingWakeAnchor"
    | "pendingTrack"
    | "activeSinceDay"
    | "baselineBedTime"
    | "baselineTstMin"
    | "prescribedTibMin"
    | "earliestBedTime"
  > {
  /** The first week's time in bed: never more is prescribed. */
  baselineTibMin: number | null;
  baselineSe: number | null;
  /** After a long pause three nights are recorded anew, from this one on. */
  rebaselineFrom: string | null;
}

export interface Programme {
  plan: KeptPlan & Terms;
  /** The plan's pauses, each from the day on which it paused until the one on which it went on. */
  pauses: { from: string; to: string | null }[];
  statusBeforePause: "baseline" | "active";
  /** The gentle track was chosen, or is all that is safe. */
  staysGentle: boolean;
  /** Which of the plan's devices recorded the nights from a date on. */
  sources: { from: string; devices: CbtiPlan["devices"] }[];
}

/** Everything of one user that outlasts a plan. */
export interface Member {
  programme: Programme | null;
  consent: { version: string; givenAt: string; withdrawnAt: string | null } | null;
  lastExit: { exitedOn: string; reason: string } | null;
  modeKillSwitch: boolean;
}

export interface Settled {
  settlement: CbtiSettlement & { cycleId: number };
  how: "baseline" | "rebaseline" | "week";
  before: Terms;
  after: Partial<Terms>;
}

const NOBODY: Member = { programme: null, consent: null, lastExit: null, modeKillSwitch: false };
const KINDS = { diary: "cbtiDiary", events: "cbtiEvent", settled: "cbtiSettled" } as const;

export const readMember = (store: Store, user: string): Member => store.get<Member>("cbti", user) ?? NOBODY;
export const saveMember = (store: Store, user: string, member: Member): void => store.set("cbti", user, member);
export const todayOf = (store: Store): string => shanghaiClock(serverNow(store)).date;

/** Every change of a plan has a number of its own, by which a phone shows what it knows. */
export function savePlan(store: Store, user: string, programme: Programme, change: Partial<Programme["plan"]>) {
  const plan = { ...programme.plan, ...change, version: programme.plan.version + 1 };
  const next = { ...programme, plan };
  saveMember(store, user, { ...readMember(store, user), programme: next });
  return next;
}

const pausedUntil = ({ pauses }: Pick<Programme, "pauses">, date: string): number =>
  pauses.reduce((days, { from, to }) => {
    const end = to === null || to > date ? date : to;
    return days + Math.max(0, civilDaysBetween(from, end));
  }, 0);

export const planDayOn = (programme: Programme, date: string): number =>
  planDayIndex(programme.plan.startDate, date, pausedUntil(programme, date));

export const dateOfPlanDay = ({ plan, pauses }: Programme, day: number): string =>
  pauses.reduce(
    (date, { from, to }) => (to && date > from ? rollCivilDays(date, civilDaysBetween(from, to)) : date),
    rollCivilDays(plan.startDate, day - 1),
  );

/** Whether a night was slept while the plan was paused. */
export const isPausedNight = ({ pauses }: Programme, nightDate: string): boolean =>
  pauses.some(({ from, to }) => nightDate > from && (to === null || nightDate <= to));

/** The plan as the phone gets it. */
export function planFor(programme: Programme, today: string): CbtiPlan {
  const { baselineTibMin: _, baselineSe: __, rebaselineFrom: ___, ...plan } = programme.plan;
  const planDay = planDayOn(programme, today);
  return { ...plan, planDay, planWeek: planWeekIndex(planDay), pausedDaysTotal: pausedUntil(programme, today) };
}

/** The six weeks end by themselves. */
export function advance(store: Store, user: string): Programme | null {
  const { programme } = readMember(store, user);
  if (programme?.plan.status !== "active") return programme;
  const { activeSinceDay, pendingWakeAnchor, wakeAnchor } = programme.plan;
  const isOver = planDayOn(programme, todayOf(store)) >= completionDayFrom(activeSinceDay ?? 7);
  if (!isOver) return programme;
  const end = { status: "completed", wakeAnchor: pendingWakeAnchor ?? wakeAnchor, pendingWakeAnchor: null } as const;
  return savePlan(store, user, programme, end);
}

const cycleKey = (user: string, { planId, cycleId }: Pick<KeptPlan, "planId" | "cycleId">) =>
  `${user}:${planId}:${String(cycleId).padStart(3, "0")}:`;

const valuesOf = <T>(store: Store, kind: string, prefix: string) =>
  store.list<T>(kind, prefix).map(({ value }) => value);

type Kept = CbtiDiaryEntry & CbtiDiaryInput;
export const diaryOf = (store: Store, user: string, { plan }: Programme): Kept[] =>
  valuesOf(store, KINDS.diary, cycleKey(user, plan));
export const diaryNight = (store: Store, user: string, { plan }: Programme, nightDate: string): Kept | undefined =>
  store.get(KINDS.diary, cycleKey(user, plan) + nightDate);
export const saveDiary = (store: Store, user: string, { plan }: Programme, entry: Kept): void =>
  store.set(KINDS.diary, cycleKey(user, plan) + entry.nightDate, entry);

export const eventsOf = (store: Store, user: string, { plan }: Programme): CbtiNightEvent[] =>
  valuesOf(store, KINDS.events, cycleKey(user, plan));
/** False for one that is known already. */
export function saveEvent(store: Store, user: string, { plan }: Programme, event: CbtiNightEvent): boolean {
  const key = cycleKey(user, plan) + event.eventId;
  if (store.get(KINDS.events, key)) return false;
  store.set(KINDS.events, key, event);
  return true;
}

const settledKey = (settlement: CbtiSettlement) => `${String(settlement.planDay).padStart(4, "0")}:${settlement.kind}`;
/** The settlements by plan day. */
export const settledOf = (store: Store, user: string, plan: Pick<KeptPlan, "planId" | "cycleId">): Settled[] =>
  valuesOf(store, KINDS.settled, cycleKey(user, plan));
export const saveSettled = (store: Store, user: string, { plan }: Programme, settled: Settled): void =>
  store.set(KINDS.settled, cycleKey(user, plan) + settledKey(settled.settlement), settled);

/** All that was recorded for the programme, at the end of the consent or of the account. */
export function removeHealthData(store: Store, user: string): void {
  for (const kind of Object.values(KINDS)) store.removeAll(kind, `${user}:`);
}
