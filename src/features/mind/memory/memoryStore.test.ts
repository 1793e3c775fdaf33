/*
 * Runs the memory operations, their store, the retrieval and the facts together on a simulated
 * phone, from the call down to what lies on the disk. Before each test a new phone is opened with
 * a clock that moves only when told to. Opening it again without a new disk stands for a restart:
 * module state is gone, stored data is not. Some tests make storage or the database fail, or let
 * the account leave midway, to show that memories are neither lost nor mixed between accounts.
 */
import { databaseDisk } from "@tests/kits/database";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

// Vitest lifts this call above the imports, so the app's modules get the test database however
// early they load.
vi.mock("@/platform/database", () => import("@tests/kits/database"));
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});

/** Starts the app; without a new phone, on the disk that it was killed on. */
async function openPhone({ isNew = true } = {}) {
  // The disk hangs on globalThis because that survives resetModules; whatever modules hold in
  // variables does not.
  if (isNew) Object.assign(globalThis, { phoneDisk: new Map(), databases: undefined });
  // Has to come before the imports below, which then evaluate the modules anew, with an empty
  // state and a scope counted from the start. As they load into one registry, they share one
  // store.
  vi.resetModules();
  const [operations, store, scope, retrieval, facts, ledger, filters, { phone }, { kv }] = await Promise.all([
    import("./memoryOperations"),
    import("./memoryStore"),
    import("./memoryScope"),
    import("./memoryRetrieval"),
    import("./facts/factSwitch"),
    import("./facts/ledgerState"),
    import("./facts/factFilters"),
    import("@simulator/phone"),
    import("@/platform/kv"),
  ]);
  return {
    ...operations,
    ...store,
    ...scope,
    ...retrieval,
    ...facts,
    ...ledger,
    ...filters,
    storage: phone.storage,
    kv,
    texts: () => store.getMemoriesSync().map(({ text }) => text),
    // Reads the storage itself, so a test can tell what was written from what is merely shown.
    stored: async () => JSON.parse((await kv.getItem("@velmo_user_memory")) ?? "null"),
  };
}

/**
 * Tests assign a new phone here to restart, so helpers look it up when they run instead of keeping
 * it.
 */
let phone: Awaited<ReturnType<typeof openPhone>>;
const told = (text: string, salience = 0.8) => ({ text, kind: "fact", source: "user", salience }) as const;
const pattern = (text: string) => ({ text, kind: "pattern", source: "sleep", salience: 0.7 }) as const;
const HOUR = 3_600_000;
/**
 * Moves nothing but the date, and backwards too when the hours are negative.
 */
const later = (hours: number) => vi.setSystemTime(Date.now() + hours * HOUR);

beforeEach(async () => {
  // Only Date is faked: promises and real timers go on, so awaited storage calls still finish.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00:00+08:00") });
  phone = await openPhone();
});
// The database flag belongs to a module imported once for the whole file, so it must be put back
// or the next test would start with the database down. Clearing the spy forgets its calls but
// keeps the console quiet.
afterEach(() => {
  databaseDisk.isDatabaseDown = false;
  vi.useRealTimers();
  warn.mockClear();
});

