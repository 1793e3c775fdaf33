import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk, through, until } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { WHAT_THE_APP_DOES } from "@/features/mind/velmo/persona/companionPrompt";
import { newMessage } from "../model/chatMessage";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let sound: typeof import("@/features/sound/sound");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
  sound = await import("@/features/sound/sound");
  const [{ creativeTools }, { loadToolView }] = await Promise.all([
    import("@/features/talk/creativeTools/creativeTools"),
    import("@/features/talk/creativeTools/toolViews"),
  ]);
  await Promise.all(creativeTools().map(loadToolView));
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

const known = () => talk.listMemoriesForUi().map(({ text }) => text);
const replies = async (words: string) => (await talk.say(words)).filter(({ role }) => role !== "user");

it("does what is said to the sound, and answers what else is asked in the same breath", async () => {
  await through(talk.addMemory({ text: "我早上八点吃降压药", kind: "fact", source: "user", salience: 0.8 }));
  for (const [words, answer] of [
    ["关掉雨声，我几点吃降压药", "我早上八点吃降压药"],
    ["关了吧 给我讲个故事", "bedtime_story"],
    ["把声音关掉，记住我女儿叫小燕", "我女儿叫小燕"],
    ["我妈生日是腊月初八记住啊 把声音关掉", "我妈生日是腊月初八"],
    ["我妈对花生过敏，记住了啊，雨声关了吧", "我妈对花生过敏"],
    ["我爸上个月走了，把声音关掉吧", "chatStyle"],
  ] as const) {
    await through(sound.playScene("rain_terrace"));
    const told = await replies(words);
    expect([words, sound.isMixOn(), JSON.stringify(told.at(-1))]).toEqual([
      words,
      false,
      expect.stringContaining(answer),
    ]);
    expect(told[0]?.text, words).toMatch("声音已为你关掉");
  }
});

it("hears a wish behind other talk", async () => {
  await through(sound.playScene("rain_terrace"));
  expect((await replies("谢了，我去睡了，雨声一小时后停"))[0]?.text).toContain("60 分钟");
  expect(JSON.stringify(await replies("哈哈你还挺会逗。给我讲个短的故事吧"))).toContain("bedtime_story");
  expect((await replies("行 就它 对了 明早提醒我带医保卡 我要去给我妈拿药"))[0]?.text).toMatch("提醒这事我做不来");
  sound.stopPlayback();
  expect((await replies("好 小声点。你说句好听的哄哄我呗"))[0]?.text).not.toMatch("声音");
  expect((await replies("早上浇浇花，听听戏，挺好。你给我讲个故事吧"))[0]?.text).not.toMatch("戏");
});

it("hears her own chip for the sound while she thinks", async () => {
  await through(sound.playScene("rain_terrace"));
  server.faults.add({ on: "POST /ai/chat", delayMs: 3000 });
  const answered = talk.send("今天有点累");
  await until(() => talk.seen.isTyping);
  await through(talk.send("关掉声音"));
  expect([sound.isMixOn(), talk.seen.toasts]).toEqual([false, []]);
  await through(answered);
});

it("takes a yes for what was offered, and a no for none of it", async () => {
  await talk.say("提醒我明天给妈妈打电话");
  await talk.say("好");
  expect(known()).toEqual(["明天给妈妈打电话"]);
  await through(sound.playScene("rain_terrace"));
  for (const [consent, isOn] of [
    ["想听。", true],
    ["不用了", false],
    // Who ended the rain and says "all right" doesn't want it back.
    ["好吧。", false],
  ] as const) {
    await through(sound.playScene("rain_terrace"));
    await talk.say("停");
    expect(sound.isMixOn()).toBe(false);
    await talk.say(consent);
    expect([consent, sound.isMixOn()]).toEqual([consent, isOn]);
  }
});

it("starts nothing when a yes answers the card and not the offer before it", async () => {
  await through(sound.playScene("rain_terrace"));
  for (const words of ["停", "我不想活了", "要"]) await talk.say(words);
  expect(sound.isMixOn()).toBe(false);
});

it("answers a yes to words that only stand for a yes, or do nothing", async () => {
  for (const quoted of ["好的", "今天辛苦了"]) {
    await through(talk.appendChatMessages({ ...newMessage(), role: "ai", text: `想接着聊，就说「${quoted}」。` }));
    expect((await talk.say("好"))[1]?.role, quoted).toBe("ai");
  }
});

it("is told only of words that do something", async () => {
  const { readMessage } = await import("./readMessage");
  const quoted = [...WHAT_THE_APP_DOES.matchAll(/「([^」，]{3,})」/g)].map(([, words = ""]) => words);
  await through(sound.playScene("rain_terrace"));
  const inVain = quoted.filter((words) => {
    const { sound: forSound, other } = readMessage(words);
    return !forSound && !other;
  });
  expect([quoted.length > 6, inVain]).toEqual([true, ["我记下了"]]);
});

it.each([
  ["那我十点面试 几点起啊", "今早我几点起的"],
  ["嘿嘿 我唱得咋样 打几分", "我昨晚睡得咋样 打几分"],
  ["他说是吗 最近睡得好", "最近睡得好吗 给我看看"],
  ["随便挑一个 我听你的", "随便挑一个故事"],
  ["看他睡着的样子好后悔", "我睡不着 帮帮我"],
  ["下雨嘛 没人出来", "下雨声 明天要早起"],
  ["嗯 少浇点水 记住了", "我妈生日八号 记住了"],
  ["周五 体检报告出来了", "昨晚的睡眠报告"],
  ["我定个七点的闹钟", "明早七点叫我"],
  ["翻出来我初中的日记", "打开梦境日记"],
  ["昨晚跟室友打赌 看谁能先睡着", "昨晚几点睡着的"],
])("starts nothing at %s, and something at %s", async (talks, wishes) => {
  const [{ readMessage }, { halfHeard }] = await Promise.all([import("./readMessage"), import("./halfHeard")]);
  const isWish = (words: string) => {
    const { sound: forSound, other } = readMessage(words);
    return Boolean(forSound || other || halfHeard(words, []));
  };
  expect([talks, wishes].map(isWish)).toEqual([false, true]);
});
