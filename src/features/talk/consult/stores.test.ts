/*
 * Runs the case store, the summary store and the analytics log against a simulated phone, so that
 * loading, saving and failing go through the app's own storage layer. A test calls openPhone with
 * the texts that the disk should hold, works with the stores that it returns, and compares what
 * they answer with what was written. Only types are imported up here, because the stores keep
 * state in their modules and have to be loaded anew for each phone.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { ConsultSession } from "./consultTypes";
import type { ConsultSummary } from "./summaryStore";

const KEY = "@velmo_consult_session_v4";
const HOUR = 3_600_000;
const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString();
/**
 * Alive unless told otherwise: the last turn was an hour ago, well within the day. Pass lastTurnAt
 * or status to change that.
 */
const caseOf = (sessionId: string, more: Partial<ConsultSession> = {}): ConsultSession => ({
  sessionId,
  status: "active",
  phase: "clarify",
  chiefComplaint: "早醒",
  caseSummary: "早醒",
  topicLabel: "早醒",
  facts: [],
  pendingQuestion: null,
  clarifyRound: 0,
  turns: [],
  openedAt: ago(2),
  lastTurnAt: ago(1),
  disclaimerShown: false,
  ...more,
});

async function openPhone(stored: Record<string, unknown> = {}) {
  const texts = Object.entries(stored).map(([key, value]): [string, string] => [key, JSON.stringify(value)]);
  // The disk is filled first and the modules are reset before they are imported, so no loaded
  // cases, revision or cutoff kept in a module carry over from the phone of an earlier test.
  Object.assign(globalThis, { phoneDisk: new Map([["velmo-kv", new Map(texts)]]) });
  vi.resetModules();
  const [sessions, summaries, memory, { phone }, { kv }] = await Promise.all([
    import("./sessionStore"),
    import("./summaryStore"),
    import("@/features/mind/memory/memoryOperations"),
    import("@simulator/phone"),
    import("@/platform/kv"),
  ]);
  // Read through the public getters, which hide expired cases and those that the user took back.
  const standing = () => [sessions.getConsultSessionSync(), sessions.getPausedConsultSessionSync()];
  return {
    ...sessions,
    ...summaries,
    ...memory,
    storage: phone.storage.faults,
    // Reads the disk and not the store's memory, so a test can tell a change that was written from
    // one that was only shown. Null means nothing was written under the new key.
    stored: async () => JSON.parse((await kv.getItem(KEY)) ?? "null"),
    // The current case comes first, then the paused one; undefined marks an empty place.
    ids: () => standing().map((session) => session?.sessionId),
  };
}

const silenced = vi.spyOn(console, "warn").mockImplementation(() => {});
beforeEach(() => silenced.mockClear());
afterEach(() => vi.useRealTimers());

describe("the stored cases", () => {
  it("take over the single case of an early version", async () => {
    const old = caseOf("old");
    const phone = await openPhone({ "@velmo_consult_session_v3": old });
    expect(await phone.loadConsultSession()).toEqual(old);
    // Pausing makes the first write, and it goes to the new key in the shape with two places; the
    // old key is only read.
    await phone.pauseConsultSession();
    expect(await phone.stored()).toEqual({ current: null, paused: { ...old, status: "paused" } });
  });

  it("show no case of yesterday, none that the user took back, and none that is broken", async () => {
    // Twenty-five hours is one too many for the current case, and the paused record holds nothing
    // that makes a session.
    const phone = await openPhone({ [KEY]: { current: caseOf("a", { lastTurnAt: ago(25) }), paused: { x: 1 } } });
    expect(await phone.loadConsultSession()).toBeNull();
    await phone.saveConsultSession(caseOf("b"));
    expect(phone.ids()).toEqual(["b", undefined]);
    // Case b is only an hour old, so it isn't expiry but the cutoff for taken-back memories that
    // hides it.
    await phone.clearAllMemories();
    expect(phone.ids()).toEqual([undefined, undefined]);
  });

  it("change places when one is taken up again, and answer only what was asked for", async () => {
    const phone = await openPhone();
    await phone.saveConsultSession(caseOf("a"));
    // Without parkCurrent, b would simply replace a, and a would be lost.
    await phone.saveConsultSession(caseOf("b"), { parkCurrent: true });
    expect(phone.ids()).toEqual(["b", "a"]);
    // No paused case has this id, so both stay where they are; the answer is null because the
    // active b isn't the one asked for.
    expect(await phone.resumeConsultSession("c")).toBeNull();
    expect(await phone.resumeConsultSession("a")).toMatchObject({ sessionId: "a", status: "active" });
    expect(phone.ids()).toEqual(["a", "b"]);
    // The guard names b while a is active, so the update gives up and nothing moves.
    expect(await phone.pauseConsultSession({ sessionId: "b", isCurrent: () => true })).toBeNull();
    // Saving b over a without parkCurrent drops a, and consumePaused empties the place where b was
    // waiting. The closed b still shows as the current case.
    await phone.saveConsultSession(caseOf("b", { status: "closed" }), { consumePaused: true });
    expect(phone.ids()).toEqual(["b", undefined]);
  });

  it("take back what an overtaken turn was writing", async () => {
    const phone = await openPhone();
    await phone.saveConsultSession(caseOf("a"));
    const revision = phone.getConsultSessionRevision();
    let asked = 0;
    // Answers true the first time and false from the second on, like a turn that is overtaken
    // while its save is under way.
    const isCurrent = () => ++asked < 2;
    expect(await phone.saveConsultSession(caseOf("b"), { isCurrent })).toBe(false);
    // Both memory and disk must be back at a, and the revision must not move, or other turns would
    // take the undone save for a change.
    expect([phone.ids(), (await phone.stored()).current.sessionId]).toEqual([["a", undefined], "a"]);
    expect(phone.getConsultSessionRevision()).toBe(revision);
  });

  it("are lost neither by a failed read nor by a failed write", async () => {
    const phone = await openPhone({ [KEY]: { current: caseOf("a"), paused: null } });
    phone.storage.reads = true;
    await expect(phone.loadConsultSession()).rejects.toThrow();
    // A save loads first, so a failed read has to stop it; writing b over cases that couldn't be
    // read would lose a.
    await expect(phone.saveConsultSession(caseOf("b"))).rejects.toThrow();
    phone.storage.reads = false;
    expect(await phone.loadConsultSession()).toMatchObject({ sessionId: "a" });
    phone.storage.writes = true;
    await expect(phone.pauseConsultSession()).rejects.toThrow("consult_storage_failed");
    // The failed write was undone in memory too, so a is still current and a second try can pause
    // it.
    expect(phone.ids()).toEqual(["a", undefined]);
    phone.storage.writes = false;
    expect(await phone.pauseConsultSession()).toMatchObject({ sessionId: "a" });
  });
});

