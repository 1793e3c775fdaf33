/*
 * Checks how short replies are read right after a sound was started or changed, while a scene
 * plays with a timer set.
 */
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { playScene, setTimer, stopPlayback } from "@/features/sound/sound";
import { soundGoesOn } from "./soundGoesOn";

vi.spyOn(console, "warn").mockImplementation(() => {});
beforeAll(async () => {
  // The replies under test depend on the mix being on, so the scene has to start before the first
  // case.
  await playScene("rain_terrace");
});
afterAll(stopPlayback);

/**
 * Having an `autoPlayId`, this counts as a started sound, not as a list to pick from.
 */
const STARTED = { kind: "sounds", title: "", items: [], autoPlayId: "rain_terrace" } as const;
const CHANGED = { kind: "action", action: "sound_adjust" } as const;

/** The same words end the sound later in the night, or are talk. */
it.each([
  ["可以了", CHANGED, "好，声音已为你调轻一些。", "就这样放着"],
  ["好了謝謝", STARTED, "好，帮你放上「夏雨」。", "就这样放着"],
  ["可以关了", CHANGED, "好，声音已为你调轻一些。", null],
  ["不喜欢", STARTED, "好，帮你放上「夏雨」。", "换个声音"],
])("right after a change: %s", (words, payload, said, expected) => {
  setTimer(20);
  const last = { toolId: "sound.play", asked: "放雨声", payload, said };
  expect(soundGoesOn(words, { ...last, isLatest: true } as never)).toBe(expected);
});
