/*
 * Runs tonight's class against a real test server with scripted AI answers. `start` logs a user
 * in, records some nights and collects the input that `loadTonightEpisode` takes. The class comes
 * from a template at once, while the AI's words arrive in the background and show up in the cache,
 * so the tests look at the cache, count requests or wait a while. The last test covers the facts
 * that are told to the AI.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
beforeAll(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterAll(() => server.close());
beforeEach(() => {
  // One server serves all the tests, so faults and queued answers left by one would reach the
  // next.
  server.faults.clear();
  server.aiTexts.length = 0;
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Only `Date` is faked. The waits below and the server's delay need timers that really run.
  vi.useFakeTimers({ now: new Date("2026-06-08T21:00:00+08:00"), toFake: ["Date"] });
});

const AI = "POST /ai/chat";
const asked = () => server.faults.log.filter(({ method, path }) => `${method} ${path}` === AI).length;
const WRITTEN = {
  headline: "手机今晚睡客厅，我睡床上，谁也别串门，明早门口见面打招呼",
  body: "你昨晚睡了七小时十分。今晚只做一件事，手机睡桌上。",
  mainLessonLines: ["手机夜里在想什么？", "它想亮一下。今晚让它睡桌上。", "屏幕朝下就行。"],
};

async function start(phone: string, nights = 3) {
  const app = await startApp(server);
  await app.logIn(phone);
  const [tonight, { nightSchoolState }, { createEmptyPersona }, { buildConsumptionSleepState }] = await Promise.all([
    import("./tonight"),
    import("./state"),
    import("@/features/user/profile/personaOptions"),
    import("@/features/nights/sleep/consumptionState"),
  ]);
  // The nights end on 8 June, the faked today: 3 gives the 6th to the 8th. The date is built with
  // a single digit, so `nights` may be 8 at most.
  for (let day = 9 - nights; day < 9; day++) {
    const night = { primarySource: "device_sleep", durationMinutes: 430, deepMinutes: 90, lightMinutes: 340 } as const;
    await app.upsertSleepNight({ ...night, nightDate: `2026-06-0${day}`, score: 75 });
  }
  const { lastNight, recentNights, recentRecords } = buildConsumptionSleepState();
  const sleepPersona = { ...createEmptyPersona(), nickname: "小雨", completedAt: "2026-06-01T12:00:00.000Z" };
  const input = { profile: await app.loadUserProfile(), sleepPersona, lastNight, recentNights, recentRecords };
  return { ...app, ...tonight, nightSchoolState, input };
}

it("has the class at once, and in better words the next time", async () => {
  const app = await start("13800138011");
  server.aiTexts.push(JSON.stringify(WRITTEN));
  const first = await app.loadTonightEpisode(app.input);
  expect(first).toMatchObject({ episodeIndex: 3, source: "template" });
  const { alias, avatar } = app.nightSchoolState.get().classmate;
  const greeting = first.segments[0]?.lines ?? [];
  expect(greeting).toContain("小雨，晚上好。");
  expect(greeting.join()).toContain(`同班同学 ${avatar} ${alias} `);
  // The first call has returned without waiting for the AI, so the test waits until the written
  // version has replaced the template in the cache.
  await vi.waitFor(() => expect(app.nightSchoolState.get().lastEpisodeCache?.episode.source).toBe("llm"));
  const second = await app.loadTonightEpisode(app.input);
  // The headline has 28 characters and comes back cut to its first 24, while the body is kept
  // whole.
  expect(second).toMatchObject({ headline: "手机今晚睡客厅，我睡床上，谁也别串门，明早门口见", body: WRITTEN.body });
  expect(second.segments.find(({ id }) => id === "main_lesson")?.lines).toEqual(WRITTEN.mainLessonLines);
  // The AI may change the words but not what the user is to do.
  expect(second.action).toEqual(first.action);
  // One request for two loads: the second is served from the cache.
  expect(asked()).toBe(1);
});

it("asks for no words where nobody's nights or answers are known, and none for the lesson on one's own trend", async () => {
  const app = await start("13800138012", 6);
  const before = asked();
  expect(await app.loadTonightEpisode(app.input)).toMatchObject({ episodeIndex: 6, source: "template" });
  await app.loadTonightEpisode({ ...app.input, recentRecords: [] });
  // Five records instead of six lead away from the trend lesson, so here it is the missing persona
  // that keeps the AI from being asked.
  await app.loadTonightEpisode({ ...app.input, recentRecords: app.input.recentRecords.slice(1), sleepPersona: null });
  // A request would go out in the background, so it gets time to show up before the count is
  // compared.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(asked()).toBe(before);
});

it("drops words that come too late: for a later class, or for the next user", async () => {
  const app = await start("13800138013");
  server.aiTexts.push(JSON.stringify(WRITTEN), JSON.stringify(WRITTEN));
  // The delay keeps the first answer on its way while the next class is already loaded; the wait
  // of 400 ms outlasts it.
  server.faults.add({ on: AI, delayMs: 200 });
  await app.loadTonightEpisode(app.input);
  await app.loadTonightEpisode({ ...app.input, recentRecords: [] });
  await new Promise((resolve) => setTimeout(resolve, 400));
  // Without records the class is the prologue, and the late words for episode 3 must not replace
  // it.
  expect(app.nightSchoolState.get().lastEpisodeCache?.episode).toMatchObject({ episodeIndex: 0, source: "template" });

  // Not awaited, so that the next user logs in while this load is still under way.
  void app.loadTonightEpisode(app.input);
  await app.logIn("13800138014");
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect((await app.nightSchoolState.load()).lastEpisodeCache).toBeUndefined();
});

it("tells the AI how the nights went, and in the sleep programme no score", async () => {
  const app = await start("13800138015");
  const { buildHomeInsightFacts, scoreTrendSummary } = await import("./tonightFacts");
  const trendOf = (...scores: number[]) =>
    scoreTrendSummary(scores.map((score) => ({ ...app.input.recentRecords[0]!, score })));
  // A run needs each step to go the same way, so 70, 70, 65 gives null. For 40, 80, 50, 90 the
  // mean is 65 and the squared distances add up to 1700; a quarter of that is 425, whose root is
  // about 21.
  expect([trendOf(70, 65, 60), trendOf(60, 65, 70), trendOf(70, 70, 65), trendOf(40, 80, 50, 90)]).toEqual([
    ...["近 3 晚评分 70→65→60，连续走低", "近 3 晚评分 60→65→70，连续走高"],
    ...[null, "近 4 晚评分波动较大（标准差约 21）"],
  ]);
  const tell = () => buildHomeInsightFacts(app.input, "一课");
  const facts = await tell();
  for (const line of [
    "【时段】傍晚（21:00）",
    "【连载进度】第 3 章 / 7",
    "【Velmo夜校】已开门 · 一课",
    "评分（昨夜75分",
    "总时长（昨夜430分钟",
  ]) {
    expect(facts).toContain(line);
  }
  const [{ setPlanModeForTests }, { PLAN_MODE_OFF }] = await Promise.all([
    import("@/features/user/planMode/planMode"),
    import("@/features/user/planMode/planPolicy"),
  ]);
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
  // The input is the same as before and only the plan differs. The pattern bars the number 75 as
  // well as the word, so the score can't appear without its label either.
  expect(await tell()).not.toMatch(/评分|75/);
});
