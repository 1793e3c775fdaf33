/*
 * Tests the snapshot, its fingerprint and the profile view against a fixed morning, June 8th at
 * eight in Shanghai. Tests of wording and counting hand their raw material straight to
 * `assembleSnapshot`, while those about facts write to the real ledger over a mocked database. The
 * ledger is emptied before each test, so none depends on what another stored.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { setUserFactAiEligible } from "@/features/mind/memory/facts/factSwitch";
import type { UserFactInput } from "@/features/mind/memory/facts/types";
import { resetUserFactLedgerForAccountSwitch, upsertUserFacts } from "@/features/mind/memory/facts/userFactLedger";
import { toldNight } from "@/features/nights/sleep/toldNight";
import type { SleepNight, StoredNight } from "@/features/nights/sleep/types";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { assembleSnapshot } from "./assembleSnapshot";
import { buildContextFingerprint } from "./contextFingerprint";
import type { CollectedContextRaw, UserContextInput } from "./types";
import { buildUserContextSnapshotSync, buildUserProfileViewModel } from "./userContextService";

// Vitest lifts this above the imports, so the ledger already gets the test kit's database when it
// is loaded.
vi.mock("@/platform/database", () => import("@tests/kits/database"));
// Only `Date` is faked. Real timers keep running, so awaited ledger calls can finish without being
// advanced by hand.
vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00:00+08:00") });

/** The last nights up to June 8th, oldest first. */
const nights = (...changes: Partial<StoredNight>[]): SleepNight[] =>
  changes.map((change, index) =>
    toldNight({
      id: String(index),
      nightDate: `2026-06-${String(9 - changes.length + index).padStart(2, "0")}`,
      timezone: "Asia/Shanghai",
      score: 80,
      durationMinutes: 420,
      deepMinutes: 90,
      lightMinutes: 230,
      remMinutes: 100,
      awakeMinutes: 10,
      primarySource: "device_sleep",
      confidence: "high",
      fieldSources: {},
      contributingDevices: [],
      synthesizedAt: "2026-06-08T00:00:00.000Z",
      version: 1,
      ...change,
    }),
  );
/**
 * The newest of the given nights is passed as last night even when nothing was measured in it;
 * with no nights it is null.
 */
const inputOf = (recentNights: SleepNight[]): UserContextInput => ({
  profile: { ...defaultProfile, nickname: "小满" },
  sleepPersona: null,
  lastNight: recentNights.at(-1) ?? null,
  recentNights,
});
/**
 * Skips the service, so no ledger, experiment or chat is read. `raw` is spread last and lets a
 * test name only the part it is about.
 */
const assembled = (recentNights: SleepNight[], raw: Partial<CollectedContextRaw> = {}) =>
  assembleSnapshot("home_daily", {
    input: inputOf(recentNights),
    facts: [],
    correlationDetails: [],
    chatStressHints: [],
    chatStressStreakNights: 0,
    activeExperimentTitle: null,
    ...raw,
  });
/**
 * `stableKey` follows a changed key, which keeps facts of different keys apart in the ledger.
 * Facts that share a key, like the two naps below, have to bring their own.
 */
const fact = (changes: Partial<UserFactInput>): UserFactInput => ({
  domain: "concern",
  key: "concern.main",
  stableKey: changes.key ?? "concern.main",
  value: "早醒",
  displayText: "主要困扰：早醒",
  observedAt: "2026-06-01T00:00:00.000Z",
  source: { type: "questionnaire" },
  ...changes,
});

// The ledger lives in module state and would otherwise carry facts from one test to the next.
beforeEach(resetUserFactLedgerForAccountSwitch);

it("says of a new user only that little is known", () => {
  const { sleep, gates, assertions, factsBlock } = assembled([]);
  // With nothing to count the means are null, not 0, so no text can mistake them for measurements.
  expect(sleep.windows.d7).toEqual({ nights: 0, avgDurationMin: null, avgScore: null, avgLatencyMin: null });
  expect([sleep.lastNight, gates.insufficientData, assertions]).toEqual([null, true, []]);
  // Compared as a whole, to prove that sections without data leave neither a heading nor a blank
  // line.
  expect(factsBlock).toBe(
    "【用户上下文快照】\nscene: home_daily\n【身份】称呼 小满\n问卷：未完成\n【约束】有效夜晚不足 3 晚",
  );
});

it("tells the last measured night by its own date when last night has only a check-in", () => {
  // Two changes become June 7th and 8th. The second has no sleep, only a check-in, so it isn't
  // valid and the picture falls back to the 7th.
  const { assertions, factsBlock } = assembled(
    nights(
      { score: 70, latencyMinutes: 11 },
      { durationMinutes: 0, deepMinutes: 0, lightMinutes: 0, remMinutes: 0, checkInAt: "2026-06-08T00:00:00.000Z" },
    ),
  );
  // The default 420 minutes read as 7小时. Confidence is high because the check-in belongs to the
  // other night and this one comes from a device.
  expect(assertions).toEqual([{ id: "sleep-last-2026-06-07", text: "6月7日那晚总睡 7小时", confidence: "high" }]);
  expect(factsBlock).toContain("【最近一晚 6月7日】评分 70，总睡 7小时\n数据质量：设备/客观");
});

