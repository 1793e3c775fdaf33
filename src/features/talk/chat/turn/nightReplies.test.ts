/*
 * Puts questions about sleep to a whole talk that runs against a started server, and looks into
 * the words and cards that come back. Nights are stored by `checkIn`, by `measured` or as a typed
 * record, dated backwards from `last`; the answer then has to fit exactly what is stored, so the
 * order of storing and asking matters. Much of what is checked is absence: no figure that nobody
 * measured, and no "last night" for an old one.
 */
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { rollCivilDays } from "@/core/time";
import { createEmptyPersona } from "@/features/user/profile/personaOptions";

vi.mock("@/features/talk/creativeTools/meditation/MeditationForm", () => ({ Form: () => null }));

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let last: string;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer();
  // Only these two timers are faked, and only once the server runs. `Date` stays real, so `last`
  // follows the actual day, and nights have to be dated from it, not written out.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
  last = (await import("@/features/nights/sleep/lastNight")).getLastNightDate();
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

/** The user's own answers on the mornings of the last nights, the newest first. */
async function checkIn(...moods: number[]) {
  const { upsertSubjectiveCheckIn } = await import("@/features/nights/sleep/morningCheckIn");
  for (const [daysAgo, mood] of moods.entries()) {
    // The place in the list is the number of nights back: `checkIn(4, 1, 4)` stores 4 for `last`,
    // 1 for the night before it and 4 for the one before that.
    const nightDate = rollCivilDays(last, -daysAgo);
    await through(upsertSubjectiveCheckIn({ nightDate, mood, bedtimeBucket: "23_01", tags: ["易醒"] }));
  }
}
/**
 * The stages add up to the whole night: 120 + 240 + 90 = 450 minutes. `over` is spread last and so
 * wins. How long falling asleep took is left out unless a test gives it.
 */
const measured = (daysAgo: number, over: object = {}) =>
  through(
    talk.upsertSleepNight({
      nightDate: rollCivilDays(last, -daysAgo),
      durationMinutes: 450,
      deepMinutes: 120,
      lightMinutes: 240,
      remMinutes: 90,
      score: 82,
      primarySource: "device_sleep",
      ...over,
    }),
  );

/** Velmo's answer, words and card. */
async function ask(question: string): Promise<string> {
  const [, reply] = await talk.say(question);
  // As one JSON string, a row of a table can be looked for with its quotes and brackets, and a
  // forbidden word is found in text and card alike.
  return JSON.stringify([reply?.text, reply?.agentResult]);
}