describe("what the companion is told", () => {
  it("is kept once, and outlives a restart", async () => {
    // Both calls start before either has stored anything. They must still end in one memory, so
    // the second has to see the outcome of the first; the blanks around its text don't count.
    const [first, second] = await Promise.all([phone.addMemory(told("喜欢雨声")), phone.addMemory(told(" 喜欢雨声 "))]);
    expect(second).toBe(first);
    phone = await openPhone({ isNew: false });
    // Until the store has loaded, readers find no memories, even though the disk has one.
    expect(phone.getMemoriesSync()).toEqual([]);
    expect(await phone.loadMemoryStore()).toEqual([first]);
    later(1);
    // Said again with more weight, the memory keeps its id and takes the new salience.
    await phone.addMemory(told("喜欢雨声", 0.9));
    expect(phone.getMemoriesSync()).toMatchObject([{ id: first.id, salience: 0.9 }]);
  });

  it("may be said anew after it was deleted; what is derived stays away", async () => {
    const old = await phone.addMemory(told("喝茶"));
    await phone.upsertMemoryByKey("trend", pattern("高 3 分"));
    expect(await phone.deleteMemory(old.id)).toBe(true);
    await phone.clearAllMemories();
    // The deleted id stays deleted, so the same words come back under a new one.
    expect((await phone.addMemory(told("喝茶"))).id).not.toBe(old.id);
    // A derived memory has its stable key as a lasting mark, and the clearing covers that key. The
    // call still answers with an entry, but the list below shows that it was not kept.
    expect(await phone.upsertMemoryByKey("trend", pattern("高 4 分"))).toMatchObject({ text: "高 4 分" });
    expect(phone.texts()).toEqual(["喝茶"]);
  });

  it("pushes the weakest out once there are 120, and is refused when it is weaker than all", async () => {
    for (let index = 0; index < 120; index++) {
      // The hour between them gives every memory its own createdAt, which decides between equal
      // weights.
      later(1);
      await phone.addMemory(told(`m${index}`, 0.9));
    }
    await expect(phone.addMemory(told("weak", 0.5))).rejects.toThrow("memory_capacity");
    later(1);
    // All weigh 0.9 now, so the newest come first and m0, the oldest, is the one cut.
    await phone.addMemory(told("new", 0.9));
    expect(phone.texts()).toHaveLength(120);
    expect(phone.texts()).not.toContain("m0");
    // The single id is that of m0: the refused memory left no trace.
    expect(phone.getMemoriesForSync().deletedIds).toHaveLength(1);
  });

  it("is forgotten only when it is clear what is meant", async () => {
    for (const text of ["我喜欢咖啡", "咖啡", "红茶好", "绿茶好"]) await phone.addMemory(told(text));
    // No text is exactly this, and two contain it, so nothing is forgotten.
    expect(await phone.forgetMatchingMemory("茶好")).toBeNull();
    expect(await phone.forgetMatchingMemory("last")).toBeNull();
    // The exact text wins over 我喜欢咖啡, which merely contains it.
    expect(await phone.forgetMatchingMemory(" 咖啡 ")).toMatchObject({ text: "咖啡" });
    expect(phone.texts().sort()).toEqual(["我喜欢咖啡", "红茶好", "绿茶好"].sort());
    // Forgetting moves the cutoff to the present. The clock stands still throughout this test, so
    // the two times are exactly equal.
    expect(phone.getMemoryContextCutoff()).toBe(Date.now());
  });

  it("holds back no talk of today because a clock ran ahead when something was forgotten", async () => {
    const { id } = await phone.addMemory(told("喝茶"));
    later(24 * 365);
    await phone.deleteMemory(id);
    later(-24 * 365);
    // The cutoff is limited to the present when a state with a new contextCutoffAt is shown, so it
    // takes a restart under the corrected clock to bring it down from a year ahead.
    phone = await openPhone({ isNew: false });
    await phone.loadMemoryStore();
    const startedAt = Date.now();
    later(1);
    // This write shows a state with the same contextCutoffAt, so the cutoff must stay where the
    // load put it and not move along with the clock.
    await phone.addMemory(told("红茶"));
    expect(phone.getMemoryContextCutoff()).toBe(startedAt);
  });

  it("stays the user's word once he rewrites it, also after a clearing that spared it", async () => {
    const derived = await phone.upsertMemoryByKey("trend", pattern("高 3 分"));
    expect(await phone.updateMemoryText(derived.id, "睡得更好")).toBe(true);
    // The rewritten memory still has the key, yet the next derived value must not overwrite the
    // user's words.
    await phone.upsertMemoryByKey("trend", pattern("高 5 分"));
    expect(phone.getMemoriesSync()).toMatchObject([{ text: "睡得更好", kind: "fact", source: "user" }]);

    await phone.addPendingNoteMemory("早点睡");
    later(1);
    await phone.clearAllMemories({ keepPending: true });
    later(1);
    expect(await phone.consumePendingNotes()).toEqual(["早点睡"]);
    // The note was written before the clearing and delivered an hour after it. Rewording must keep
    // it on the later side: a merge goes by createdAt for any kind but a note, and would drop a
    // memory made before the clearing.
    await phone.updateMemoryText(phone.getMemoriesSync()[0]?.id ?? "", "十一点前睡");
    phone = await openPhone({ isNew: false });
    await phone.loadMemoryStore();
    expect(phone.texts()).toEqual(["十一点前睡"]);
  });
});

it("writes an unchanged pattern once a day, retires it, and revives it", async () => {
  const first = await phone.upsertMemoryByKey("trend_1", pattern("高 3 分"));
  later(23);
  // The same object comes back after 23 hours, so nothing was rewritten; at 24 hours a new version
  // takes its place.
  expect(await phone.upsertMemoryByKey("trend_1", pattern("高 3 分"))).toBe(first);
  later(1);
  expect(await phone.upsertMemoryByKey("trend_1", pattern("高 3 分"))).not.toBe(first);
  await phone.pruneDerivedMemories("trend_", new Set(["trend_2"]));
  expect(phone.texts()).toEqual([]);
  // A retired memory stays in the state as an inactive entry with its text replaced, so that the
  // retirement can win over older versions in a merge.
  expect(phone.getMemoriesForSync().entries).toMatchObject([{ text: "已失效", inactive: true }]);
  await phone.upsertMemoryByKey("trend_1", pattern("低 4 分"));
  expect(phone.texts()).toEqual(["低 4 分"]);
  expect(phone.filterFactsForAi(phone.queryUserFacts())).toMatchObject([{ displayText: "低 4 分" }]);
  // An hour past 30 days without a new version, the pattern is still listed but no longer counts
  // as active.
  later(30 * 24 + 1);
  expect(phone.isMemoryActive(phone.getMemoriesSync()[0]!)).toBe(false);
});

