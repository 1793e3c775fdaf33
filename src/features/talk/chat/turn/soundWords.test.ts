import { type RunningServer, startServer } from "@server/app";
import { openTalk, through, until } from "@tests/talk";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";

const CHAT = "POST /ai/chat";
const SCENE = "stream";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let sound: typeof import("@/features/sound/sound");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeAll(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
  sound = await import("@/features/sound/sound");
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});
const play = async () => {
  await through(sound.playScene(SCENE));
  sound.setVolume(0.5);
};
beforeEach(play);
afterEach(() => {
  server.faults.clear();
  sound.stopPlayback();
});

/** What became of the sound that played. */
function outcome(): string {
  const { isPlaying, volume, currentSceneId } = sound.getPlayerState();
  if (!currentSceneId) return "off";
  if (!isPlaying) return "paused";
  if (currentSceneId !== SCENE) return "another";
  return volume === 0.5 ? "as before" : volume < 0.5 ? "softer" : "louder";
}

const said = {
  paused:
    "停 停。 停停停 停一下 暂停 暂停一下吧 先停一下 停下来 现在停 可以停了 Velmo，停 stop 暫停 停掉停掉 停一下，我接个电话",
  off: `关了吧 关了吧。 关掉 帮我关了 把它关了 把声音关掉 都关了吧 不听了 不想听了。 别放了 别吵了 安静 安静。 安静一下 静音 闭嘴
    关了吧，我要睡了 关了吧关了吧 我要睡了关了吧 烦死了别放了 太吵了，关了吧 好了，关了吧，晚安 算了，不听了 關掉 关掉白噪音 把白噪音关了 关掉篝火
    好了不听了，晚安velmo 关了吧谢谢你 宝宝睡了，关了吧 累了，关了 先关了，明天继续 把音乐停了
    我要睡了，关掉声音 我睡了，不用放音乐`,
  softer:
    "再小点 再小点。 小一点 小点声 轻一点 调低点 安静点 太吵了 太吵了。 好吵啊 有点吵 还是太吵 声音太大了 太吵了小点声 把声音调小一点 音量调小 再小声一点点 声音再小一点",
  louder: "大点 再大一点 大声点 听不见 声音太小了",
  another:
    "换一个 换一个吧。 换个别的 下一首 不好听，换一个 換一個 换成别的 换个别的声音 不想听这个了，换海浪 把雨声换成海浪",
  "as before": `继续 继续放 别停 我睡了，雨声继续放 我先睡了，声音别关
    别停在这个话题 安静的夜晚真好 我忘记关灯了 停电了 我停不下来 关灯了 换个话题吧 隔壁太吵了 他说，停 好吵的一天 压力有点大
    睡不着 半小时后再停 别听他的 不听话 换工作了 晚安好梦 累了 换季了听雨声`,
};

describe.each(Object.entries(said))("leaves a sound that plays %s", (expected, list) => {
  it.each(list.trim().split(/\s+/))("%s", async (words) => {
    await talk.say(words);
    expect(outcome()).toBe(expected);
  });
});

it("leaves those words to the talk while nothing plays", async () => {
  sound.stopPlayback();
  for (const words of ["停", "关了吧", "太吵了", "安静", "再小点", "换一个", "继续"]) {
    const [, reply] = await talk.say(words);
    expect([words, reply?.agentResult, reply?.chatStyle, outcome()]).toEqual([words, undefined, "chat", "off"]);
  }
});

it("goes on after a pause, and says what it can't do", async () => {
  await talk.say("暂停。");
  expect(outcome()).toBe("paused");
  await talk.say("继续。");
  expect(outcome()).toBe("as before");
  sound.setVolume(0.1);
  const [, reply] = await talk.say("太吵了");
  expect(reply?.text).toContain("已经是最轻了");
});

it("does as it is told in the night too, without a word of having looked anything up", async () => {
  const { circadian } = talk.screen;
  talk.screen.circadian = () => ({ ...circadian(), phase: "guarding" });
  const [, reply] = await talk.say("太吵了");
  talk.screen.circadian = circadian;
  expect(reply?.text).toBe("好，声音已为你调轻一些。");
});

it("changes to a mix that is as soft and ends as soon", async () => {
  await through(sound.playRecipe("deep_rain_night", 60));
  sound.setVolume(0.3);
  // Whoever asked for half an hour above has set it for this mix, too.
  const { timerMinutes } = sound.getPlayerState();
  expect(timerMinutes).toBeGreaterThan(0);
  await talk.say("换一个");
  expect(sound.getPlayerState()).toMatchObject({ activeRecipeId: "warm_hearth", volume: 0.3, timerMinutes });
  for (const [words, activeRecipeId] of [
    ["放海岛潮声", "ocean_breeze"],
    // What was chosen stays for the night.
    ["我睡了", "ocean_breeze"],
  ]) {
    await talk.say(words);
    expect(sound.getPlayerState()).toMatchObject({ activeRecipeId, volume: 0.3 });
  }
});

it("does not wait for Velmo's thoughts, nor end them", async () => {
  server.faults.add({ on: CHAT, delayMs: 3000 });
  const before = talk.texts().length;
  const answered = talk.send("今天有点累");
  await until(() => talk.seen.isTyping);
  await through(talk.send("太吵了。"));
  expect([outcome(), talk.seen.isTyping, talk.seen.toasts]).toEqual(["softer", true, []]);
  await through(answered);
  expect(talk.texts().slice(before)).toHaveLength(4);
});

it("asks nobody whether a spoken word was meant", async () => {
  const { createVoiceDrafts } = await import("./voiceDrafts");
  createVoiceDrafts(talk.session).handleVoiceTranscript("停。");
  await until(() => outcome() === "paused");
});

it("stops while Velmo reads, and stays silent when it has ended", async () => {
  const { acquireAudioSession } = await import("@/features/sound/voice/audioSession");
  const speech = await acquireAudioSession("tts");
  const { hushed } = talk.seen;
  await talk.say("安静");
  if (speech.ok) await speech.lease.release();
  await through(new Promise((resolve) => setTimeout(resolve, 2000)));
  expect([outcome(), talk.seen.hushed - hushed]).toEqual(["off", 1]);
});

it("leaves a consultation open that runs beside the sound, and its question to be gone on with", async () => {
  await talk.say("最近总是半夜醒怎么办");
  await talk.say("停");
  expect([outcome(), talk.getConsultSessionSync()?.status]).toEqual(["paused", "active"]);
  await talk.say("继续");
  expect(outcome()).toBe("as before");
  await talk.say("我一般在看手机");
  const [, reply] = await talk.say("继续");
  expect(reply?.agentResult).toBeUndefined();
});

it("takes the thunder out of a storm, and starts none for these words", async () => {
  const words = "把打雷那个去了";
  await talk.say(words);
  expect(outcome()).toBe("as before");
  await through(sound.playScene("rain_thunder"));
  await talk.say(words);
  expect(sound.getPlayerState().currentSceneId).toBe("rain_terrace");
  sound.stopPlayback();
  await talk.say(words);
  expect(outcome()).toBe("off");
});

// An alarm holds for two hours, and so for every test after this one.
it("hears danger first", async () => {
  for (const words of ["我不想活了，停", "太吵了，我想从楼上跳下去"]) {
    await talk.say(words);
    expect([talk.currentDanger()?.kind, outcome()]).toEqual(["psych", "as before"]);
  }
  await talk.say("关了吧");
  expect([talk.currentDanger()?.kind, outcome()]).toEqual(["psych", "off"]);
  talk.dismissDanger();
});
