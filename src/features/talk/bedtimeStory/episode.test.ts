/*
 * Checks the recipes' own texts, the making of episodes, the line about the user and the joining
 * of two phones' stories. Before each test `openEvening` starts the speech setup, then imports the
 * modules and spreads their exports into `app`, so the tests call the code through that object.
 * The chat endpoint answers with an empty fallback unless a test changes it. Work that waits moves
 * on with `app.pass`.
 */
import { hang, json, startSpeaking } from "@tests/speech";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { BEDTIME_RECIPES } from "./recipes";
import type { BedtimeStoryEpisode } from "./types";

const HOUR = 3_600_000;
vi.spyOn(console, "warn").mockImplementation(() => {});

async function openEvening() {
  const app = await startSpeaking();
  const [episode, store, tonight, memories, nights, plan] = await Promise.all([
    import("./episode"),
    import("./store"),
    import("./tonight"),
    import("@/features/mind/memory/memoryOperations"),
    import("@/features/nights/sleep/ingest/nights"),
    import("@/features/user/planMode/planMode"),
  ]);
  app.server["/ai/chat"] = () => json({ text: "", isFallback: true });
  return { ...app, ...episode, ...store, ...tonight, ...memories, ...nights, ...plan };
}
let app: Awaited<ReturnType<typeof openEvening>>;

