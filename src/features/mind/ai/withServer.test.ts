/*
 * Runs the text generators against a real server started for the tests, to check that both sides
 * agree on the form of requests and replies. One group expects answers that aren't fallbacks, one
 * looks for the user's own subject in the text, and the last makes the server hang and measures
 * how long each generator waits. All tests share the one server and the modules loaded after its
 * address is known.
 */
import { type RunningServer, startServer } from "@server/app";
import { through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";

let server: RunningServer;
/**
 * Imported on call and not at the top, so that a module which reads the server's address while
 * loading finds the stubbed one. `beforeAll` therefore has to stub the variable before it calls
 * this.
 */
const open = async () => ({
  ...(await import("./creativeTexts")),
  ...(await import("./bedtimeEpisode")),
  ...(await import("./dreamIllustration")),
  ...(await import("./dreamInterpret")),
  ...(await import("./dreamProxy")),
  ...(await import("./homeDaily")),
  ...(await import("./nightTexts")),
  ...(await import("./reportInsight")),
  ...(await import("../dreams/diary/poem")),
});
let ai: Awaited<ReturnType<typeof open>>;

beforeAll(async () => {
  server = await startServer();
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
  ai = await open();
});
afterAll(() => server.close());

const DREAM = "我在海边听见音乐，有一只猫叫我早点睡";
const FACTS = "近 7 晚 平均 400 分钟";
const segments = ["1", "2", "3", "4", "5"];
const story = { recipeId: "r", recipeLabel: "数云", recipeSpine: "s", fallbackTitle: "t", fallbackSegments: segments };
const advice = { id: "dim", evidence: "依据：a", title: "t", reason: "r", action: "a", ctaLabel: "c" };

it.each<[string, () => Promise<{ isFallback: boolean }>]>([
  ["a letter", () => ai.generateStandinReport({ wish: "去看海" })],
  ["a story", () => ai.generateBedtimeStoryEpisode(story)],
  ["three paintings", () => ai.generateDreamIllustration(DREAM, "平静")],
  ["a lesson", () => ai.generateNightSchoolEpisode(FACTS, { headline: "h", body: "b" })],
  ["a line of the day", () => ai.generateHomeDailyInsight(FACTS, { line: "l", ctaLabel: "c", action: "report" })],
  [
    "a daily brief",
    () =>
      ai.generateHomeDailyBundle(FACTS, {
        summary: "s",
        trendLabel: "t",
        advice: { ...advice, illustrationTheme: "" },
      }),
  ],
  [
    "an insight",
    () =>
      ai.generateReportAiAnalysis(FACTS, {
        summaryLabel: "少",
        stageAssessments: [],
        overallSummary: "s",
        suggestions: [],
      }),
  ],
])("gets %s from the server in the form that it asks for", async (_, run) => {
  expect((await run()).isFallback).toBe(false);
});

// The patterns tie each answer to its input: the dream tells of the sea, so its reading must begin
// with "海".
it("is answered with what the user told", async () => {
  expect((await ai.interpretDream(DREAM)).text).toMatch(/^海/);
  expect((await ai.generateBedtimeStory("ocean")).text).toContain("深海与鲸鱼");
  expect((await ai.generateRolePlayScene("守塔人", "灯塔里的老人", 0)).text).toContain("守塔人");
  expect((await ai.generateDreamPainterPrompt("一只猫", "oil")).text).toMatch(/^A cat/);
});

const told = { dreamText: DREAM, mood: "平静", contextBlock: "", personalImagery: [], isIncomplete: false };

it.each<[string, number, () => Promise<unknown>]>([
  ["a poem", 20, () => ai.aiAnonymizeDream({ text: DREAM, tags: [], mood: "平静" })],
  ["a story", 35, () => ai.generateBedtimeStoryEpisode(story)],
  ["a reading", 35, () => ai.generateStructuredDreamInterpret(told)],
  ["a ritual", 35, () => ai.generateBedtimeRitual("calm")],
])("waits for %s from a silent model no longer than %i seconds", async (_, seconds, run) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // Only these three are faked, so network traffic to the local server still runs in real time
  // while the waiting is skipped.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  server.faults.add({ on: "POST /ai/.*", how: "hang" });
  // Read after the clock is faked, so both ends of the measurement come from the same clock.
  const startedAt = Date.now();
  // A silent model must still lead to some result, not to a rejection.
  expect(await through(run(), 100)).toBeTruthy();
  // Rounded to whole seconds, so 35,400 ms still counts as 35.
  expect(Math.round((Date.now() - startedAt) / 1000)).toBe(seconds);
  server.faults.clear();
  vi.useRealTimers();
});
