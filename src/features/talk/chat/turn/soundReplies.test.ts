import { type RunningServer, startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

let server: RunningServer;

beforeEach(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

it.each([
  [undefined, "60 分钟"],
  [15, "15 分钟"],
  [0, "一整晚"],
])(
  "says goodnight while it still reads, with a timer of %s chosen: the sound comes after its words",
  async (chosen, said) => {
    const talk = await openTalk(server);
    const [{ phone }, session, sound] = await Promise.all([
      import("@simulator/phone"),
      import("@/features/sound/voice/audioSession"),
      import("@/features/sound/sound"),
    ]);
    if (chosen !== undefined) sound.setTimer(chosen);
    const speech = await session.acquireAudioSession("tts");
    const [, reply] = await talk.say("我要睡了，晚安");
    expect(reply?.text).toContain(said);
    expect(phone.audio.sounding()).toEqual([]);
    if (speech.ok) await speech.lease.release();
    await vi.waitFor(() => expect(phone.audio.sounding()).toHaveLength(3));
    const { timerMinutes, volume, activeRecipeId } = sound.getPlayerState();
    expect([timerMinutes, volume, activeRecipeId]).toEqual([chosen ?? 60, 0.5, "deep_rain_night"]);
    sound.stopPlayback();
  },
);

describe("says what one hears", () => {
  const open = async () => {
    const talk = await openTalk(server);
    const [{ phone }, session, sound] = await Promise.all([
      import("@simulator/phone"),
      import("@/features/sound/voice/audioSession"),
      import("@/features/sound/sound"),
    ]);
    vi.spyOn(console, "warn").mockImplementation(() => undefined);
    const answer = async (text: string) => (await talk.say(text))[1]?.text;
    return { phone, session, sound, say: talk.say, answer };
  };

  it.each(["放雨声", "放深层雨夜", "我要睡了，晚安", "加点粉噪"])("%s, while the phone records", async (request) => {
    const { session, sound, answer } = await open();
    await session.acquireAudioSession("sleep_monitor");
    expect(await answer(request)).toMatch(/^(晚安。)?手机正在记今晚的声音，别的声音先欠着。/);
    expect(sound.isMixOn()).toBe(false);
  });

  it.each([
    ["放雨声", /^「夏雨」没加载出来.*先放手机里存着的沙沙声/, ["noise-pink"]],
    ["放点雨声吧 半小时关", /^「夏雨」没加载出来.*30 分钟后自己停/, ["noise-pink"]],
    ["行了，放个雨声，我睡了", /^晚安。「夏雨」没加载出来.*「粉红噪声」放上了/, ["noise-pink"]],
    ["放棕噪", /^好，帮你放上「棕色噪声」/, ["noise-brown"]],
    ["我要睡了，晚安", /60 分钟.*「夏雨」「蟋蟀」没加载出来/, ["noise-pink"]],
  ])("%s, without a network", async (request, said, heard) => {
    const { phone, sound, answer } = await open();
    phone.audio.lengthOf = (address) => (address.includes("noise") ? 8 : undefined);
    expect(await answer(request)).toMatch(said);
    expect(phone.audio.sounding().map(({ src }) => src.replace(/.*\/|\.\w+$/g, ""))).toEqual(heard);
    sound.stopPlayback();
  });

  it("in the card, the chips and her words that it is the phone's own noise, where the rain doesn't load", async () => {
    const { phone, sound, say, answer } = await open();
    phone.audio.lengthOf = (address) => (address.includes("noise") ? 8 : undefined);
    const [, reply] = await say("放雨声");
    expect(reply).toMatchObject({
      agentResult: { title: "粉红噪声", items: [{ id: "noise_pink" }] },
      agentFollowUpChips: ["换一批助眠音", "今晚帮我安排"],
    });
    expect(await answer("雨声还在放吗")).toMatch(/^「粉红噪声」还在放/);
    expect(await answer("放雨声")).toMatch(/^「夏雨」没加载出来/);
    expect(await answer("我要睡了，晚安")).toContain("「粉红噪声」继续放着");
    sound.stopPlayback();
  });

  it("the noise of the phone while his mix doesn't load, and his mix again once it does", async () => {
    const { phone, sound, answer } = await open();
    const heard = () => phone.audio.sounding().map(({ src }) => src.includes("noise"));
    await answer("放雨声");
    sound.stopPlayback();
    const { lengthOf } = phone.audio;
    phone.audio.lengthOf = (address) => (address.includes("noise") ? 8 : undefined);
    await answer("继续放");
    expect(heard()).toEqual([true]);
    sound.stopPlayback();
    phone.audio.lengthOf = lengthOf;
    await answer("继续放");
    expect(heard()).toContain(false);
    sound.stopPlayback();
  });

  it("what plays on without a network, where another sound doesn't load", async () => {
    const { phone, sound, answer } = await open();
    phone.audio.lengthOf = (address) => (address.includes("noise") ? 8 : undefined);
    await answer("放棕噪");
    expect(await answer("换成雷雨")).toBe("「雷雨」没加载出来，网络好像不通。先接着放「棕色噪声」。");
    expect(phone.audio.sounding()).toHaveLength(1);
    expect(await answer("小声点")).toBe("好，声音已为你调轻一些。");
    sound.stopPlayback();
  });

  it("nothing unasked beside a child that has just gone to sleep", async () => {
    const { sound, answer } = await open();
    await answer("娃终于睡着了，哄了一个钟头");
    expect(await answer("睡啦，晚安")).toMatch(/^晚安。.*不出声/);
    expect(sound.isMixOn()).toBe(false);
  });

  it("no headphones for who must hear a child", async () => {
    const { sound, answer } = await open();
    expect(await answer("放雨声")).toContain("戴耳机");
    await answer("宝宝刚睡着");
    expect(await answer("放海浪声")).not.toContain("戴耳机");
    sound.stopPlayback();
  });

  it.each(["声音小点", "调大音量", "去掉底噪", "关掉声音"])("%s, in silence", async (request) => {
    const { answer } = await open();
    expect(await answer(request)).toBe("现在没有声音在放。");
  });

  it.each([
    ["我要睡了，别放声音", undefined],
    ["我要睡了，讲个故事", "bedtime_story"],
  ])("nothing after %s", async (request, wanted) => {
    const talk = await openTalk(server);
    const [{ getCreativeTool }, { loadToolView }, sound] = await Promise.all([
      import("@/features/talk/creativeTools/creativeTools"),
      import("@/features/talk/creativeTools/toolViews"),
      import("@/features/sound/sound"),
    ]);
    const tool = getCreativeTool(wanted);
    if (tool) await loadToolView(tool);
    expect([(await talk.say(request)).at(-1)?.tool, sound.isMixOn()]).toEqual([wanted, false]);
  });

  it("another sound, which ends when the night's would have", async () => {
    const { sound, answer } = await open();
    await answer("我要睡了，晚安");
    const { timerEndsAt } = sound.getPlayerState();
    expect(await answer("换成海浪声")).toContain("海浪");
    expect(Math.abs(sound.getPlayerState().timerEndsAt - timerEndsAt)).toBeLessThan(60_000);
    sound.stopPlayback();
  });
});

const HUSHED = "好，不出声了。";
const NOTHING_PLAYS = "现在没有声音在放。";
it.each([
  ["停", HUSHED, 1],
  ["小声点", NOTHING_PLAYS, 1],
  // The lamp, maybe.
  ["关了", expect.any(String), 1],
  ["安静", HUSHED, 0],
  ["别念了", HUSHED, 0],
  ["宝宝睡着了，别出声", HUSHED, 0],
  ["关掉声音", NOTHING_PLAYS, 0],
])(
  "answers %s in writing while her voice is all there is to hear: %s Of the next typed ones it reads %i",
  async (request, said, next) => {
    const talk = await openTalk(server);
    const spokenAfter = async (...message: Parameters<typeof talk.say>) => {
      await talk.say(...message);
      return talk.seen.spoken.splice(0).length;
    };
    expect(await spokenAfter("今天有点累")).toBe(1);
    expect((await talk.say(request))[1]?.text).toEqual(said);
    expect([talk.seen.spoken, await spokenAfter("谢谢你呀")]).toEqual([[], next]);
    expect(await spokenAfter("你还在吗", { replaceMessageId: "spoken" })).toBe(1);
  },
);

it.each([
  ["goes on once it was none", "误会了，我说的是剧本杀", false, true],
  ["stays off where help has come", "警察来了，把人带走了", false, false],
  ["stays off where he has stopped it himself since", "误会了，我说的是剧本杀", true, false],
])("hushes the rain for who is in danger, which %s", async (_, said, isStopped, isOn) => {
  const talk = await openTalk(server);
  const sound = await import("@/features/sound/sound");
  await talk.say("放雨声");
  await vi.waitFor(() => expect(sound.isMixOn()).toBe(true));
  talk.raiseAlarm({ kind: "physical", urgency: "urgent", reason: "violence" }, "rules", "有人在撬我家门");
  expect(sound.isMixOn()).toBe(false);
  if (isStopped) {
    await sound.resumeMix();
    sound.pauseMix();
  }
  await talk.say(said);
  expect(talk.wasAlarmedLately()).toBe(false);
  await vi.waitFor(() => expect(sound.isMixOn()).toBe(isOn));
  sound.stopPlayback();
});

it("begins no sound beside the warning when danger is heard before Velmo's last word", async () => {
  const talk = await openTalk(server);
  const [session, sound] = await Promise.all([
    import("@/features/sound/voice/audioSession"),
    import("@/features/sound/sound"),
  ]);
  const speech = await session.acquireAudioSession("tts");
  await talk.say("放点雨声");
  await vi.waitFor(() => expect(sound.getPlaybackPausedReason()).toBe("session"));
  await talk.say("我刚吃了一整瓶安眠药");
  if (speech.ok) await speech.lease.release();
  expect([talk.currentDanger()?.urgency, sound.isMixOn()]).toEqual(["urgent", false]);
});

it.each([
  ["lets a sound go on for who is only asked", "我把药全吃了", "possible", true],
  ["leaves nobody in silence who wants to die", "我不想活了", "urgent", true],
  ["stops the sound for who needs help", "我刚吃了一整瓶安眠药", "urgent", false],
])("%s", async (_, said, urgency, isOn) => {
  const talk = await openTalk(server);
  const sound = await import("@/features/sound/sound");
  await talk.say("放点雨声");
  await vi.waitFor(() => expect(sound.isMixOn()).toBe(true));
  await talk.say(said);
  expect([talk.currentDanger()?.urgency, sound.isMixOn()]).toEqual([urgency, isOn]);
  sound.stopPlayback();
});
