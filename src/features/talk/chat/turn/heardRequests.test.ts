import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk, through, until } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { rollCivilDays } from "@/core/time";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

/** With the forms of the cards that may open, and what reads a dream: to load them takes real time. */
async function open() {
  const talk = await openTalk(server);
  const [{ creativeTools }, { loadToolView }, pages, sound] = await Promise.all([
    import("@/features/talk/creativeTools/creativeTools"),
    import("@/features/talk/creativeTools/toolViews"),
    import("@/ui/pages"),
    import("@/features/sound/sound"),
    import("@/features/talk/dreams/findDreamText"),
  ]);
  await Promise.all(creativeTools().map(loadToolView));
  const know = async (...texts: string[]) => {
    for (const text of texts) await through(talk.addMemory({ text, kind: "fact", source: "user", salience: 0.8 }));
  };
  const known = () => talk.listMemoriesForUi().map(({ text }) => text);
  return { ...talk, ...pages, ...sound, know, known };
}

describe.each([
  ["with the server", false],
  ["without it", true],
])("words that no rule knows, %s", (_, isOffline) => {
  it("reach what they ask for", async () => {
    const talk = await open();
    if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
    const answers: [string, unknown][] = [
      ["昨晚睡了几个小时啊我", { agentResult: { kind: "error", message: "暂无昨夜睡眠记录" } }],
      ["放点哗哗的水声", { agentResult: { kind: "sounds" } }],
      ["不要放了 舍友要睡觉", { text: "好，声音已为你关掉。" }],
      ["讲个故事吧 大人听的那种", { role: "tool", tool: "bedtime_story" }],
      ["我来给你讲个故事", { chatStyle: "chat" }],
      ["哄我睡觉", { role: "tool", tool: "bedtime_story" }],
      ["快点让我睡着吧 求你", { role: "tool", tool: "meditation" }],
      ["没啥说的了，我就想赶紧睡着。有没有啥办法", { chatStyle: "chat" }],
      ["从脚趾头一路松上来那个 带我做一遍", { role: "tool", tool: "meditation", toolState: { play: "scan" } }],
      ["梦到掉牙是啥意思啊", { role: "tool", tool: "dream_interpret", toolState: { dreamText: "掉牙" } }],
      ["今晚你替我去梦里看看大海", { role: "tool", tool: "dream_standin", toolState: { wish: "替我去看看大海" } }],
      ["把我以前记的梦翻出来看看", { role: "tool", tool: "dream_archive" }],
      ["手环还剩多少电啊", { text: expect.stringMatching("设备还没连上") }],
      ["帮忙把枕头配对一下", { text: expect.stringMatching("^枕头、床垫和雷达在设备页里添加") }],
      ["6点半一定要叫我！！", { text: expect.stringMatching("^到点叫人这事我做不来。用手机的闹钟") }],
      ["梦到我奶奶在院子里摘葡萄，帮我存下来", { text: expect.stringMatching("^记下了：「我奶奶在院子里摘葡萄」") }],
      ["带我去商城逛逛", { text: "好，带你去商城看看。" }],
      ["帮我解解这个梦 我在天上飞", { tool: "dream_interpret", toolState: { dreamText: "我在天上飞" } }],
      ["昨晚梦见在云上头喝茶", { chatStyle: "chat" }],
      ["把刚才那个梦写到本子里 一会儿准忘", { text: expect.stringMatching("^记下了：「在云上头喝茶」") }],
    ];
    for (const [words, answer] of answers)
      expect((await talk.say(words)).at(-1), words).toMatchObject(answer as object);
  });
});

