/*
 * Runs the fact ledger together with its switch, backfill, sync, profile and attribution modules,
 * on the test kit's database. `openPhone` loads these modules afresh, either on an empty disk or
 * on the one left behind, which is how a test plays a restart. Every test begins on a new phone at
 * the same moment, and most of them write facts and then read them back through the ledger's
 * queries. Since writes are queued, a test that doesn't await one directly drains the queue before
 * it looks.
 */
import { databaseDisk } from "@tests/kits/database";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { UserFact, UserFactInput } from "./types";

// Vitest lifts this call above the imports, so the modules under test get the kit wherever they
// ask for the database.
vi.mock("@/platform/database", () => import("@tests/kits/database"));
/**
 * Keeps expected warnings out of the output and lets a test check for them.
 */
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});

async function openPhone({ isNew = true } = {}) {
  // The disk hangs on `globalThis` because module state doesn't outlive the reset below. Left
  // alone, it is what the next start finds.
  if (isNew) Object.assign(globalThis, { phoneDisk: new Map(), databases: undefined });
  // Must come before the imports: without it they would return the modules already loaded, with
  // their open database and write queue, and no restart would take place.
  vi.resetModules();
  const modules = await Promise.all([
    import("./emitUserFacts"),
    import("./userFactLedger"),
    import("./ledgerState"),
    import("./factSwitch"),
    import("./factBackfill"),
    import("./userFactsSync"),
    import("./attributionStore"),
    import("../memoryScope"),
    import("../memoryOperations"),
    import("@/features/user/profile/profileStore"),
    import("@/features/user/profile/personaStore"),
    import("@/features/nights/sleep/nightStore"),
    import("@/platform/kv"),
  ]);
  // The names follow the order of the imports above; a module added in one place needs its name at
  // the same position here.
  const [emit, ledger, state, factSwitch, fill, sync, tags, scope, memory, profile, persona, nights, { kv }] = modules;
  const features = { ...emit, ...ledger, ...state, ...factSwitch, ...fill, ...sync, ...tags, ...scope, ...memory };
  return { ...features, ...profile, ...persona, ...nights, kv };
}

let phone: Awaited<ReturnType<typeof openPhone>>;
const concern = (changes: Partial<UserFactInput> = {}): UserFactInput => ({
  domain: "concern",
  key: "concern.main",
  stableKey: "concern.main",
  value: "脑子停不下来",
  displayText: "主要困扰：脑子停不下来",
  observedAt: "2026-06-01T00:00:00.000Z",
  source: { type: "questionnaire" },
  ...changes,
});
/**
 * Same source, text and observation time as the concern; only the key, domain and number differ.
 */
const nap = (changes: Partial<UserFactInput> = {}) =>
  concern({ domain: "behavior", key: "behavior.nap.minutes", stableKey: "nap@06-07", value: 20, ...changes });
/**
 * The query leaves out what has expired, so this lists the facts that hold at the faked time.
 */
const keys = () => phone.queryUserFacts().map(({ stableKey }) => stableKey);

beforeEach(async () => {
  // Only `Date` is faked: real timers keep running, so awaited work still finishes. The moment is
  // midnight UTC on June 8, which the recorded times below are measured against.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00:00+08:00") });
  phone = await openPhone();
});
afterEach(() => {
  // The flag belongs to the kit and outlives a phone, so a test that fails halfway would otherwise
  // leave the database down for the next.
  databaseDisk.isDatabaseDown = false;
  vi.useRealTimers();
  warn.mockClear();
});