it("asks after something from its time on, for 14 days, and once", async () => {
  const due = async (text: string, hours: number) =>
    phone.addMemory({ ...told(text), followUpAt: new Date(Date.now() + hours * HOUR).toISOString() });
  // The window is 14 days: a time 15 days back is too old, and one an hour ahead has not come yet.
  await due("old", -15 * 24);
  await due("soon", 1);
  const { id } = await due("exam", -2);
  await due("earlier", -3);
  expect(phone.getDueFollowUpMemories().map(({ text }) => text)).toEqual(["earlier", "exam"]);
  await phone.markFollowUpDone([id]);
  expect(phone.getDueFollowUpMemories().map(({ text }) => text)).toEqual(["earlier"]);
});

describe("the fact of a memory", () => {
  const shown = () => phone.queryUserFacts().map(({ displayText }) => displayText);

  it("comes and goes with it", async () => {
    await phone.addPendingNoteMemory("早点睡");
    expect(shown()).toEqual([]);
    await phone.consumePendingNotes();
    // The label and the medium confidence follow from the source, which is "note" and not "user".
    // Version 1 shows that delivery wrote the fact once.
    expect(phone.queryUserFacts()).toMatchObject([
      { key: "preference.memory.item", confidence: "medium", source: { label: "Velmo整理" }, version: 1 },
    ]);
    const { id } = await phone.addMemory(told("喝茶"));
    await phone.updateMemoryText(id, "喝水");
    expect(shown().sort()).toEqual(["喝水", "早点睡"].sort());
    await phone.deleteMemory(id);
    expect(shown()).toEqual(["早点睡"]);
    // The fact is emptied and archived instead of removed, so it can still be looked up by the
    // identity of its memory.
    expect(phone.getUserFactByStableKey(`memory.id.${id}`)).toMatchObject({ value: null, archived: true });
  });

  it("shares its switch, from either side", async () => {
    const { id } = await phone.addMemory(told("喝茶"));
    const key = `memory.id.${id}`;
    expect(await phone.setUserFactAiEligible(key, false)).toMatchObject({ aiEligible: false });
    // Switched off is not retired: the memory can still be found by its identity but is not active
    // for the AI.
    expect(phone.isMemoryActive(phone.getMemoryForFact(key)!)).toBe(false);
    expect(phone.getMemoryContextCutoff()).toBe(Date.now());
    expect(phone.retrieveRelevantMemories("喝茶")).toEqual([]);
    await phone.setMemoryAiEligible(key, true);
    expect(phone.filterFactsForAi(phone.getUserFactsSync())).toMatchObject([{ displayText: "喝茶" }]);
  });

  it("costs no memory when it can't be stored", async () => {
    await phone.addMemory(told("喝茶"));
    // Facts lie in the database and memories in the key-value storage, so one can fail while the
    // other goes on. The write succeeds and the missing fact is reported as a warning.
    databaseDisk.isDatabaseDown = true;
    await phone.addMemory(told("喝水"));
    expect(phone.texts()).toHaveLength(2);
    expect(warn).toHaveBeenCalledWith("[memory]", "fact projection pending", expect.anything());
  });
});

it("recalls what has to do with the question, facts and memories together", async () => {
  // Loaded here and not at the top, so that it comes from the same registry as the phone and
  // writes to the ledger that the phone reads.
  const { emitUserFacts } = await import("./facts/emitUserFacts");
  await phone.addMemory(told("我喜欢咖啡"));
  await phone.addMemory(told("周末爬山", 0.9));
  const concern = { domain: "concern", key: "concern.main", stableKey: "concern.main", value: "x" } as const;
  const source = { type: "questionnaire" } as const;
  await emitUserFacts([{ ...concern, displayText: "主要困扰：喝咖啡睡不着", observedAt: "2026-06-01", source }]);
  // The concern shares 喝咖啡 with the question and the memory just 咖啡, hence the order. 周末爬山 shares
  // nothing, and its higher weight does not bring it in.
  const recalled = phone.retrieveRelevantMemories("喝咖啡会怎样");
  expect(recalled.map(({ text }) => text)).toEqual(["主要困扰：喝咖啡睡不着", "我喜欢咖啡"]);
  expect(phone.retrieveRelevantMemories("咖啡", { limit: 1 })).toHaveLength(1);
  expect(phone.retrieveRelevantMemories("咖啡", { limit: 0 })).toEqual([]);
});