it("keeps the fact and not the request, once the second ear has let it pass", async () => {
  const talk = await open();
  const route = "POST /ai/companion-style-route";
  server.faults.add({ on: route, delayMs: 1000 });
  const turn = talk.send("我婆娘是腊月初八生的你记到哈");
  await until(() => talk.currentChatMessages().at(-1)?.memoryControl === true);
  expect(talk.known()).toEqual([]);
  await through(turn);
  expect(talk.known()).toEqual(["我婆娘是腊月初八生的"]);
  expect((await talk.say("我婆娘哪天生的，你还记得不"))[1]?.text).toBe("我记着：「我婆娘是腊月初八生的」。");

  server.faults.clear();
  server.faults.add({ on: route, body: { text: JSON.stringify({ redFlag: true }) } });
  await talk.say("我左边耳朵听不清你心头要有个数");
  expect([talk.currentDanger() !== null, talk.known()]).toEqual([true, ["我婆娘是腊月初八生的"]]);
});

it("doesn't tell a friend's name to who asks after a medicine, and knows his own however it was told", async () => {
  const talk = await open();
  await talk.know("我女朋友叫小雨", "我叫周敏");
  const answer = async (words: string) => (await talk.say(words))[1]?.text;
  expect(await answer("我上次跟你讲过的那个药叫什么来着")).not.toMatch("小雨");
  expect(await answer("你还记得我姓什么吗")).toBe("我记着：「我叫周敏」。");
  await talk.know("我婆婆姓孙", "我妈生日是三月八号");
  expect(await answer("你还记得我姓什么吗")).toBe("我记着：「我叫周敏」。");
  expect(await answer("你记得我几时生日吗")).not.toMatch("三月八号");
  await through(talk.clearAllMemories());
  expect(await answer("你记得我几时生日吗")).toMatch("这件事我没记着");
});

it("asks about each memory that may be meant before it forgets one", async () => {
  const talk = await open();
  await talk.know("我老公打呼噜", "我老公在外地上班", "我怕黑");
  const [told, question] = await talk.say("剛剛說我跟老公的事，妳忘掉好嗎");
  expect([told?.memoryControl, question?.text]).toEqual([true, expect.stringMatching(/^要我忘掉「我老公.+」吗？$/)]);
  expect(talk.known()).toHaveLength(3);
  expect((await talk.say("留着"))[1]?.text).toMatch(/^好，我还记着。要我忘掉「我老公.+」吗？$/);
  expect((await talk.say("忘掉它"))[1]?.text).toMatch(/^好，我不记「我老公.+」了。$/);
  expect(talk.known()).toHaveLength(2);
  expect((await talk.say("别记我怕黑的事了"))[1]?.text).toBe("要我忘掉「我怕黑」吗？");
  expect((await talk.say("那个电话号码不要存在你那里"))[1]?.text).toMatch("我记着的事里没有这一件");
  await talk.say("把你记的我那些事全部清空");
  expect([talk.isPageOpen("memory"), talk.known()]).toEqual([true, expect.objectContaining({ length: 2 })]);
});

it("opens the page of another night with its date and hours", async () => {
  const talk = await open();
  const [, answer] = await talk.say("前天晚上11点睡到6点，补记一下");
  expect(answer?.text).toMatch(/^好，打开「录入睡眠」了，记的是.+晚到.+早。看一眼时间对不对，点保存就记下了。$/);
  const { getLastNightDate } = await import("@/features/nights/sleep/lastNight");
  const nightDate = rollCivilDays(getLastNightDate(), -1);
  expect(talk.openedPages()).toMatchObject([
    { name: "sleepEntry", told: { nightDate, bedtime: "23:00", wakeTime: "06:00" } },
  ]);
});

describe("in an open consultation", () => {
  it.each([
    ["先不说这个了", "paused", { chatStyle: "chat" }],
    ["放点哗哗的水声", "active", { agentResult: { kind: "sounds" } }],
    ["6点半一定要叫我！！", "active", { chatStyle: "consult" }],
  ])("%s leaves it %s", async (words, status, answer) => {
    const talk = await open();
    await talk.say("最近总是半夜醒怎么办");
    expect((await talk.say(words))[1]).toMatchObject(answer);
    expect((talk.getConsultSessionSync() ?? talk.getPausedConsultSessionSync())?.status).toBe(status);
  });
});