describe("a batch of facts", () => {
  it.each([
    [{ key: "Concern.main" }, "UserFact key not registered: Concern.main"],
    [nap({ value: "20" }), "UserFact value type mismatch for behavior.nap.minutes: expected number, got string"],
    [nap({ value: null }), "UserFact value type mismatch for behavior.nap.minutes: expected number, got string"],
    [nap({ value: Number.NaN }), "UserFact value type mismatch for behavior.nap.minutes: expected number, got string"],
    [{ value: {} }, "UserFact value type mismatch for concern.main: expected string, got json"],
    [{ observedAt: "soon" }, "invalid_fact_observation_time"],
  ])("is refused whole when one is none: %o", async (changes, message) => {
    // The nap in front is valid. It must be missing too, because the ledger builds the whole batch
    // before it stores any of it.
    await expect(phone.emitUserFacts([nap({ stableKey: "nap" }), concern(changes)])).rejects.toThrow(message);
    expect(phone.getUserFactsSync()).toEqual([]);
  });

  it("makes a new version only of what changed", async () => {
    const [first] = await phone.emitUserFacts([concern()]);
    // `toBe` asks for the very same object: an unchanged fact is answered as the known one, with
    // no new version.
    expect(await phone.emitUserFact(concern())).toBe(first);
    // Both inputs have one stable key. The second is built upon the first, not upon the stored
    // fact, so the versions run 2 and 3 and only the last is kept.
    const [a, b] = await phone.upsertUserFacts([concern({ value: "a" }), concern({ value: "b" })]);
    expect([a, b]).toMatchObject([
      { id: first?.id, version: 2 },
      { id: first?.id, version: 3, value: "b" },
    ]);
    expect(phone.getUserFactsSync()).toEqual([b]);
  });

  it("leaves off what the user switched off", async () => {
    await phone.emitUserFacts([concern()]);
    // A switch is a change like any other and raises the version.
    expect(await phone.setUserFactAiEligible("concern.main", false)).toMatchObject({ version: 2 });
    // Even an input that asks for the AI's use doesn't overrule the user's "no".
    expect(await phone.emitUserFact(concern({ value: "new", aiEligible: true }))).toMatchObject({ aiEligible: false });
    expect(await phone.setUserFactAiEligible("nobody", false)).toBeNull();
  });

  it("holds until its time is up", async () => {
    // With a lifetime of 0 days the third fact is over at the moment it was observed, a week
    // before now.
    await phone.emitUserFacts([concern(), nap(), nap({ stableKey: "past", ttlDays: 0 })]);
    expect(keys()).toEqual(["concern.main", "nap@06-07"]);
    expect(phone.queryUserFacts({ domain: ["behavior"], includeExpired: true })).toHaveLength(2);
    // By July the nap has run out as well, while the concern has no end.
    vi.setSystemTime(new Date("2026-07-01T00:00:00.000Z"));
    expect(keys()).toEqual(["concern.main"]);
    // The count comes back at once and the writing follows in the queue. Without the drain below,
    // the second call could still find both facts unarchived.
    expect(phone.archiveExpiredFacts()).toBe(2);
    await phone.drainFactPersistence();
    expect(phone.archiveExpiredFacts()).toBe(0);
  });
});

describe("the ledger", () => {
  it("comes back as it was after a restart", async () => {
    // A text, a number and a `false` go through the database, as each could come back as another
    // type.
    await phone.emitUserFacts([
      concern(),
      nap(),
      nap({ key: "behavior.caffeine.after_14", stableKey: "c", value: false }),
    ]);
    // Writes over a stored row, so the restart must find the later value and version.
    await phone.emitUserFacts([nap({ value: 30 })]);
    const before = phone.getUserFactsSync();
    phone = await openPhone({ isNew: false });
    await phone.loadUserFactLedger();
    expect(phone.getUserFactsSync()).toEqual(before);
  });

  it("takes over the list of older versions once a database is there", async () => {
    const old = await phone.emitUserFacts([concern()]);
    // A second, empty phone: the facts reach it only as the old list that is put into its
    // key-value store.
    phone = await openPhone();
    await phone.kv.setItem("@velmo_user_facts_v1", JSON.stringify(old));
    // A start without a database must leave the old list where it is, or the facts would be lost.
    databaseDisk.isDatabaseDown = true;
    await phone.loadUserFactLedger();
    expect(keys()).toEqual([]);
    databaseDisk.isDatabaseDown = false;
    // The ledger holds on to the database it has opened, so the takeover needs a new start.
    phone = await openPhone({ isNew: false });
    await phone.loadUserFactLedger();
    expect(phone.getUserFactsSync()).toEqual(old);
    // The list goes and the mark is set only after the facts have arrived.
    expect(await phone.kv.getItem("@velmo_user_facts_v1")).toBeNull();
    expect(await phone.kv.getItem("@velmo_user_facts_sqlite_migrated")).toBe("1");
  });

  it("forgets the former account even when the database could not be reached then", async () => {
    await phone.emitUserFacts([concern()]);
    databaseDisk.isDatabaseDown = true;
    // The reset must not fail with the database down. It warns, and the old rows stay on disk for
    // now.
    await phone.withMemoryClosed(phone.resetUserFactLedgerForAccountSwitch);
    expect(warn).toHaveBeenCalledWith("[user-facts]", "native cleanup deferred");
    databaseDisk.isDatabaseDown = false;
    // The next start has to clear the former account's rows before it takes the new fact, so the
    // concern must not show up beside the nap.
    phone = await openPhone({ isNew: false });
    await phone.emitUserFacts([nap()]);
    expect(phone.getUserFactsSync()).toMatchObject([{ stableKey: "nap@06-07" }]);
    // One more start shows that the clearing was done once and doesn't take the new account's fact
    // as well.
    phone = await openPhone({ isNew: false });
    await phone.loadUserFactLedger();
    expect(phone.getUserFactsSync()).toHaveLength(1);
  });

  it("writes nothing of an account that has left", async () => {
    // Not awaited, so that the account changes while the write is under way.
    const writing = phone.emitUserFacts([concern()]);
    // Attached before the account changes, so the rejection already has a handler when it comes.
    const isRefused = expect(writing).rejects.toThrow("memory_session_changed");
    await phone.withMemoryClosed(async () => {
      await expect(phone.loadUserFactLedger()).rejects.toThrow("memory_session_changed");
      await phone.resetUserFactLedgerForAccountSwitch();
    });
    await isRefused;
    // Once memory is open again, loading works under the new scope and finds nothing of the
    // refused write.
    await phone.loadUserFactLedger();
    expect(phone.getUserFactsSync()).toEqual([]);
  });
});