describe("on a bad day", () => {
  it("shows nothing that was not stored", async () => {
    await phone.addMemory(told("喝茶"));
    phone.storage.faults.writes = true;
    // The new state may be shown only once it is stored; otherwise the list would hold a memory
    // that the next start can't find.
    await expect(phone.addMemory(told("喝水"))).rejects.toThrow("memory_save_failed");
    phone.storage.faults.writes = false;
    expect(phone.texts()).toEqual(["喝茶"]);
  });

  it("never takes memories that can't be read for none", async () => {
    await phone.addMemory(told("喝茶"));
    phone = await openPhone({ isNew: false });
    phone.storage.faults.reads = true;
    // The write has to fail with the read. Going on from an empty state would overwrite 喝茶, and
    // the next call must try the read again.
    await expect(phone.addMemory(told("喝水"))).rejects.toThrow("reads fail");
    phone.storage.faults.reads = false;
    await phone.addMemory(told("喝水"));
    expect(phone.texts()).toHaveLength(2);
  });

  it("sets a damaged copy aside", async () => {
    await phone.kv.setItem("@velmo_user_memory", '{"entries":[{"id":');
    await phone.addMemory(told("喝水"));
    // The damaged text is kept as it was under a key of its own, while the new memory takes the
    // usual place.
    expect(await phone.kv.getItem("@velmo_user_memory.unreadable")).toBe('{"entries":[{"id":');
  });

  it("writes nothing for an account that has left, whenever it leaves", async () => {
    // Each round lets the account leave one microtask later, from 0 to 39, so that the departure
    // falls between different steps of loading and writing.
    for (let ticks = 0; ticks < 40; ticks++) {
      phone = await openPhone();
      await phone.loadMemoryStore();
      // Both outcomes are handled at once, so a rejection during the reset does not go unhandled
      // before it is awaited.
      const outcome = phone.addMemory(told("喝茶")).then(
        () => "kept",
        ({ message }: Error) => message,
      );
      for (let tick = 0; tick < ticks; tick++) await Promise.resolve();
      const end = phone.beginMemoryAccountReset();
      expect(phone.getMemoriesSync()).toEqual([]);
      // Draining comes before the removal, or a write already under way could put the old
      // account's memories back afterwards.
      await phone.drainMemoryPersistence();
      await phone.kv.removeItem("@velmo_user_memory");
      phone.resetMemoryStoreMemory();
      end();
      // Either outcome will do, depending on the moment. What counts is that the next account
      // finds just its own memory, on the screen and on the disk.
      expect(await outcome).toMatch(/kept|memory_session_changed/);
      await phone.addMemory(told("别人的茶"));
      expect(phone.texts()).toEqual(["别人的茶"]);
      expect((await phone.stored()).entries).toHaveLength(1);
    }
  });
});

it("merges another phone's memories without writing what it already has", async () => {
  await phone.addMemory(told("喝茶"));
  // The clone has equal content in other objects, so the store can't rely on object identity to
  // see that nothing is new.
  const copy = structuredClone(phone.getMemoriesForSync());
  // The spy still lets writes through. Set after the first memory was stored, it counts just those
  // caused by merging.
  const write = vi.spyOn(phone.kv, "setItem");
  await phone.applyMemoriesFromSync(copy);
  await phone.applyMemoriesFromSync({ entries: "none" });
  expect(write).not.toHaveBeenCalled();
  await phone.applyMemoriesFromSync({ ...copy, entries: [{ ...copy.entries[0], id: "b", text: "喝水" }] });
  expect(phone.texts().sort()).toEqual(["喝水", "喝茶"].sort());
  expect(phone.queryUserFacts()).toHaveLength(2);
});

it("keeps a scope for as long as nobody else takes over", () => {
  const { captureMemoryScope, isMemoryScopeCurrent, beginMemoryAccountReset } = phone;
  const before = captureMemoryScope();
  const ends = [beginMemoryAccountReset(), beginMemoryAccountReset()];
  // Taken while both resets run, and stale like the one before them, since ending a reset moves
  // the scope on as well.
  const during = captureMemoryScope();
  ends[0]?.();
  // Ending the same reset twice counts once: one of two is still open, so even a scope taken now
  // is not current.
  ends[0]?.();
  expect(isMemoryScopeCurrent(captureMemoryScope())).toBe(false);
  ends[1]?.();
  expect([before, during, captureMemoryScope()].map(isMemoryScopeCurrent)).toEqual([false, false, true]);
  expect(() => phone.assertMemoryScope(before)).toThrow("memory_session_changed");
});