describe("the summaries", () => {
  // closedAt lies index hours after the epoch, so a higher index is a newer summary.
  const summaryOf = (index: number): ConsultSummary => ({
    id: `summary_${index}`,
    sessionId: String(index),
    topicLabel: "早醒",
    heardSummary: "",
    mechanisms: [],
    planTonight: [],
    planThisWeek: [],
    collectedSlots: [],
    closedAt: new Date(index * HOUR).toISOString(),
  });

  it("are the last twenty cases, the newest first", async () => {
    const phone = await openPhone();
    for (let index = 1; index <= 21; index++) await phone.saveConsultSummary(summaryOf(index));
    // Of 21 saves, number 1 has already dropped out. Saving 5 again moves it to the front without
    // a duplicate, which leaves 5, 21, 20 and so on down to 2.
    await phone.saveConsultSummary({ ...summaryOf(5), topicLabel: "又一次" });
    const list = await phone.getConsultSummariesForSync();
    expect([list.length, list[0]?.topicLabel, list[1]?.sessionId, list.at(-1)?.sessionId]).toEqual([
      20,
      "又一次",
      "21",
      "2",
    ]);
    const { split, unite } = phone.consultSummaryMergeShape;
    expect(unite(split([summaryOf(1), summaryOf(3), summaryOf(2)])).map(({ id }) => id)).toEqual([
      "summary_3",
      "summary_2",
      "summary_1",
    ]);
  });

  it("take only what can be read from the cloud", async () => {
    const phone = await openPhone();
    // Data that isn't a list changes nothing. In the next call the numeric sessionId is refused,
    // while "x" is kept with its gaps filled.
    await phone.applyConsultSummariesFromSync({ not: "a list" });
    await phone.applyConsultSummariesFromSync([summaryOf(1), { sessionId: 3 }, { sessionId: "x", planTonight: 7 }]);
    expect(await phone.getConsultSummariesForSync()).toMatchObject([
      { sessionId: "1" },
      { sessionId: "x", topicLabel: "本次咨询", planTonight: ["7"], mechanisms: [] },
    ]);
  });
});

it("writes a burst of events once and keeps the newest sixty", async () => {
  await openPhone();
  const { logConsultAnalytics, readConsultAnalytics, summarizeConsultAnalytics } = await import("./analytics");
  const { kv } = await import("@/platform/kv");
  const write = vi.spyOn(kv, "setItem");
  // The clock is faked only after the phone is open but before the first event, so the delayed
  // write waits on the fake timer.
  vi.useFakeTimers();
  for (let index = 0; index < 61; index++) {
    logConsultAnalytics({ name: index % 3 ? "consult_turn" : "consult_option_answer", phase: "clarify" });
  }
  await vi.advanceTimersByTimeAsync(300);
  expect(write).toHaveBeenCalledTimes(1);
  const events = await readConsultAnalytics();
  expect(events).toHaveLength(60);
  // Indexes 0 to 60 give 21 option answers and 40 turns. The one event dropped is index 0, an
  // option answer, so all 40 turns remain; phaseCounts shows 40 as well, although the option
  // answers carry the same phase.
  expect(summarizeConsultAnalytics(events)).toMatchObject({
    turnCount: 40,
    optionAnswerRatio: 1,
    phaseCounts: { clarify: 40 },
  });
});