describe("facts of two phones", () => {
  const incoming = async (changes: Partial<UserFact>, deletedIds: unknown[] = []) => {
    // The other phone's fact is this phone's own export with a few fields changed, so each case
    // differs in just what it names.
    const { facts } = await phone.getUserFactsForSync();
    await phone.applyUserFactsFromSync({ facts: [{ ...facts[0], id: "theirs", ...changes }], deletedIds });
    return phone.getUserFactByStableKey("concern.main");
  };

  // The clock stands still, so both facts have the same `recordedAt` unless a case sets it, and
  // then the version decides. Time comes first: version 9 loses when it was stored earlier. A fact
  // with an unknown key or a wrong type is refused and leaves version 1 in place.
  it.each([
    ["stored later", { recordedAt: "2026-06-09T00:00:00.000Z", value: "new" }, { value: "new" }],
    ["of a higher version", { version: 2, value: "new" }, { value: "new" }],
    ["switched off", { aiEligible: false }, { aiEligible: false }],
    ["stored earlier", { recordedAt: "2026-06-01T00:00:00.000Z", version: 9, value: "old" }, { version: 1 }],
    // What either phone learns next must count as later still.
    [
      "stored later, though the same",
      { recordedAt: "2026-06-09T00:00:00.000Z" },
      { recordedAt: "2026-06-09T00:00:00.000Z" },
    ],
    ["of no known key", { version: 2, key: "concern.other" }, { version: 1 }],
    ["of the wrong type", { version: 2, value: 1 }, { version: 1 }],
    ["withdrawn", { version: 2, value: null, archived: true, displayText: "" }, { archived: true }],
  ] as [string, Partial<UserFact>, Partial<UserFact>][])("agree on one that is %s", async (_, theirs, expected) => {
    const [mine] = await phone.emitUserFacts([concern()]);
    // Whichever fact wins, the local id and owner stay; "theirs" never replaces them.
    expect(await incoming(theirs)).toMatchObject({ id: mine?.id, ownerId: "local", ...expected });
  });

  it("leave the AI's switch where the user put it last, however often the fact is learned again", async () => {
    await phone.emitUserFacts([concern()]);
    // Exported before the switch, so this copy still allows the AI and carries no time of a
    // decision.
    const { facts } = await phone.getUserFactsForSync();
    await phone.setUserFactAiEligible("concern.main", false);
    const later = { recordedAt: "2026-06-09T00:00:00.000Z", version: 7, value: "new" };
    const learned = { facts: [{ ...facts[0], ...later }] };
    // The newer content is taken but the "no" stays, as the remote fact tells of no later
    // decision. True means that the two phones now differ on the switch.
    expect(await phone.applyUserFactsFromSync(learned)).toBe(true);
    expect(phone.getUserFactByStableKey("concern.main")).toMatchObject({ ...later, aiEligible: false });
    // The reverse case: the content is older than what is stored, but the decision was made ten
    // hours after the local one. The switch alone is taken over, and false says that both agree.
    const on = { facts: [{ ...facts[0], aiDecidedAt: "2026-06-08T10:00:00.000Z" }] };
    expect(await phone.applyUserFactsFromSync(on)).toBe(false);
    expect(phone.getUserFactByStableKey("concern.main")).toMatchObject({ ...later, aiEligible: true });
  });

  it.each(["id", "stableKey"] as const)("lose one that was deleted by its %s, for good", async (name) => {
    const [mine] = await phone.emitUserFacts([concern()]);
    // The 5 is no id and is dropped, as the payload expected below shows.
    await phone.applyUserFactsFromSync({ facts: [], deletedIds: [mine?.[name], 5] });
    // Telling the fact again must not bring it back into what is sent.
    await phone.emitUserFacts([concern({ value: "again" })]);
    expect(await phone.getUserFactsForSync()).toEqual({ facts: [], deletedIds: [mine?.[name]], version: 2 });
  });

  it("carry what is past only where the user keeps it from the AI", async () => {
    const nap = { domain: "behavior", key: "behavior.nap.minutes", value: 15 } as const;
    const old = { ...nap, observedAt: "2026-01-08T08:00:00.000Z" };
    // Observed five months ago, so neither nap holds any longer.
    await phone.emitUserFacts([concern({ ...old, stableKey: "nap@1" }), concern({ ...old, stableKey: "nap@2" })]);
    await phone.setUserFactAiEligible("nap@2", false);
    const { facts } = await phone.getUserFactsForSync();
    // The "no" has to reach the other phone even for a past fact, while the nap without one is
    // left out.
    expect(facts.map(({ stableKey }) => stableKey)).toEqual(["nap@2"]);
  });

  it("carry neither memories nor what holds on one phone only", async () => {
    const constraint = { domain: "constraint", key: "constraint.sleep.subjective_estimated", value: true } as const;
    await phone.addMemory({ text: "喝茶", kind: "fact", source: "user", salience: 0.8 });
    await phone.emitUserFacts([concern({ ...constraint, stableKey: "q@1" }), concern()]);
    const payload = await phone.getUserFactsForSync();
    expect(payload.facts.map(({ stableKey }) => stableKey)).toEqual(["concern.main"]);
    // Every local fact comes back with a higher version, the memory and the constraint included,
    // which would win if they were let in. Only the concern may take the new text, and the null
    // entry is skipped.
    const theirs = phone.getUserFactsSync().map((fact) => ({ ...fact, version: 9, displayText: "theirs" }));
    await phone.applyUserFactsFromSync({ facts: [...theirs, null], deletedIds: [] });
    expect(phone.getUserFactsSync().filter(({ displayText }) => displayText === "theirs")).toHaveLength(1);
    // A payload without a list of facts is not applied at all, so its deletion has no effect.
    await phone.applyUserFactsFromSync({ deletedIds: ["concern.main"] });
    expect(phone.getUserFactByStableKey("concern.main")).toMatchObject({ archived: false });
  });
});

