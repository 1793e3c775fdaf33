/*
 * Runs the derived memories against the real stores, with the date held at 2026-06-08 until a test
 * moves it. Tests fill nights, tags, message counts or motifs, call the sync or save a report, and
 * read the outcome by key prefix through texts. Nights are wiped before each test but memories are
 * not, so what one test leaves is there for the next, and the order of the tests matters.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { DAY_MS, rollCivilDays } from "@/core/time";
import { resetSleepNightsMemory, SLEEP_NIGHTS_KEY, upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { kv } from "@/platform/kv";
import { registerDreamMotifs, saveCliRevisitMemory, syncDerivedPatternMemories } from "./derivedMemories";
import { toggleAttributionTag } from "./facts/attributionStore";
import { addMemory, getDueFollowUpMemories } from "./memoryOperations";
import { getMemoriesSync } from "./memoryStore";
import { incrementCompanionMessages } from "./messageCounter";

vi.spyOn(console, "warn").mockImplementation(() => {});
const texts = (prefix: string) =>
  getMemoriesSync()
    .flatMap(({ stableKey, text }) => (stableKey?.startsWith(prefix) ? [text] : []))
    .sort();

/** One score for each night, the latest first; null for a night that nobody saw. The ring is as old as it is said. */
async function sleep(scores: (number | null)[], ringNights = scores.length): Promise<void> {
  // The index is the number of days back from 2026-06-08, so a null leaves a real gap in the
  // calendar instead of moving older nights up.
  for (const [daysAgo, score] of scores.entries()) {
    const nightDate = rollCivilDays("2026-06-08", -daysAgo);
    const primarySource = daysAgo < ringNights ? "device_sleep" : "phone_motion";
    if (score !== null)
      await upsertSleepNight({
        nightDate,
        score,
        durationMinutes: 420,
        primarySource,
        contributingDevices: ["ring:A1"],
      });
  }
}
const week = (score: number) => Array<number>(7).fill(score);

