/*
 * Keeps a short stored history of consultation events and counts it up. Logged events gather in
 * `unsaved`, and the first of a batch starts the timer that appends them to the stored list.
 * Reading joins the stored list with what is still unsaved, so it need not wait for that timer.
 * Writing and reading share `add`, which keeps the order and cuts both to the same length.
 */
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { kv } from "@/platform/kv";

/** What a turn of the conversation did, and never what was said in it. */
export interface ConsultAnalyticsEvent {
  name: string;
  at: string;
  sessionId?: string;
  phase?: string;
  clarifyRound?: number;
  usedFallback?: boolean;
  optionAnswer?: boolean;
  usedApi?: boolean;
  preferredMode?: string;
  outcome?: string;
  routeSource?: string;
  semanticFallbackReason?: string;
  elapsedMs?: number;
}

/**
 * The oldest go first: 60 stored events and a batch of 3 leave the last 57 and the 3 new ones.
 */
const KEEP = 60;
const SAVE_DELAY_MS = 250;

const events = createStoredState<ConsultAnalyticsEvent[]>({
  key: "@velmo_consult_analytics:v1",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) =>
    asListOf(stored, (event) => (asText(asRecord(event)?.name) ? (event as ConsultAnalyticsEvent) : undefined)),
});

let unsaved: ConsultAnalyticsEvent[] = [];

const add = (batch: readonly ConsultAnalyticsEvent[]) => (list: readonly ConsultAnalyticsEvent[]) =>
  [...list, ...batch].slice(-KEEP);

/** Events of a short while are written together; those of an account that has left are not written at all. */
export function logConsultAnalytics(event: Omit<ConsultAnalyticsEvent, "at">): void {
  // An empty list means that no timer is running. This has to be asked before the push below, or
  // no batch would ever start one.
  if (!unsaved.length) {
    const scope = captureMemoryScope();
    setTimeout(() => {
      const batch = unsaved;
      // Emptied before the write begins, so that an event logged meanwhile opens a batch with its
      // own timer.
      unsaved = [];
      if (isMemoryScopeCurrent(scope)) void events.change(add(batch));
    }, SAVE_DELAY_MS);
  }
  unsaved.push({ ...event, at: new Date().toISOString() });
}

/** The events for diagnostics; no screen shows them. */
export const readConsultAnalytics = async (): Promise<ConsultAnalyticsEvent[]> => add(unsaved)(await events.load());

export function summarizeConsultAnalytics(list: readonly ConsultAnalyticsEvent[]) {
  const named = (name: string) => list.filter((event) => event.name === name);
  const turns = named("consult_turn");
  // With 3 tapped and 1 typed answer the ratio is 3 / 4 = 0.75. With neither, the divisor falls
  // back to 1 and gives 0 instead of NaN.
  const optionAnswerCount = named("consult_option_answer").length;
  const freeTextAnswerCount = named("consult_free_text_answer").length;
  const phaseCounts: Record<string, number> = {};
  // A turn without a phase is left out here but still counts as a turn, so the phases may add up
  // to less than `turnCount`.
  for (const { phase } of turns) if (phase) phaseCounts[phase] = (phaseCounts[phase] ?? 0) + 1;
  return {
    turnCount: turns.length,
    optionAnswerCount,
    freeTextAnswerCount,
    optionAnswerRatio: optionAnswerCount / (optionAnswerCount + freeTextAnswerCount || 1),
    closedSessions: named("consult_session_closed").length,
    fallbackTurns: turns.filter(({ usedFallback }) => usedFallback).length,
    apiTurns: turns.filter(({ usedApi }) => usedApi).length,
    phaseCounts,
  };
}