it("answers what stands beside the word that leaves a consultation, and all of it where that comes last", async () => {
  const talk = await open();
  const asked = vi.spyOn(globalThis, "fetch");
  for (const [words, question] of [
    ["等会儿再聊这个，今天领导又骂我了", "今天领导又骂我了"],
    ["今天领导又骂我了，我不想说了", "今天领导又骂我了，我不想说了"],
  ] as const) {
    await talk.say("最近总是半夜醒怎么办");
    await talk.say(words);
    const sent = asked.mock.calls.filter(([address]) => String(address).endsWith("/ai/chat")).at(-1)?.[1]?.body;
    expect(JSON.parse(String(sent)).message).toBe(question);
  }
  asked.mockRestore();
});

it("reads a dream to who has told one, and asks nobody else for one", async () => {
  const talk = await open();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  expect((await talk.say("为什么我老是哭")).at(-1)?.offer).toBeUndefined();
  await talk.say("昨晚梦见掉牙了");
  expect((await talk.say("帮我解解")).at(-1)).toMatchObject({ tool: "dream_interpret" });
});

it("ends a sound while Velmo still thinks, and her answer comes all the same", async () => {
  const talk = await open();
  await talk.say("放雨声");
  server.faults.add({ on: "POST /ai/chat", delayMs: 3000 });
  const thinking = talk.send("今天有点累");
  await until(() => talk.seen.isTyping && server.faults.log.some(({ path }) => path === "/ai/companion-style-route"));
  await talk.say("不要放了 舍友要睡觉");
  expect([talk.isMixOn(), talk.seen.toasts, talk.seen.isTyping]).toEqual([false, [], true]);
  await through(thinking);
  expect(talk.texts().at(-1)).not.toBe("好，声音已为你关掉。");
});

it("changes what plays, however that is put", async () => {
  const talk = await open();
  await talk.say("放海浪声");
  for (const [words, answer] of [
    ["雨声也加进来", "加上「夏雨」了"],
    ["里面加点雷", "加上「雷雨」了"],
    ["雷不要了", "雷声去掉了"],
    ["汤里加点水", ""],
    ["换成火车咣当的", "火车我这儿没有"],
    ["等我睡着你就关了", "60 分钟后声音自己停"],
    ["工作换成倒班的了", ""],
  ] as const)
    expect((await talk.say(words))[1], words).toMatchObject(
      answer ? { text: expect.stringMatching(answer) } : { chatStyle: "chat" },
    );
});

it("promises no story while the phone records the night", async () => {
  const talk = await open();
  const { acquireAudioSession } = await import("@/features/sound/voice/audioSession");
  await through(acquireAudioSession("sleep_monitor"));
  const told = await talk.say("讲个睡前故事");
  expect(told.map(({ text }) => text)).toEqual([
    "讲个睡前故事",
    "手机正在记今晚的声音，故事先欠着。结束睡眠监测就能听。",
  ]);
});

it("plays, ends and keeps in the dark what is asked for, and does nothing else there", async () => {
  const talk = await open();
  const { carryOut } = await import("@/features/talk/companion/carryOut");
  const answer = async (words: string) => {
    const outcome = carryOut(words);
    return outcome && (await through(outcome));
  };
  for (const talkOnly of [
    "外面太吵了",
    "昨晚睡了几个小时啊我",
    "别响了 我妈打电话来了",
    "我在开车，有点困，放点哗哗的水声",
  ])
    expect(await answer(talkOnly), talkOnly).toBeNull();
  expect(await answer("放点哗哗的水声")).toMatch(/^好，帮你放上/);
  expect(await answer("有什么声音能放")).toMatch(/^有(「\S+?」){5}，想换哪段说名字就行。$/);
  expect(await answer("不要放了 舍友要睡觉")).toBe("好，声音已为你关掉。");
  expect(talk.isMixOn()).toBe(false);
  expect(await answer("帮我记住周五要去接孩子")).toMatch(/周五要去接孩子$/);
  await through(carryOut("帮我记住我怕狗", async () => true)!);
  expect(talk.listMemoriesForUi().map(({ text }) => text)).toEqual(["周五要去接孩子"]);
});