beforeEach(async () => {
  app = await openEvening();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The promise is awaited after the time has passed, not before: the making may wait on timers that
 * move only with `pass`.
 */
const make = async () => {
  const making = app.createBedtimeStoryEpisode();
  await app.pass(30);
  return (await making)!;
};

describe.each(BEDTIME_RECIPES)("$fallbackTitle", ({ spine, fallbackSegments }) => {
  it("can be told as it is written", () => {
    const lengths = fallbackSegments.map(({ length }) => length);
    // Compares the offenders with an empty list, so that a failure shows their lengths. A segment
    // of 81 or 193 characters passes, one of 80 or 194 doesn't.
    expect(lengths.filter((length) => length < 81 || length > 193)).toEqual([]);
    // Five segments, the last of them short, and a spine within its range; one comparison shows at
    // once which of the four conditions broke.
    expect([lengths.length, lengths[4]! <= 105, spine.length >= 74, spine.length <= 96]).toEqual([5, true, true, true]);
    // The text filter has to leave a recipe untouched with plan mode off and on, or the fallback
    // itself would be replaced.
    const planned = { ...PLAN_MODE_OFF, level: "on" } as const;
    const told = fallbackSegments.join("\n");
    for (const mode of [PLAN_MODE_OFF, planned])
      expect(enforceAiText(told, { said: "", fallback: "", isTalk: true, mode })).toEqual({
        text: told,
        replaced: false,
      });
  });
});

it("makes an evening of a series, another one each time, with the sound of its beginning", async () => {
  const first = await make();
  const second = await make();
  // A new series starts at 0, so the first episode is max(0, 0) + 1 = 1 and the second max(1, 1) +
  // 1 = 2.
  expect([first.episode, second.episode, second.seriesId]).toEqual([1, 2, first.seriesId]);
  expect(second.recipeId).not.toBe(first.recipeId);
  expect(app.getActiveStorySeries()).toMatchObject({ worldId: "cloud_bed", episode: 2 });
  // Two segments are prepared for each of two episodes, which makes four requests in the order of
  // telling.
  expect(app.sent("/ai/tts/speech").map(({ body }) => body.text)).toEqual(
    [first, second].flatMap(({ segments }) => segments.slice(0, 2)),
  );
  const telling = app.speakStorySegments(first.segments, { cacheKey: app.storySpeechKey(first.id) });
  await app.pass(1);
  // Still four: the telling finds its beginning under the key made from `storySpeechKey`. If the
  // two sides built different keys, a fifth request would show up here.
  expect(app.sent("/ai/tts/speech")).toHaveLength(4);
  app.stopSpeaking();
  await telling;
});

it("lets nobody wait long for a slow voice", async () => {
  // The voice doesn't answer at all. Eight seconds are more than the six that the making waits for
  // sound, so the episode must come back whole without it.
  app.server["/ai/tts/speech"] = hang;
  const making = app.createBedtimeStoryEpisode();
  await app.pass(8);
  expect((await making)?.segments).toHaveLength(5);
});

describe("the line about the user", () => {
  const crumb = () => app.buildBedtimeCrumbLine();
  // The id is the same on each call, so a second call replaces the stored episode instead of
  // adding one.
  const hear = (hoursAgo: number) =>
    app.upsertStoryEpisode({ id: "old", title: "", playedAt: Date.now() - hoursAgo * HOUR } as BedtimeStoryEpisode);
  // The length is given in minutes but stored in hours: 324 becomes 5.4. The Swedish locale writes
  // the local date as year-month-day.
  const sleep = (minutes: number, days = 0) => {
    const date = new Date(Date.now() - days * 24 * HOUR).toLocaleDateString("sv");
    return app.ingestManualSleepRecord({ date, score: 70, duration: minutes / 60, deepRatio: 0.2, remRatio: 0.2 });
  };

  it("comes from the last story, then from a note, then from last night", async () => {
    expect(crumb()).toBe("");
    // 324 minutes lie just under the limit of 330, so the night counts as short.
    await sleep(324);
    expect(crumb()).toBe("有人睡得偏短。我不点名。");
    // Plan mode holds back the remark about a short night, and no other line takes its place.
    app.setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
    expect(crumb()).toBe("");
    app.setPlanModeForTests(null);
    await app.addPendingNoteMemory("  明天  要给妈妈打电话，再买一袋猫粮回来  ");
    // The short night is still stored, but a note goes before it. With its spaces joined the note
    // has 19 characters and is cut to 18, which drops the last one.
    expect(crumb()).toBe("有人白天留了条「明天 要给妈妈打电话，再买一袋猫粮回」。我不点名。");
    // 35 hours still count as lately and 37 don't, so the limit lies between; after it the note
    // speaks again.
    await hear(35);
    expect([crumb(), app.tonightListenLabel(Date.now() - 35 * HOUR)]).toEqual([
      "你又来。我的失败有观众了。",
      "她又醒着。羊还在。",
    ]);
    await hear(37);
    expect(crumb()).toContain("猫");
  });

  // The first note has fewer than four characters, the second speaks of danger. The harmless note
  // added earlier doesn't step in, because just one pending note is looked at.
  it.each(["买米", "我不想活了，谁也别找我"])("leaves out the note %s", async (note) => {
    await app.addPendingNoteMemory("明天要给妈妈打电话");
    await app.pass(1);
    await app.addPendingNoteMemory(note);
    expect(crumb()).toBe("");
  });

  it("says nothing of a night long ago", async () => {
    // 300 minutes would count as short if the night weren't nine days old.
    await sleep(300, 9);
    expect(crumb()).toBe("");
  });
});

it("brings the evenings of two phones together, and keeps what a letter takes up", async () => {
  const mine = await make();
  // The early `createdAt` sorts this copy behind the local episode, and `ttsReady` stands for what
  // mustn't travel, since the sound lies on the other phone.
  const told = { ...mine, id: "theirs", createdAt: 1, hookItem: "旧钥匙", ttsReady: true };
  const { mergeCopies } = await import("@/features/user/sync/merge");
  await app.applyBedtimeStoryFromSync({ series: null, episodes: [told, { id: "broken" }] }, (local, remote) =>
    mergeCopies(app.bedtimeStoryShape, undefined, local, remote),
  );
  const { series, episodes } = await app.loadBedtimeStory();
  // The local series survives a remote null, and the entry without title and segments is dropped
  // without taking its neighbour along.
  expect([series?.id, episodes.map(({ id }) => id)]).toEqual([mine.seriesId, [mine.id, "theirs"]]);
  expect(episodes[1]).not.toHaveProperty("ttsReady");
  expect(app.getStoryHookForStandin("theirs")).toEqual({
    cliffhanger: "",
    hookItem: "旧钥匙",
    episodeTitle: mine.title,
    choiceText: undefined,
  });
  expect([app.getStoryHookForStandin(undefined), app.getStoryHookForStandin("gone")]).toEqual([null, null]);
});
