import { isAccountDataResetting } from "@/core/accountReset";
import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { getPerson } from "@/features/user/account/insightScope";
import { kv } from "@/platform/kv";
import { emitFactsFromPersona } from "./personaFacts";
import { createEmptyPersona, LABELS } from "./personaOptions";
import { defaultProfile } from "./profileStore";
import { SLEEP_TYPE_OPTIONS, type SleepPersona, type UserProfile } from "./types";

/** Answers outside the questionnaire's own options fall back to its first ones, so that every label exists. */
function readPersona(value: unknown): SleepPersona | undefined {
  const stored = asRecord(value);
  if (!stored) return undefined;
  const persona: Record<string, unknown> = { ...createEmptyPersona() };
  for (const [field, labels] of Object.entries(LABELS)) {
    if (Object.hasOwn(labels, asText(stored[field]) ?? "")) persona[field] = stored[field];
  }
  if (SLEEP_TYPE_OPTIONS.some((type) => type === stored.sleepType)) persona.sleepType = stored.sleepType;
  for (const field of ["nickname", "completedAt", "skippedAt"]) {
    if (asText(stored[field]) !== undefined) persona[field] = stored[field];
  }
  const timesSkipped = asNumber(stored.timesSkipped);
  return { ...(persona as unknown as SleepPersona), ...(timesSkipped && { timesSkipped }) };
}

export const sleepPersona = createStoredState<SleepPersona | null>({
  key: "@velmo_sleep_persona_v1",
  storage: kv,
  follows: "account",
  syncDomain: "persona",
  empty: () => null,
  decode: readPersona,
});

export const loadSleepPersona = (): Promise<SleepPersona | null> => sleepPersona.load();
export const drainSleepPersonaPersistence = () => sleepPersona.drain();
export const hasCompletedQuestionnaire = (value: SleepPersona | null | undefined): boolean =>
  Boolean(value?.completedAt);

/** The type that the user chose; "" while it is only the app's assumption. */
export const chosenSleepType = ({ sleepType }: Pick<UserProfile, "sleepType">, persona: SleepPersona | null): string =>
  hasCompletedQuestionnaire(persona) || sleepType !== defaultProfile.sleepType ? sleepType : "";

/** Whoever has put the questionnaire off so often finds it in the settings, and is left alone. */
const ASKED = 3;

/** Whoever put the questionnaire off isn't met with questions when he wakes up at night. */
export function mustAskWhoTheUserIs(value: SleepPersona | null): boolean {
  const { hour } = localClock();
  const isNight = hour >= 22 || hour < 6;
  const { skippedAt, timesSkipped = 0 } = value ?? {};
  return !hasCompletedQuestionnaire(value) && timesSkipped < ASKED && !(skippedAt && isNight);
}

async function change(update: (current: SleepPersona | null) => SleepPersona | null, push = true): Promise<void> {
  const generation = getPerson();
  // A pull outlives the login that began it; left out silently, its answers would count as taken over.
  const isStale = () => (push && generation !== getPerson()) || isAccountDataResetting();
  await sleepPersona.load();
  if (isStale()) return;
  const known = sleepPersona.get();
  const isStored = await sleepPersona.change(update, { push });
  if (isStale()) return;
  if (!isStored) throw new Error("persona not stored");
  const saved = sleepPersona.get();
  // Answers that nobody gave are no facts. Pulled again at every start, old ones must not talk over what the user has changed elsewhere since.
  if (saved && hasCompletedQuestionnaire(saved) && (push || saved !== known))
    void emitFactsFromPersona(saved).catch(() => undefined);
}

export const saveSleepPersona = (next: SleepPersona): Promise<void> => change(() => next);

/**
 * Notes that the questionnaire was put off: it opens again the next times the account comes in, unless it was completed
 * before.
 */
export function markQuestionnaireSkipped(): Promise<void> {
  const skippedAt = new Date().toISOString();
  return change((current) => {
    const persona = current ?? createEmptyPersona();
    return { ...persona, skippedAt, timesSkipped: (persona.timesSkipped ?? 0) + 1 };
  });
}

type Persona = SleepPersona | null;

/** A server copy without answers leaves the phone's as they are. */
export const applyPersonaFromSync = (pulled: unknown, join: (local: Persona, remote: Persona) => Persona) =>
  change((current) => {
    const remote = readPersona(pulled);
    return remote ? join(current, remote) : current;
  }, false);
