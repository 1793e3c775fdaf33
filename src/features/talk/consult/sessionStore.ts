import { useEffect, useState } from "react";
import { createEmitter } from "@/core/emitter";
import { subscribeMinutes } from "@/core/minutes";
import { asRecord } from "@/core/read";
import { createStoredState, type TextStorage } from "@/core/storedState";
import { assertMemoryScope, captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { subscribeMemories } from "@/features/mind/memory/memoryState";
import { getMemoryContextCutoff, loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { kv } from "@/platform/kv";
import type { ConsultSession } from "./consultTypes";
import { createGuardedChange } from "./guardedChange";
import { type ConsultStep, progressStepForPhase } from "./phases";
import { readConsultSession } from "./readSession";
import { isConsultSessionExpired } from "./session";

interface Cases {
  /** The case that takes turns; a closed one stays until the next begins. */
  current: ConsultSession | null;
  /** The case that was set aside, to be taken up again. */
  paused: ConsultSession | null;
}

const SINGLE_CASE_KEY = "@velmo_consult_session_v3";

/** Early versions kept one case, under a key of its own. */
const storage: TextStorage = {
  getItem: async (key) => (await kv.getItem(key)) ?? kv.getItem(SINGLE_CASE_KEY),
  setItem: (key, text) => kv.setItem(key, text),
  removeItem: (key) => kv.removeItem(key),
};

function readCases(stored: unknown): Cases | undefined {
  const cases = asRecord(stored);
  if (!cases) return undefined;
  if ("sessionId" in cases) return { current: readConsultSession(cases), paused: null };
  return { current: readConsultSession(cases.current), paused: readConsultSession(cases.paused) };
}

const cases = createStoredState<Cases>({
  key: "@velmo_consult_session_v4",
  storage,
  follows: "account",
  empty: () => ({ current: null, paused: null }),
  decode: readCases,
});

/** Raised by every change that holds, so that a turn notices whatever happened beside it. */
let revision = 0;
export const getConsultSessionRevision = (): number => revision;
cases.subscribe(() => {
  if (!cases.isLoaded()) revision += 1;
});

/** A case lives for a day, and not beyond the moment when the user took back what Velmo knows. */
const ifAlive = (session: ConsultSession | null): ConsultSession | null =>
  session && Date.parse(session.lastTurnAt) > getMemoryContextCutoff() && !isConsultSessionExpired(session)
    ? session
    : null;

export const getConsultSessionSync = (): ConsultSession | null => ifAlive(cases.get().current);
export const getPausedConsultSessionSync = (): ConsultSession | null => ifAlive(cases.get().paused);

export async function loadConsultSession(): Promise<ConsultSession | null> {
  const scope = captureMemoryScope();
  await loadMemoryStore();
  assertMemoryScope(scope);
  await cases.load();
  return isMemoryScopeCurrent(scope) ? getConsultSessionSync() : null;
}

const changeStored = createGuardedChange(cases, { load: loadConsultSession, onCommit: () => (revision += 1) });
const change = (update: (alive: Cases) => Cases | undefined, isCurrent?: () => boolean, mayWait?: boolean) =>
  changeStored(
    ({ current, paused }) => update({ current: ifAlive(current), paused: ifAlive(paused) }),
    isCurrent,
    mayWait,
  );

const forgotten = createEmitter();
/** Hears of a consultation that ended because the user took back something that Velmo knows. */
export const subscribeForgottenCases = forgotten.subscribe;

const holdsForgotten = ({ current, paused }: Cases) =>
  [current, paused].some(
    (session) => session && session.status !== "closed" && !isConsultSessionExpired(session) && !ifAlive(session),
  );

subscribeMemories(() => {
  if (!holdsForgotten(cases.get())) return;
  const withoutThem = (known: Cases) =>
    holdsForgotten(known) ? { current: ifAlive(known.current), paused: ifAlive(known.paused) } : undefined;
  void changeStored(withoutThem, undefined, true).then(
    (isDone) => isDone && forgotten.emit(),
    () => undefined,
  );
});

const asPaused = (session: ConsultSession): ConsultSession => ({ ...session, status: "paused" });

interface SaveOptions {
  /** An active case that the saved one replaces is set aside. */
  parkCurrent?: boolean;
  /** The saved case was the paused one: it is paused no more. */
  consumePaused?: boolean;
  /** A full phone ends no consultation: the case stays in memory until it can be written. */
  mayWait?: boolean;
  isCurrent?: () => boolean;
}

/** Answers whether the case was saved; null removes both cases. */
export const saveConsultSession = (
  session: ConsultSession | null,
  { parkCurrent, consumePaused, mayWait, isCurrent }: SaveOptions = {},
): Promise<boolean> =>
  change(
    ({ current, paused }) => {
      if (!session) return { current: null, paused: null };
      if (parkCurrent && current?.status === "active" && current.sessionId !== session.sessionId) {
        return { current: session, paused: asPaused(current) };
      }
      const isConsumed = consumePaused && paused?.sessionId === session.sessionId;
      return { current: session, paused: isConsumed ? null : paused };
    },
    isCurrent,
    mayWait,
  );

/** Sets the active case aside, with `guard` only that one; answers the paused case. */
export async function pauseConsultSession(guard?: {
  sessionId: string;
  isCurrent: () => boolean;
}): Promise<ConsultSession | null> {
  const isDone = await change(({ current, paused }) => {
    const active = current?.status === "active" ? current : null;
    if (guard && active?.sessionId !== guard.sessionId) return undefined;
    return active ? { current: null, paused: asPaused(active) } : { current, paused };
  }, guard?.isCurrent);
  return isDone ? getPausedConsultSessionSync() : null;
}

/** Takes the paused case up again, in the place of an active one; answers the case that is active then. */
export async function resumeConsultSession(
  sessionId?: string,
  isCurrent?: () => boolean,
): Promise<ConsultSession | null> {
  const isWanted = (session: ConsultSession | null) => !sessionId || session?.sessionId === sessionId;
  const isDone = await change(({ current, paused }) => {
    if (!paused || !isWanted(paused)) return { current, paused };
    return {
      current: { ...paused, status: "active", lastTurnAt: new Date().toISOString() },
      paused: current?.status === "active" ? asPaused(current) : null,
    };
  }, isCurrent);
  const current = getConsultSessionSync();
  return isDone && current?.status === "active" && isWanted(current) ? current : null;
}

export const subscribeConsultSession = (listener: (current: ConsultSession | null) => void): (() => void) =>
  cases.subscribe(() => listener(getConsultSessionSync()));

export interface ConsultView {
  session: ConsultSession | null;
  pausedSession: ConsultSession | null;
  isActive: boolean;
  /** The step of an active case, for the strip above the conversation. */
  activeProgressStep: ConsultStep | null;
}

const readView = () => ({ session: getConsultSessionSync(), pausedSession: getPausedConsultSessionSync() });
type Shown = ReturnType<typeof readView>;
const keepIfSame = (shown: Shown, now: Shown) =>
  shown.session === now.session && shown.pausedSession === now.pausedSession ? shown : now;

export function useConsultSession(): ConsultView {
  const [{ session, pausedSession }, setView] = useState(readView);
  useEffect(() => {
    let isShown = true;
    const refresh = () => {
      if (isShown) setView((shown) => keepIfSame(shown, readView()));
    };
    // A screen that stays open for days must not offer the answers of a case that is over.
    const leave = [subscribeConsultSession(refresh), subscribeMinutes(refresh)];
    loadConsultSession().then(refresh, refresh);
    return () => {
      isShown = false;
      for (const end of leave) end();
    };
  }, []);
  const isActive = session?.status === "active";
  const step = session?.pendingQuestion ? 2 : progressStepForPhase(session?.phase ?? "");
  return { session, pausedSession, isActive, activeProgressStep: isActive ? step : null };
}