describe("what was known before there was a ledger", () => {
  async function live() {
    const { createEmptyPersona } = await import("@/features/user/profile/personaOptions");
    await phone.saveSleepPersona({
      ...createEmptyPersona(),
      nickname: "小夜",
      completedAt: "2026-06-01T00:00:00.000Z",
    });
    const night = {
      durationMinutes: 420,
      primarySource: "device_sleep",
      synthesizedAt: "2026-06-07T00:00:00.000Z",
    } as const;
    // This night has no check-in, the next one has; the backfill must tell them apart.
    await phone.upsertSleepNight({ ...night, nightDate: "2026-06-06" });
    const checkIn = { checkInAt: "2026-06-07T00:00:00.000Z", subjectiveMood: 3, morningTags: ["多梦"] };
    await phone.upsertSleepNight({ ...night, ...checkIn, nightDate: "2026-06-07", bedtimeBucket: "before_23" });
    await phone.addMemory({ text: "喝茶", kind: "fact", source: "user", salience: 0.8 });
  }
  const version = () => phone.kv.getItem("@velmo_user_facts_backfill_v");

  it("is told to it once", async () => {
    await live();
    // Two calls at once, as may happen at a start, must both settle.
    await Promise.all([phone.backfillFromLegacyStores(), phone.backfillFromLegacyStores()]);
    expect(keys()).toEqual(
      expect.arrayContaining([
        "identity.nickname",
        "sleep.last_night.duration_min@2026-06-06",
        "sleep.last_night.duration_min@2026-06-07",
        "behavior.attribution.tag@2026-06-07:多梦",
        expect.stringMatching(/^memory\.id\./),
      ]),
    );
    // A night without a check-in gives its duration but no answers that nobody gave.
    expect(keys()).not.toContain("behavior.stress.level@2026-06-06");
    expect(phone.getUserFactByStableKey("identity.nickname")).toMatchObject({ displayText: "称呼：小夜" });
    expect(await version()).toBe("3");
  });

  it("is told again while no database keeps it, and only the memories to a ledger of the second version", async () => {
    databaseDisk.isDatabaseDown = true;
    await live();
    await phone.backfillFromLegacyStores();
    expect(keys().length).toBeGreaterThan(5);
    // Facts held in memory end with the app. A mark set now would keep the next start from telling
    // them again.
    expect(await version()).toBeNull();
    // Even a mark of the current version doesn't count while nothing durable holds the facts.
    await phone.kv.setItem("@velmo_user_facts_backfill_v", "3");
    phone = await openPhone({ isNew: false });
    await phone.backfillFromLegacyStores();
    expect(keys().length).toBeGreaterThan(5);
    databaseDisk.isDatabaseDown = false;
    phone = await openPhone({ isNew: false });
    // With the database back and the mark at 2, the nights and the persona count as told already,
    // so just the memory is added and the mark moves to 3.
    await phone.kv.setItem("@velmo_user_facts_backfill_v", "2");
    await phone.backfillFromLegacyStores();
    expect(keys()).toEqual([expect.stringMatching(/^memory\.id\./)]);
    expect(await version()).toBe("3");
  });
});

