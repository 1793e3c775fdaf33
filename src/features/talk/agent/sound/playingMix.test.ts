import { afterAll, beforeEach, expect, it, vi } from "vitest";
import { getPlayerState, playScene, setTimer, setVolume, stopPlayback } from "@/features/sound/sound";
import type { RequestLabel } from "../requests/learnt/requestLabels";
import { changePlaying } from "./playingMix";
import { soundPlayTool } from "./sound";
import { startOffered } from "./soundStart";

vi.spyOn(console, "warn").mockImplementation(() => {});
beforeEach(() => {
  stopPlayback();
  setTimer(0);
});
afterAll(stopPlayback);

/** What Velmo answers to words said while a scene or a mix plays, and what plays then. */
async function say(playing: string | null, text: string, heardAs?: RequestLabel) {
  if (playing) await playScene(playing);
  setVolume(0.5);
  const answer = await startOffered(await soundPlayTool.run({ text, heardAs }));
  const { slots, volume, timerMinutes, isPlaying } = getPlayerState();
  const layers = Object.values(slots).flatMap(({ sceneId }) => sceneId ?? []);
  return { answer, layers: isPlaying ? layers.join(" ") : "", volume, timerMinutes };
}

const RAIN_NIGHT = "rain_terrace noise_pink crickets";

it.each<[playing: string | null, text: string, heardAs: RequestLabel | undefined, answer: RegExp, layers: string]>([
  ["deep_rain_night", "去掉底噪", undefined, /^好，已为你关闭底噪，仅保留自然声/, "rain_terrace crickets"],
  ["stream", "去掉底噪", undefined, /^现在放的声音里没有底噪/, "stream"],
  ["noise_pink", "去掉底噪", undefined, /现在没有声音在放/, ""],
  ["noise_pink", "只留底噪", undefined, /^现在放的就只有「粉红噪声」/, "noise_pink"],
  ["deep_rain_night", "加点粉噪", undefined, /^「粉红噪声」已经在放了/, RAIN_NIGHT],
  ["deep_rain_night", "蛐蛐那层拿掉", "sound_change", /虫鸣去掉了/, "rain_terrace noise_pink"],
  ["rain_thunder", "雨留着 把打雷那个去了", "sound_change", /雷声单独拿不掉，换成「夏雨」了/, "rain_terrace"],
  ["countryside", "鸟叫去掉好不好", "sound_change", /鸟叫单独拿不掉，换成「夏夜」了/, "night_insects"],
  ["stream", "把打雷那个去了", "sound_change", /「山溪」，里面没有雷声/, "stream"],
  ["stream", "鸟叫去了 光要风", "sound_change", /「远风」/, "wind"],
  ["stream", "雨声也加进来", "sound_change", /加上「夏雨」/, "stream rain_terrace"],
  ["stream", "换成钢琴", "sound_change", /^钢琴我这儿没有/, "stream"],
  ["rain_thunder", "只要雨不要雷", "sound_change", /只放「夏雨」/, "rain_terrace"],
  ["stream", "不听了 舍友骂我", "sound_off", /关掉/, ""],
  [null, "把打雷那个去了", "sound_change", /^现在没有声音在放。$/, ""],
  [null, "换成海浪那个", "sound_change", /「海浪」/, "ocean"],
  [null, "柴火噼里啪啦的声音", "sound_on", /「篝火」/, "campfire"],
  [null, "有没有火车咣当咣当那个", "sound_on", /^火车我这儿没有。给你挑了/, ""],
])("while %s plays: %s", async (playing, text, heardAs, answer, layers) => {
  const after = await say(playing, text, heardAs);
  expect(after.answer).toMatch(answer);
  expect(after.layers).toBe(layers);
});

it.each([
  ["音量五十", 0.5, "好，音量调到 50% 了。"],
  ["最小声", 0.1, "好，调到最轻了。"],
  ["声音开到最大", 1, "好，调到最大了。"],
  ["把声音调成刚能听见那样", 0.1, "好，调到最轻了。"],
])("is as loud as somebody tells it: %s", async (text, volume, answer) => {
  expect(await say("stream", text, "sound_change")).toMatchObject({ volume, answer });
});

it("tells one end, not two", async () => {
  await playScene("stream", 45);
  expect(await changePlaying([{ do: "goOn" }, { do: "timer", minutes: 0 }])).not.toContain("45");
});

it("ends one sound of a mix that the user has made, and all of the night's", async () => {
  await playScene("rain_terrace");
  await soundPlayTool.run({ text: "加点风", heardAs: "sound_change" });
  expect((await say(null, "关掉雨声")).layers).toBe("wind");
  expect((await say("deep_rain_night", "关掉雨声")).layers).toBe("");
});

it("says once that it is silent", async () => {
  expect((await say("stream", "把水声关了，都关掉", "sound_off")).answer).not.toMatch(/现在没有.*现在没有/);
});

it("ends the sound when it is told to", async () => {
  expect(await say("stream", "这个放半小时就自己停哈", "sound_change")).toMatchObject({
    timerMinutes: 30,
    volume: 0.5,
  });
  const both = await say("stream", "换成海浪 小点声 二十分钟后停", "sound_change");
  expect(both).toMatchObject({ layers: "ocean", timerMinutes: 20, volume: 0.3 });
  stopPlayback();
  const { answer, timerMinutes } = await say(null, "半小时后停", "sound_change");
  expect([answer, timerMinutes]).toEqual(["现在没有声音在放。下次放起来，30 分钟后声音自己停。", 30]);
});

it.each([
  ["放点雨声", "小声放点雨声，半小时后关掉", "rain_terrace"],
  ["听海边的声音", "听海边的声音，轻轻的，放三十分钟", "ocean"],
])("reads the rest of a message that plainly asks for a sound: %s", async (text, message, currentSceneId) => {
  await startOffered(await soundPlayTool.run({ text, message }));
  expect(getPlayerState()).toMatchObject({ currentSceneId, timerMinutes: 30, volume: 0.35 });
});

it("gets no louder for who wants it softer", async () => {
  await playScene("stream");
  setVolume(0);
  await soundPlayTool.run({ text: "声音小点" });
  expect(getPlayerState().volume).toBe(0);
});