beforeAll(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-06-08T08:00:00+08:00") }));
beforeEach(async () => {
  await kv.removeItem(SLEEP_NIGHTS_KEY);
  resetSleepNightsMemory();
});
afterAll(() => void vi.useRealTimers());

// Seven nights are compared with the seven before, three measured nights are needed in each, and
// the rounded difference must reach 3. In the second row 78.5 - 76 = 2.5 rounds to 3 and is told;
// in the third, -2.5 rounds to -2 and is not. The rows share one week key, so an empty result also
// shows that the former row's memory was pruned.
it.each([
  [[...week(78), ...week(76)], []],
  [[78, 79, 78, 79, null, null, null, ...week(76)], ["近 7 晚（4 晚有记录）比前 7 晚（7 晚有记录）平均高 3 分"]],
  [[76, 76, 76, 76, null, null, null, 78, 79, 78, 79], []],
  [[70, 70, 70, null, null, null, null, 80, 80, 80], ["近 7 晚（3 晚有记录）比前 7 晚（3 晚有记录）平均低 10 分"]],
  [[70, 70, null, null, null, null, null, 80, 80, 80], []],
])("sees whether this week's sleep is another one: %o", async (scores, expected) => {
  await sleep(scores);
  await syncDerivedPatternMemories();
  expect(texts("pattern_sleep_trend_2026-06-08")).toEqual(expected);
});

// The nine points between the weeks would be a trend if both came from one source; here the older
// week was seen by the phone alone.
it("takes no new ring for better sleep", async () => {
  await sleep([...week(80), ...week(71)], 7);
  await syncDerivedPatternMemories();
  expect(texts("pattern_sleep_trend_")).toEqual([]);
});

it("retires nothing at a start that can't read the nights", async () => {
  // What hangs on globalThis outlives vi.resetModules, unlike the state inside the modules.
  Object.assign(globalThis, { phoneDisk: new Map() });
  const start = async () => {
    // Each start gets fresh modules. kv is imported after the same reset, so that the spy below
    // sits on the instance these stores use.
    vi.resetModules();
    const names = [
      import("./derivedMemories"),
      import("./memoryStore"),
      import("@/features/nights/sleep/nightStore"),
    ] as const;
    const [derived, store, nights] = await Promise.all(names);
    return { ...derived, ...store, ...nights, ...(await import("@/platform/kv")) };
  };
  const before = await start();
  for (let daysAgo = 0; daysAgo < 14; daysAgo++) {
    const nightDate = rollCivilDays("2026-06-08", -daysAgo);
    const night = { nightDate, score: daysAgo < 7 ? 80 : 70, durationMinutes: 420, contributingDevices: ["ring:A1"] };
    await before.upsertSleepNight({ ...night, primarySource: "device_sleep" });
  }
  expect(await before.syncDerivedPatternMemories()).toBe(1);

  const after = await start();
  // Taken before the spy is set; otherwise the mock would call itself for the other keys.
  const { getItem } = after.kv;
  const reading = vi.spyOn(after.kv, "getItem");
  // Reading the nights fails while the memories still load, so the one memory could be pruned if
  // failure passed for an empty history.
  reading.mockImplementation((key) => (key === "@velmo_sleep_nights" ? Promise.reject(new Error()) : getItem(key)));
  await after.syncDerivedPatternMemories();
  expect(after.getMemoriesSync()).toHaveLength(1);
});

it("keeps what it knows while its sources can't be read", async () => {
  await sleep([...week(80), ...week(70)]);
  // slice(5) cuts the year off, as attributions are kept by MM-DD.
  for (const daysAgo of [0, 1, 2, 3])
    await toggleAttributionTag(rollCivilDays("2026-06-08", -daysAgo).slice(5), "noise");
  await incrementCompanionMessages(150);
  registerDreamMotifs(async () => ({ 海: 2, 门: 1, 猫: 5 }));
  // One correlation, two motifs, one trend and two milestones. The motif seen once is below the
  // least count of 2, and 150 messages pass 30 and 100 but not 300.
  expect(await syncDerivedPatternMemories()).toBe(6);
  expect(texts("pattern_motif_")).toEqual(["你的梦里「海」意象出现过 2 次", "你的梦里「猫」意象出现过 5 次"]);
  expect(texts("relationship_")).toEqual(["我们已经聊过 100 句以上了", "我们已经聊过 30 句以上了"]);
  expect(texts("pattern_corr_noise")).toHaveLength(1);
  // null means unreadable and keeps the motifs; the empty record further down means there are none
  // and removes them.
  registerDreamMotifs(async () => null);
  await syncDerivedPatternMemories();
  expect(texts("pattern_motif_")).toHaveLength(2);
  registerDreamMotifs(async () => ({}));
  await syncDerivedPatternMemories();
  expect(texts("pattern_motif_")).toEqual([]);
});

it("comes back to a report the next morning, once in a week", async () => {
  // Without a sentence end in the first 100 characters the summary is cut right there; the next
  // one is cut after its last full sentence. Both have the same week key, so the second replaces
  // the first.
  await saveCliRevisitMemory("sleep.report", "睡眠报告：", `  ${"睡".repeat(180)}`);
  expect(texts("cli_sleep.report_2026-06-08")).toEqual([`睡眠报告：${"睡".repeat(100)}`]);
  await saveCliRevisitMemory("sleep.report", "睡眠报告：", `睡得不错。${"睡".repeat(180)}`);
  expect(texts("cli_sleep.report_2026-06-08")).toEqual(["睡眠报告：睡得不错。"]);
  expect(getDueFollowUpMemories()).toEqual([]);
  vi.setSystemTime(new Date("2026-06-09T08:00:00+08:00"));
  await saveCliRevisitMemory("sleep.report", "睡眠报告：", "更好了");
  // A blank summary is dropped before anything is written, so the report saved just before stays.
  await saveCliRevisitMemory("sleep.report", "睡眠报告：", " ");
  expect(getDueFollowUpMemories().map(({ text }) => text)).toEqual(["睡眠报告：更好了"]);
});

it("doesn't let the reports of years push out what the user said", async () => {
  await addMemory({ text: "我喜欢雨声", kind: "preference", source: "chat", salience: 0.55 });
  // Each round falls in a new week and so writes a new key; without pruning, 130 reports would
  // pile up beside the one preference.
  for (let week = 0; week < 130; week++) {
    vi.setSystemTime(Date.now() + 7 * DAY_MS);
    await saveCliRevisitMemory("sleep.report", "睡眠报告：", `第 ${week} 周`);
  }
  expect(getMemoriesSync().some(({ text }) => text === "我喜欢雨声")).toBe(true);
  expect(texts("cli_sleep.report_")).toHaveLength(5);
});
