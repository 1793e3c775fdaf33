/*
 * Runs the story player on a faked phone and server, whose clock app.pass moves on by seconds.
 * openBedroom starts the app, stores one episode and hands out tell(), which begins a telling and
 * keeps its latest view in `shown`. The tests then wait, press or leave, and compare that view
 * with what is sounding. Each test leaves the telling it began, so that its subscriptions and
 * alarm don't reach into the next one.
 */
import { refuse, speech, startSpeaking } from "@tests/speech";
import { afterEach, expect, it, vi } from "vitest";
import type { TellingView } from "./telling";
import type { BedtimeStoryEpisode } from "./types";

const SEGMENT_S = 60;
/**
 * PAUSE_MS of telling.ts in seconds: a segment with its pause takes 61.4 s.
 */
const PAUSE_S = 1.4;
const EPISODE: BedtimeStoryEpisode = {
  id: "story_ep_1",
  seriesId: "story_series_1",
  worldId: "cloud_bed",
  episode: 1,
  title: "羊不肯合作",
  segments: ["第一段。", "第二段。", "第三段。", "第四段。", "第五段。"],
  recipeId: "sheep",
  createdAt: 1,
};
vi.spyOn(console, "warn").mockImplementation(() => {});

async function openBedroom(options?: Parameters<typeof startSpeaking>[0]) {
  const app = await startSpeaking(options);
  // Imported only after startSpeaking is done; static imports would run these modules before it.
  const [{ tellStory }, store] = await Promise.all([import("./telling"), import("./store")]);
  await store.upsertStoryEpisode(EPISODE);
  const shown: { view?: TellingView } = {};
  const tell = async () => {
    const telling = tellStory(EPISODE, (view) => {
      shown.view = view;
    });
    // Gives the telling time to find its listener and the stored place, and to begin.
    await app.pass(1);
    return telling;
  };
  return { ...app, ...store, shown, tell, soundingAt: () => app.phone.audio.sounding()[0]?.currentTime };
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("goes on the next night where it was closed, and begins anew once it was heard to its end", async () => {
  const app = await openBedroom();
  const first = await app.tell();
  expect(app.shown.view).toMatchObject({ state: "speaking", segment: 0 });
  // With the second in tell() that makes 143.8 s; two segments and their pauses take 122.8 s, so
  // the story is about 21 s into index 2.
  await app.pass(2 * (SEGMENT_S + PAUSE_S) + 20);
  first.leave();
  await app.pass(24 * 3600);
  expect(app.isSilent()).toBe(true);

  const second = await app.tell();
  expect(app.shown.view).toMatchObject({ state: "speaking", segment: 2 });
  expect(app.soundingAt()).toBeGreaterThan(19);
  // Some 40 s of the third segment and two whole ones are left, about 163 s with the pauses, so
  // 184.2 s reach the end.
  await app.pass(3 * (SEGMENT_S + PAUSE_S));
  expect(app.shown.view).toMatchObject({ state: "finished", segment: 4, timer: null });
  expect(app.getLastStoryEpisode()?.playedAt).toBeGreaterThan(0);
  // The end has cleared the bookmark, so this press starts at the first segment.
  second.press();
  await app.pass(1);
  expect(app.shown.view).toMatchObject({ state: "speaking", segment: 0 });
  second.leave();
});

it("begins anew for another listener", async () => {
  const app = await openBedroom();
  (await app.tell()).leave();
  const scope = app.captureMemoryScope();
  const read = (owner: string, id = EPISODE.id) => app.readStoryPlayback(id, owner, scope);
  expect(await read("guest:me")).toMatchObject({ segmentIndex: 0 });
  expect([await read("user:me"), await read("guest:me", "story_ep_2")]).toEqual([undefined, undefined]);
  // A place belongs to an episode, an owner and a memory scope: now the old scope reads nothing,
  // even for the right owner.
  app.invalidateMemoryScope();
  expect(await read("guest:me")).toBeUndefined();
});

it("rests during a call and when its button is pressed", async () => {
  const app = await openBedroom();
  const telling = await app.tell();
  await app.pass(10);
  // Pauses the player from outside, 11 s into the story. The place must hold for the 300 s, so one
  // second after the press it is at 12.
  app.phone.audio.players()[0]!.pause();
  await app.pass(300);
  expect(app.shown.view?.state).toBe("paused");
  telling.press();
  await app.pass(1);
  expect([app.shown.view?.state, Math.round(app.soundingAt() ?? 0)]).toEqual(["speaking", 12]);
  telling.press();
  await app.pass(1);
  expect([app.shown.view?.state, app.isSilent()]).toEqual(["paused", true]);
  telling.press();
  await app.pass(1);
  expect(app.soundingAt()).toBeGreaterThan(12);
  telling.leave();
});

it("stops at the time that was chosen last, though the phone's own clock is late", async () => {
  const app = await openBedroom();
  // Longer than both timers together, so that the segment can't end before they do.
  app.phone.audio.lengthOf = () => 3000;
  const telling = await app.tell();
  telling.chooseTimer(15);
  await app.pass(600);
  // Counts from now: 600 + 1800 = 2400 s. At 2390 s it still speaks, long past the 900 s of the
  // first choice, and at 2401 s it is silent.
  telling.chooseTimer(30);
  await app.pass(1790);
  expect(app.shown.view).toMatchObject({ state: "speaking", timer: 30 });
  await app.pass(11);
  expect([app.shown.view?.state, app.shown.view?.timer, app.isSilent()]).toEqual(["paused", null, true]);

  telling.chooseTimer(15);
  telling.press();
  await app.pass(1);
  // Moves the date without firing timers, so the lapse has to be noticed by something other than
  // the alarm.
  vi.setSystemTime(Date.now() + 900_000);
  app.phone.appState.set("background");
  await app.pass(1);
  expect([app.shown.view?.timer, app.isSilent()]).toEqual([null, true]);
  telling.leave();
});

it("tells the segment again that could not be told to its end", async () => {
  const app = await openBedroom();
  app.server["/ai/tts/speech"] = ({ body }) => (body.text === "第三段。" ? refuse("voice_busy") : speech());
  const telling = await app.tell();
  await app.pass(2 * (SEGMENT_S + PAUSE_S) + 5);
  expect(app.shown.view).toMatchObject({ state: "interrupted", segment: 2, canRestart: true });
  telling.restartSegment();
  await app.pass(1);
  expect(app.shown.view).toMatchObject({ state: "speaking", segment: 2 });
  expect(app.phone.voice.isSpeaking()).toBe(true);
  telling.leave();
});

it("leaves the night's recording alone, and makes no story for nothing", async () => {
  const app = await openBedroom();
  const recording = await app.acquireAudioSession("sleep_monitor");
  const telling = await app.tell();
  expect([app.shown.view?.state, app.isSilent()]).toEqual(["paused", true]);
  const { bedtimeStoryTool } = await import("./bedtimeStoryTool");
  expect(await bedtimeStoryTool.run({})).toBeNull();
  expect(app.getLastStoryEpisode()).toEqual(EPISODE);
  // The story doesn't start by itself once the recording is over; it takes the press.
  if (recording.ok) await recording.lease.release();
  telling.press();
  await app.pass(1);
  expect(app.shown.view?.state).toBe("speaking");
  telling.leave();
});