it("tells the ledger what the profile says, but not the name that nobody chose", async () => {
  const { defaultProfile, emitFactsFromProfile } = phone;
  // Neither the default name nor one of blanks was chosen by the user, so both leave the ledger
  // empty.
  await emitFactsFromProfile(defaultProfile);
  await emitFactsFromProfile({ ...defaultProfile, nickname: "  " });
  expect(keys()).toEqual([]);
  await emitFactsFromProfile({ ...defaultProfile, nickname: " 小夜 ", gender: "non_binary" });
  expect(phone.queryUserFacts().map(({ displayText }) => displayText)).toEqual(["称呼：小夜", "性别：非二元"]);

  // The profile is saved at every start. A name that only looked newer would send the whole ledger to the cloud.
  const told = phone.queryUserFacts();
  // The clock moves on so that a fact stored anew would show a later time and fail the comparison.
  vi.setSystemTime(Date.now() + 60_000);
  await emitFactsFromProfile({ ...defaultProfile, nickname: "小夜", gender: "non_binary" });
  expect(phone.queryUserFacts()).toEqual(told);
  await emitFactsFromProfile({ ...defaultProfile, nickname: "远山" });
  expect(phone.queryUserFacts()[0]).toMatchObject({ value: "远山", version: 2 });
});

it("keeps every cause that is named for a night, however fast", async () => {
  // Both calls start from the same empty night. If they didn't wait for each other, the second
  // would answer with "noise" alone and overwrite "tea".
  const [, both] = await Promise.all(["tea", "noise"].map((tag) => phone.toggleAttributionTag("06-07", tag)));
  expect(both).toEqual(["tea", "noise"]);
  expect(await phone.toggleAttributionTag("06-07", "tea")).toEqual(["noise"]);
  await phone.saveAttribution("06-08", ["nap"]);
  expect((await phone.getRecentAttributions(1)).map(({ date }) => date)).toEqual(["06-08"]);
  // A payload that brings no entries must leave the history as it is.
  await phone.applyAttributionsFromSync({ version: 1 });
  expect((await phone.getAttributionHistory()).entries).toHaveLength(2);
  // Waits for the ledger's queue, so that the facts of the causes can be queried.
  await phone.drainFactPersistence();
  expect(phone.queryUserFacts().map(({ displayText }) => displayText)).toContain("归因：环境有噪音");
});

it("takes a cause for this winter's night only, and January for later than December", async () => {
  for (const day of ["2026-06-08", "2026-12-31", "2027-01-02"]) {
    vi.setSystemTime(new Date(`${day}T08:00:00+08:00`));
    // The date is passed without its year, as "06-08", so the store has to tell the years apart by
    // the time of the entry.
    await phone.toggleAttributionTag(day.slice(5), "tea");
  }
  // Seen from January 2, "12-31" is two days old although it sorts after "01-02" as text, and the
  // cause from June is no longer recent.
  expect((await phone.getRecentAttributions()).map(({ date }) => date)).toEqual(["01-02", "12-31"]);
  // A year later the same "06-08" means another night: last year's "tea" must neither show nor be
  // joined to the new "nap".
  vi.setSystemTime(new Date("2027-06-08T08:00:00+08:00"));
  expect(await phone.getAttribution("06-08")).toEqual([]);
  expect(await phone.toggleAttributionTag("06-08", "nap")).toEqual(["nap"]);
});