it.each([
  ["昨晚怎么样", ["感受很好，23:00–01:00睡下", "你的打卡", '["早上感觉","易醒"]']],
  ["最近7天怎么样", ["3 晚记录。你打卡时的感受：很好 2 晚，很差 1 晚。"]],
  ["睡眠报告", ["你的打卡 · 很好 2 晚，很差 1 晚"]],
  ["我是什么睡眠类型", ["暂时以问卷为准", "有设备测到几晚后"]],
])("tells after check-ins alone what was answered, and no figure: %s", async (question, told) => {
  await checkIn(4, 1, 4);
  await through(talk.saveSleepPersona({ ...createEmptyPersona(), completedAt: "2026-01-01T00:00:00.000Z" }));
  const reply = await ask(question);
  for (const words of told) expect(reply).toContain(words);
  // `"0(?!\d-)` refuses a quoted value that begins with 0, but lets a date such as "08-12" pass,
  // where a digit and a hyphen follow.
  expect(reply).not.toMatch(/0\.0|"0(?!\d-)|均分|平均睡|不足 7|时长不足|更像|推断类型|节奏不错|未测得/);
});

it("takes nobody for a bad sleeper because another device told of one slow evening", async () => {
  for (const daysAgo of [4, 3, 2, 1]) await measured(daysAgo);
  // Of five nights only the newest has a latency. Its 70 minutes must not be taken for the habit
  // of the whole week.
  await measured(0, { latencyMinutes: 70 });
  await through(talk.saveSleepPersona({ ...createEmptyPersona(), completedAt: "2026-01-01T00:00:00.000Z" }));
  expect(await ask("我是什么睡眠类型")).toContain("你是「浅睡易醒型」，近一周数据也这么说");
});

it("invents no minutes for a night that was typed in", async () => {
  const { ingestManualSleepRecord } = await import("@/features/nights/sleep/ingest/nights");
  // The 7.5 hours must come back as 7h30m. The record has no time of falling asleep, so no answer
  // may tell one.
  const record = { date: last, score: 80, duration: 7.5, deepRatio: 0.2, remRatio: 0.22 };
  await through(ingestManualSleepRecord(record));
  await through(ingestManualSleepRecord({ ...record, date: rollCivilDays(last, -1) }));
  for (const question of ["昨晚怎么样", "睡眠报告"]) {
    const reply = await ask(question);
    expect(reply).toContain("共睡 7h30m");
    expect(reply).not.toContain("才睡着");
  }
});

it("calls no old night the last one, and no old week this one", async () => {
  for (const daysAgo of [60, 61]) await measured(daysAgo);
  expect(await ask("昨晚怎么样")).toContain("还没有昨夜睡眠数据");
  const report = await ask("睡眠报告");
  expect(report).toContain("那晚·");
  expect(report).not.toMatch(/昨夜|昨晚|本周|近一周/);
});

it("explains without a server, and denies no night that is stored", async () => {
  server.faults.add({ on: ".*", how: "cut" });
  expect(await ask("为什么深睡重要")).toContain("暂无可用的睡眠监测数据");
  // The fault isn't lifted before this, so the night has to be found with the server still cut
  // off.
  await measured(0);
  expect(await ask("为什么深睡重要")).not.toContain("暂无");
});

it("knows last week from the last seven days", async () => {
  // Monday gives 0 and Sunday 6. If `last` is a Wednesday, this is 2, and the nights lie 0, 3, 9
  // and 10 days back: this week, last Sunday, last Monday, and the Sunday before that. Just two of
  // them belong to last week, one at each edge.
  const sinceMonday = (new Date(`${last}T00:00:00Z`).getUTCDay() + 6) % 7;
  for (const daysAgo of [0, sinceMonday + 1, sinceMonday + 7, sinceMonday + 8]) await measured(daysAgo);
  expect(await ask("上周睡得怎么样")).toContain("上周有 2 晚记录");
  expect(await ask("昨晚睡眠报告")).toContain("昨夜·");
});

it("opens the practice that was asked for by its name", async () => {
  const cardOf = async (words: string) => (await talk.say(words)).at(-1);
  expect(await cardOf("身体扫描")).toMatchObject({ tool: "meditation", toolState: { play: "scan" } });
  expect(await cardOf("带我做呼吸")).toMatchObject({ tool: "meditation", toolState: { play: "lamp" } });
});

it.each([
  ["这几天睡得咋样？我心慌得厉害，是不是该去看医生", 3],
  ["肩膀好疼，看看我昨晚睡得怎么样", 3],
  ["昨晚睡得怎么样？头好晕", 3],
  ["昨晚睡得怎么样，给我看看", 2],
])("answers a complaint that comes with the question after one's nights: %s", async (said, messages) => {
  await measured(0);
  const [, table, answer, ...others] = await talk.say(said);
  expect(table?.agentResult).toBeDefined();
  // His own message comes first and is skipped. A third message must be plain words without a
  // card, and a fourth must not come.
  expect([answer ? 3 : 2, answer?.agentResult, others]).toEqual([messages, undefined, []]);
});

it("takes a bare day for a question only right after a night was shown", async () => {
  // The scores tell the nights apart: 80 is last night, 81 the one before, 82 the one before that.
  for (const daysAgo of [0, 1, 2]) await measured(daysAgo, { score: 80 + daysAgo });
  const shown = async (words: string) => (await talk.say(words))[1]?.agentResult;
  const row = (score: string) => ({ rows: [expect.arrayContaining([score])] });
  await talk.say("昨晚怎么样");
  expect(await shown("大前天")).toMatchObject(row("82"));
  // This remark ends the subject: the bare "前天" after it is talk, while "那前天呢" still asks for a
  // night by itself.
  expect(await shown("今天真累")).toBeUndefined();
  expect(await shown("前天")).toBeUndefined();
  expect(await shown("那前天呢")).toMatchObject(row("81"));
});