it.each([
  ["2026-06-08", ["昨日没有午睡"]],
  ["2026-06-07", []],
])("tells of yesterday's nap only by last night's check-in: %s", (nightDate, told) => {
  // The date in the change overrides the computed one. A nap of 0 is used because it is an answer:
  // it must be told for June 8th and left out when the only night is older.
  const { assertions } = assembled(nights({ nightDate, napMinutes: 0 }));
  expect(assertions.flatMap(({ id, text }) => (id === "nap-yesterday" ? text : []))).toEqual(told);
});

// In the first row the 3 in second place ends the streak, leaving two nights, and the newest mood
// gives 4 - 2 = 2. In the second the tag makes a streak of one, so the chat's 3 wins, and without
// a mood there is no level. In the third a mood of 4 gives level 0.
it.each([
  [
    "moods from the newest back",
    nights({ subjectiveMood: 1 }, { subjectiveMood: 3 }, { subjectiveMood: 1 }, { subjectiveMood: 2 }),
    0,
    2,
    2,
  ],
  ["the longer streak of the chat", nights({ subjectiveMood: 3 }, { morningTags: ["工作压力大"] }), 3, 3, undefined],
  ["a calm newest morning", nights({ subjectiveMood: 1 }, { subjectiveMood: 4 }), 0, 0, 0],
])("counts stressed mornings: %s", (_, recentNights, chatStressStreakNights, streakNights, latestLevel) => {
  const { stress } = assembled(recentNights, { chatStressStreakNights }).behaviors;
  // Holds for these rows, as none has a streak of exactly 1, for which no hint is made.
  const hints = streakNights ? [`近 ${streakNights} 晚压力/低情绪信号`] : [];
  expect(stress).toEqual({ streakNights, latestLevel, hints });
});

it("keeps to the length that the scene may take", () => {
  // One headline of 3000 characters is already longer than the 2000 that this scene gets.
  const correlationDetails = [{ headline: "长".repeat(3000), confidence: "hint" }];
  const { factsBlock } = assembled([], { correlationDetails });
  expect([factsBlock.length, factsBlock.at(-1)]).toEqual([2000, "…"]);
});

it("has a fingerprint that follows versions and not the order of facts", async () => {
  const [a, b] = await upsertUserFacts([fact({}), fact({ key: "concern.sleep_type" })]);
  const of = (...facts: NonNullable<typeof a>[]) => buildContextFingerprint(inputOf([]), facts);
  // Empty parts keep their colons, so the form stays the same with no nights, check-in,
  // questionnaire or `extra`.
  expect(of()).toBe("ctx-v3:v6::::2166136261:");
  expect(of(a!, b!)).toBe(of(b!, a!));
  // A new version must change the result even though the key and the text are the same.
  expect(of({ ...a!, version: 2 }, b!)).not.toBe(of(a!, b!));
});

it("groups for the user what is known by where it came from, switched off or not", async () => {
  const nap = { domain: "behavior", key: "behavior.nap.minutes", value: 20, source: { type: "checkin" } } as const;
  // Of these seven facts four are shown. The clock minus 14 days is May 25th, so the nap of the
  // 24th is too old and that of the 26th is not; the score of last night and the fact from a
  // device belong to no group.
  await upsertUserFacts([
    fact({}),
    fact({ key: "concern.sleep_type", source: { type: "user_edit", refType: "profile", label: "我填的" } }),
    fact({ ...nap, stableKey: "nap@05-24", observedAt: "2026-05-24T00:00:00.000Z" }),
    fact({ ...nap, stableKey: "nap@05-26", observedAt: "2026-05-26T00:00:00.000Z" }),
    fact({ domain: "sleep", key: "sleep.last_night.score", value: 80, source: { type: "system_inferred" } }),
    fact({ domain: "pattern", key: "pattern.correlation.headline", source: { type: "system_inferred" } }),
    fact({ domain: "identity", key: "identity.gender", source: { type: "device" } }),
  ]);
  await setUserFactAiEligible("concern.main", false);
  // Naps of 0 give a mean of 0, which the summary leaves out, so only the two sleep lines are
  // expected below.
  const view = await buildUserProfileViewModel(inputOf(nights({ napMinutes: 0 }, { napMinutes: 0 })));
  // Groups come in their fixed order, and the chat is missing because no fact belongs to it.
  expect(view.sourceGroups.map(({ id, items }) => [id, ...items.map(({ stableKey }) => stableKey)])).toEqual([
    ["questionnaire", "concern.main"],
    ["checkin", "nap@05-26"],
    ["profile", "concern.sleep_type"],
    ["insight", "pattern.correlation.headline"],
  ]);
  expect(view.sourceGroups[0]?.items[0]).toMatchObject({ aiEligible: false, confidenceLabel: "中等可信" });
  expect(view).toMatchObject({
    totalCount: 4,
    lastUpdatedAt: "2026-06-01T00:00:00.000Z",
    sleepSummaryLines: ["昨夜（2026-06-08）评分 80，总睡 7小时", "近 7 晚均睡 7小时（2 晚有效）"],
  });
  // What is switched off is shown to the user and kept from the AI.
  const { identity } = buildUserContextSnapshotSync({ scene: "agent_tools", input: inputOf([]) });
  expect(identity.mainConcern).toBeUndefined();
});
