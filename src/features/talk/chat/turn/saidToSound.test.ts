import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let sound: typeof import("@/features/sound/sound");
let worry: typeof import("../routing/worry");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeAll(async () => {
  server = await startServer();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-24T22:40:00+08:00") });
  talk = await openTalk(server);
  sound = await import("@/features/sound/sound");
  worry = await import("../routing/worry");
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

async function say(words: string, isSilent = false) {
  await through(talk.changeChatMessages(() => []));
  talk.session.lastAnswer = null;
  worry.forgetWorry();
  await through(sound.playScene("rain_terrace"));
  if (isSilent) sound.stopPlayback();
  sound.setVolume(0.7);
  let replies: Awaited<ReturnType<typeof talk.say>> = [];
  for (const message of words.split(" / ")) replies = await talk.say(message);
  return { answer: replies.at(-1)?.text, isOn: sound.isMixOn(), volume: sound.getPlayerState().volume };
}

it.each(["雨太大了 没去成", "对象嫌我吵 让我小声点", "室友又打游戏到现在 / 吵死了"])(
  "neither turns the rain down nor asks whether it shall for %s",
  async (words) => {
    const { answer, ...heard } = await say(words);
    expect(heard).toEqual({ isOn: true, volume: 0.7 });
    expect(answer).not.toMatch(/^要我/);
  },
);

it.each([
  ["雨太大了 小点", 0.5],
  ["静音 / 恢复", 0.7],
])("does what is said to the rain: %s", async (words, volume) => {
  const heard = await say(words);
  expect(heard.isOn).toBe(true);
  expect(heard.volume).toBeCloseTo(volume);
});

it.each([
  ["弟弟闹了一晚上 / 睡了", false],
  ["被老板骂了 / 睡了", true],
  ["睡不着 / 雨", true],
  ["我在海边呢 / 黑的，就听见浪 哗 哗", false],
  ["今天好累 / 雨声", true],
  ["关掉声音 / 楼下烧烤又没关，一股焦味进来", false],
])("begins a sound in silence only where one is asked for: %s", async (words, isOn) => {
  expect((await say(words, true)).isOn).toBe(isOn);
});
