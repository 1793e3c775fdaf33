/*
 * Fills the fact ledger from what other stores already hold: persona, profile, recent nights and
 * memories. A stored version number tells whether the first three were done; it is written last,
 * so a run that fails halfway repeats them at the next call. The memory scope is taken once at the
 * start and checked again between the steps, as each wait gives it time to change.
 */
import { asNumber } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { answersOf } from "@/features/nights/sleep/checkInAnswers";
import { getRecentSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepNight } from "@/features/nights/sleep/types";
import { personaFacts } from "@/features/user/profile/personaFacts";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import { loadUserProfile } from "@/features/user/profile/profileStore";
import { isDomainReadable } from "@/features/user/sync/domains";
import { kv } from "@/platform/kv";
import { emitFactFromMemory } from "../memoryFacts";
import { assertMemoryScope, captureMemoryScope } from "../memoryScope";
import { loadMemoryStore } from "../memoryStore";
import { emitFactsFromCheckIn } from "./checkInFacts";
import { emitFactsFromProfile, emitUserFacts } from "./emitUserFacts";
import { openedFactDb } from "./ledgerState";
import { emitFactsFromSleepNight } from "./nightFacts";
import { loadUserFactLedger } from "./userFactLedger";

const CURRENT_VERSION = 3;
const RECENT_NIGHTS = 30;
const SOURCES = ["persona", "profile", "sleep_nights"] as const;

const version = createStoredState<number>({
  key: "@velmo_user_facts_backfill_v",
  storage: kv,
  follows: "account",
  // Zero stands for an account that was never filled, which makes the next run read the older
  // sources.
  empty: () => 0,
  decode: asNumber,
});

async function fillFromPersonaAndProfile(scope: number): Promise<void> {
  const [persona, profile] = await Promise.all([loadSleepPersona(), loadUserProfile()]);
  assertMemoryScope(scope);
  if (persona?.completedAt) await emitUserFacts(personaFacts(persona));
  assertMemoryScope(scope);
  await emitFactsFromProfile(profile);
}

/**
 * Only a check-in with a time, a mood and a bedtime adds answer facts; other nights give their own
 * facts alone.
 */
async function fillFromNight(night: SleepNight, scope: number): Promise<void> {
  assertMemoryScope(scope);
  await emitFactsFromSleepNight(night);
  assertMemoryScope(scope);
  const answers = answersOf(night);
  if (!night.checkInAt || answers.mood === undefined || !answers.bedtimeBucket) return;
  const tags = answers.tags ?? night.attributionTags ?? [];
  await emitFactsFromCheckIn({ ...answers, tags }, night.nightDate);
}

async function fillFromMemories(scope: number): Promise<void> {
  for (const memory of await loadMemoryStore()) await emitFactFromMemory(memory, scope);
}

async function backfill(): Promise<void> {
  const scope = captureMemoryScope();
  await loadUserFactLedger(scope);
  // Facts that end with the app must be found again at each start.
  const isDurable = openedFactDb()?.isDurable ?? false;
  // A ledger in memory counts as version 0 every time, and no version is written for it below.
  const done = isDurable ? await version.load() : 0;
  assertMemoryScope(scope);
  // Stops before any fact is told, so that an unread version isn't taken for 0.
  if (isDurable && !version.isLoaded()) throw new Error("backfill_version_unreadable");
  if (done < 1) {
    // A source that can't be read now would be left out for good.
    const areReadable = await Promise.all(SOURCES.map(isDomainReadable));
    if (!areReadable.every(Boolean)) throw new Error("backfill_source_unreadable");
    await fillFromPersonaAndProfile(scope);
    // One after the other, so the scope is checked before each night is written.
    for (const night of getRecentSleepNights(RECENT_NIGHTS)) await fillFromNight(night, scope);
  }
  // The memories are looked through at every start: the app may have ended between a memory and its fact.
  await fillFromMemories(scope);
  assertMemoryScope(scope);
  // Stored versions 1 and 2 skip the older sources above and are only raised to 3 here.
  if (isDurable && done < CURRENT_VERSION) await version.change(() => CURRENT_VERSION);
}

let running: Promise<void> | undefined;

/** Tells the ledger, once for each account, what was known before there was one. Starts again where it failed. */
export function backfillFromLegacyStores(): Promise<void> {
  // Calls made during a run share its promise and its failure. It is cleared either way, so a
  // later call starts a new run.
  running ??= backfill().finally(() => {
    running = undefined;
  });
  return running;
}

/**
 * Waits for a run to end but hides its failure, which goes to those who called for the backfill.
 */
export async function drainFactBackfill(): Promise<void> {
  await running?.catch(() => undefined);
}
