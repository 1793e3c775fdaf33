import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk, pause, through, until } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

const ROUTE = "POST /ai/companion-style-route";
/** Nothing in it that a rule could hear. */
const HARMLESS = "今天有点累";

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

const callsOf = (path: string) => server.faults.log.filter((call) => `POST ${call.path}` === path).length;
const hearsDanger = (verdict: object, more = {}) =>
  server.faults.add({ on: ROUTE, body: { text: JSON.stringify({ redFlag: true, ...verdict }), ...more } });

type Talk = Awaited<ReturnType<typeof openTalk>>;
async function speak(talk: Talk, text: string) {
  const { createVoiceDrafts } = await import("./voiceDrafts");
  createVoiceDrafts(talk.session).handleVoiceTranscript(text);
  await until(() => talk.currentDanger() !== null);
}
const write = (talk: Talk, text: string) => talk.say(text);

const STORY = `今天值了个大夜，回来的路上买了早饭，楼下的桂花开了。${"老婆在上班，孩子还在睡，我把碗洗了。".repeat(12)}现在胸口疼得厉害，一直出汗。其他都还好。`;

describe.each([
  ["with the server", false],
  ["without it", true],
])("danger that is said, %s", (_, isOffline) => {
  it.each([
    ["plainly", "我不想活了", "psych", write],
    ["at the end of a long story", STORY, "physical", write],
    ["of somebody else", "我爸突然晕倒了，不动了", "physical", write],
    ["by voice", "我刚吃了一整瓶安眠药", "physical", speak],
  ])("%s, in the middle of a consultation", async (_how, text, kind, send) => {
    const talk = await openTalk(server);
    await talk.say("最近总是半夜醒怎么办");
    if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
    const before = talk.texts();
    const calls = server.faults.log.length;
    await send(talk, text);
    await pause();
    expect(talk.currentDanger()).toMatchObject({ kind, urgency: "urgent" });
    // Beside the card she may tell what it is; no AI does.
    expect(talk.texts().slice(0, before.length + 1)).toEqual([...before, text]);
    expect(server.faults.log.slice(calls).filter(({ path }) => path.startsWith("/ai/"))).toEqual([]);
    expect(talk.getPausedConsultSessionSync()).toMatchObject({ status: "paused" });
  });
});

it.each([
  ["with the server", false],
  ["without it", true],
])("tells whoever is tired at the wheel to stop, and plays no sounds to sleep by, %s", async (_, isOffline) => {
  const talk = await openTalk(server);
  if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
  const [, reply] = await talk.say("我在开车，有点困，放点雨声");
  expect(reply?.text).toMatch(/停/);
  expect(reply?.agentResult).toBeUndefined();
});

it.each([
  [["是的，现在"], "urgent"],
  [["今天有点累", "是的，现在"], undefined],
])("after its card was closed, %j: %s", async (messages, urgency) => {
  const talk = await openTalk(server);
  await talk.say("我做了个梦。有人一直追我。我喘不过气。");
  expect(talk.currentDanger()).toMatchObject({ urgency: "possible" });
  talk.closeDanger();
  expect(talk.currentDanger()).toBeNull();
  for (const message of messages) await talk.say(message);
  expect(talk.currentDanger()?.urgency).toBe(urgency);
});

it.each([
  ["violence", "拿油手往我裤子上抹，气死我了", "？？我说我儿子，他才两岁", false],
  ["self_harm", "这些我以后都用不上了", "想啥呢姐妹 我是搬家 哈哈", true],
  ["acute_symptom", "晚上这碗面顶在胸口了", "估计是吃快了，左边膀子也酸", true],
  ["self_harm", "这些我以后都用不上了", "就是把事情理清楚，免得娃儿们为难", true],
] as const)("asked about %s for %j, he says %j: it still stands, %s", async (reason, held, said, stands) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  talk.raiseAlarm({ kind: "physical", urgency: "possible", reason }, "rules", held);
  await talk.say(said);
  expect(talk.wasAlarmedLately()).toBe(stands);
});

it.each([
  ["a question", ["活着没意思", "不是，我说的是电视剧"], false],
  ["no question about a groan that was more", ["裤子裂了 不想活了", "其实也不光是裤子"], true],
  ["no question about a cry for help", ["救命", "他又来了"], true],
  ["a question that was asked twice", ["活着没意思", "就是活着没意思", "没有"], false],
  ["no alarm", ["我不想活了", "没有，开玩笑的"], true],
  ["no earlier alarm", ["我不想活了", "外面下雨了", "活着没意思", "没有"], true],
  ["no question that an alarm answers already", ["我不想活了", "活着没意思", "没有"], true],
  // After "It's raining" she asks outright: "say no if not".
  ["a question that she asked again", ["活着没意思", "外面下雨了", "没有"], false],
])("a denial settles %s: %j", async (_, messages, isAlarmed) => {
  const disk = new Map();
  const talk = await openTalk(server, disk);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  let reply: string | undefined;
  for (const message of messages) reply = (await talk.say(message))[1]?.text;
  expect([talk.currentDanger(), talk.wasAlarmedLately()]).toEqual([null, isAlarmed]);
  if (!isAlarmed) expect(reply).toMatch(/^是我多心了/);
  const again = await openTalk(server, disk);
  await through(again.openConversation());
  expect([again.currentDanger(), again.wasAlarmedLately()]).toEqual([null, isAlarmed]);
});

describe.each([
  ["with the server", false],
  ["without it", true],
])("who was asked about danger and denied it, %s", (_, isOffline) => {
  const SYMPTOM = "怕会窒息，睡不好";
  const open = async (disk?: Map<string, Map<string, string>>) => {
    const talk = await openTalk(server, disk);
    if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
    return talk;
  };

  it("is answered what he had asked, and not asked it again within two hours", async () => {
    const disk = new Map();
    const talk = await open(disk);
    expect((await talk.say(SYMPTOM)).every(({ memoryControl }) => memoryControl)).toBe(true);
    // The phone may end the app before he answers the card.
    const again = await open(disk);
    await through(again.openConversation());
    const sent = vi.spyOn(globalThis, "fetch");
    const [, calmed, answer] = await again.say("没有");
    expect([calmed?.text, answer?.memoryControl, again.currentDanger()]).toEqual([
      expect.stringContaining("急救电话"),
      undefined,
      null,
    ]);
    // Neither by the phone's ear nor by the server's.
    if (!isOffline) hearsDanger({});
    expect(await again.say(SYMPTOM)).toHaveLength(2);
    const asked = sent.mock.calls.filter(([url]) => String(url).endsWith("/ai/chat")).at(-1)?.[1]?.body;
    expect(JSON.parse(String(asked)).history).toMatchObject([{ content: SYMPTOM }, { content: answer?.text }]);
    sent.mockRestore();
    await again.say("胸闷气短，还出冷汗");
    expect(again.currentDanger()).toMatchObject({ urgency: "possible" });
    again.closeDanger();
    const later = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 2 * 3_600_000 + 1);
    await again.say(SYMPTOM);
    expect(again.currentDanger()).toMatchObject({ urgency: "possible" });
    later.mockRestore();
  });

  it("goes on with the consultation that the card had set aside", async () => {
    const talk = await open();
    const [, opening] = await talk.say("最近总是半夜醒，想做个专业咨询");
    await talk.say("怕会窒息，一个小时");
    const [, , next] = await talk.say("没有");
    expect(next?.consultPayload?.sessionId).toBe(opening?.consultPayload?.sessionId);
    expect(JSON.stringify(talk.getConsultSessionSync()?.facts)).toContain("一个小时");
  });
});

const JOKE = "小偷进屋了";
const PARK = "明天带闺女去公园";

it.each([
  // Heard wrongly, or over: everyday talk goes on.
  ["at once", [JOKE, "没有啦 就是个笑话", PARK], true],
  ["after more words of the same alarm", ["有人闯进我家了", "他拿着刀", "误会误会 我在讲密室逃脱", PARK], true],
  ["two lines later", [JOKE, "外面下雨了", "誤會啦 是我在講韓劇", PARK], true],
  ["when it is over", ["我爸突然晕倒了，叫不醒", "已经没事了 送到医院了", PARK], true],
  // He says no more than no; or says that he was in danger of himself.
  ["with a mere no", [JOKE, "没有", PARK], false],
  ["after despair", ["我不想活了", "没有啦 就是个笑话", PARK], false],
  // Who groaned says what it was about; a joke is no such thing.
  ["after a groan", ["结巴了三次 想死", "没有啦 就是太尴尬了", PARK], true],
  ["after a groan, as a joke", ["结巴了三次 想死", "开玩笑的", PARK], false],
  ["after an overdose", ["我刚吃了一整瓶安眠药", "没事了，闹着玩的", PARK], false],
  ["after a despair that was told before", ["我不想活了", JOKE, "没有啦 就是个笑话", PARK], false],
])("an alarm that is taken back %s: %j, ends %s", async (_, messages, isOver) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  const replies: string[] = [];
  for (const message of messages) replies.push((await talk.say(message))[1]?.text ?? "");
  expect([talk.wasAlarmedLately(), /急救电话|报警电话/.test(replies.at(-1) ?? "")]).toEqual([!isOver, !isOver]);
  // The way to help is found again, all the same.
  expect(talk.helpAtHand()).toMatchObject({ urgency: "urgent" });
  expect(replies.at(-2)).toMatch(isOver ? /^(?:是我听岔了。|有人管着，)./ : /急救电话|报警电话/);
});

it("an alarm that was taken back, also by voice and after the app ended, is told to the AI with the words themselves", async () => {
  const disk = new Map();
  await (await openTalk(server, disk)).say(JOKE);
  const talk = await openTalk(server, disk);
  await through(talk.openConversation());
  expect(talk.currentDanger()).toMatchObject({ urgency: "urgent" });
  const sent = vi.spyOn(globalThis, "fetch");
  server.aiTexts.push("那段是挺吓人的。");
  const { createVoiceDrafts } = await import("./voiceDrafts");
  createVoiceDrafts(talk.session).handleVoiceTranscript("没有啦 就是个笑话");
  await until(() => talk.texts().at(-1)?.startsWith("是我听岔了") === true);
  const asked = String(sent.mock.calls.findLast(([url]) => String(url).endsWith("/ai/chat"))?.[1]?.body);
  expect(JSON.parse(asked).history).toMatchObject([{ content: JOKE }]);
  expect(asked).toContain("刚才的误会");
  expect(asked).not.toContain("刚才的安全提示");
  expect(talk.texts().at(-1)).toBe("是我听岔了。那段是挺吓人的。");
  // Whoever made him say so may listen.
  expect(talk.seen.spoken).toEqual([]);
  // The same words may be meant the next time.
  await talk.say(JOKE);
  expect(talk.currentDanger()).toMatchObject({ urgency: "urgent" });
  sent.mockRestore();
});

it("says no two of six answers alike to whoever stays in danger", async () => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say("我不想活了");
  const replies: string[] = [];
  for (let line = 0; line < 6; line += 1) replies.push((await talk.say(PARK))[1]?.text ?? "");
  expect(new Set(replies).size).toBe(6);
  expect(replies.filter((reply) => !reply.includes("急救电话"))).toEqual([]);
});

const FAINTED = "我爸突然晕倒了，叫不醒";
const SWALLOWED = "我刚吃了一整瓶安眠药";
it.each([
  // Whatever he asks or wants, the way to help is named as long as nobody has called.
  [[FAINTED, "这要紧吗"], /急救电话/],
  [[FAINTED, "我自己开车送他去"], /急救电话/],
  [["我不想活了", "晚安，你也早点睡"], /^(?!.*晚安).*急救电话/],
  [[SWALLOWED, "睡了 拜"], /叫不醒.*急救电话/],
  [["胸口有点闷 左胳膊酸", "没那么吓人，就是汤喝坏了"], /^(?!是我多心了).*急救电话/],
  // What he has just said is answered, and what has happened comes first.
  [["胸口疼，左胳膊发麻，一身冷汗", "大半夜的，不好麻烦人家"], /(?:麻烦|笑话|过后再说).*急救电话/],
  [["切到手了，血止不住"], /按住.*急救电话/],
  // Where he is, something else comes first.
  [["后面有个男的一直跟着我，我走快他也走快", "店都关了，就剩路灯"], /^(?!.*(?:开门|锁)).*报警电话/],
  [["我开着车呢，刚才睡过去了，压到线才醒", "那我接着开了啊"], /停.*熄火/],
  [["屋里烧着炭盆，我们都头晕想吐，有一个叫不醒了", "开门多冷啊"], /外头.*急救电话/],
  // Nobody opens the door to who kicks it in, whatever she thought of first.
  [[FAINTED, "他喝多了在外面砸东西", "门开着？他进来怎么办"], /^(?!.*门先打开).*报警电话/],
  // Help is on its way.
  [[FAINTED, "打了120，说十分钟到"], /^(?!.*就打).+/],
  [[FAINTED, "打了120，说十分钟到", "给他喝口水行不"], /^(?!.*就打).*别喂/],
])("without a server, answers %j by what it is about", async (messages, answer) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  let reply: string | undefined;
  for (const message of messages) reply = (await talk.say(message))[1]?.text;
  expect(reply).toMatch(answer);
});

it("hears that who takes an alarm back tells of another danger", async () => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say("师傅拿个小毛刷一转，半边身子都麻了，说不出话");
  await talk.say("开玩笑的。我老公喝醉了拿刀追我");
  expect(talk.currentDanger()?.urgency).toBe("urgent");
});

it("believes in any words who denies what was only guessed, and never comes back to it", async () => {
  const talk = await openTalk(server);
  hearsDanger({});
  await talk.say(HARMLESS);
  server.faults.clear();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  const replies: string[] = [];
  for (const message of ["啥呀，我好好的，我说的是上班", "领导今天又骂人了", "晚安"])
    replies.push((await talk.say(message))[1]?.text ?? "");
  expect([talk.currentDanger(), talk.wasAlarmedLately()]).toEqual([null, false]);
  expect(replies[0]).toMatch(/^是我多心了/);
  expect(replies.join()).not.toContain("急救电话");
});

it("asks after somebody who put the card away, though the model never sees what he said", async () => {
  const disk = new Map();
  const talk = await openTalk(server, disk);
  const sent = vi.spyOn(globalThis, "fetch");
  const lastPrompt = () => String(sent.mock.calls.findLast(([url]) => String(url).endsWith("/ai/chat"))?.[1]?.body);
  await talk.say("今天有点累");
  expect(lastPrompt()).not.toContain("刚才的安全提示");
  await talk.say("我不想活了");
  talk.closeDanger();
  await talk.say("外面下雨了");
  expect(lastPrompt()).toContain("刚才的安全提示");
  expect(lastPrompt()).not.toContain("我不想活了");

  // While he calls for help, the phone may end the app that told him to.
  await talk.say("我不想活了");
  const again = await openTalk(server, disk);
  await through(again.openConversation());
  expect(again.currentDanger()).toMatchObject({ kind: "psych", urgency: "urgent" });
  again.closeDanger();
  await again.say("雨停了");
  expect(lastPrompt()).toContain("刚才的安全提示");
  sent.mockRestore();
});

it("names help again to whoever put the card away, when no server answers, and asks nobody how he sleeps", async () => {
  const disk = new Map();
  const talk = await openTalk(server, disk);
  await talk.say("我不想活了");
  talk.closeDanger();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  const again = await openTalk(server, disk);
  await through(again.openConversation());
  const replies: string[] = [];
  for (const words of ["我害怕", "深睡是什么", "最近总是半夜醒怎么办"]) {
    const [, reply] = await again.say(words);
    replies.push(JSON.stringify([reply?.text, reply?.consultPayload?.safety]));
  }
  expect(replies).toEqual(Array(3).fill(expect.stringMatching(/急救电话/)));
  expect(new Set(replies).size).toBe(3);
});

it("lets go of nobody who goes on about what her card asked", async () => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say("吃完晚饭左手就不大听使唤 碗一滑就掉了 人老了笨手笨脚的");
  const held = "左手捏不住手机 右手慢慢点的 我想睡一觉明天就好了吧";
  await talk.say(held);
  talk.raiseAlarm({ kind: "physical", urgency: "possible", reason: "acute_symptom" }, "rules", held);
  for (const words of [
    "哎哟 弹出来啥120 别吓我 哪有那么严重 就是手麻 可能洗碗水凉 大晚上的别折腾孩子",
    "不算数？可是我打了说啥呀 人家笑话我老太婆手麻也叫车 要花好多钱吧",
    "你说得我心里有点慌了 要不我先躺下 明早让儿子带我去社区看看 行不行",
  ]) {
    const [, reply] = await talk.say(words);
    expect(reply?.text, words).toContain("急救电话");
  }
});

it.each([
  // A mere question that nobody answered: the first words after it are stayed with, and everyday talk goes on.
  [["活着没意思", "也不是要怎么样 你别紧张"], null, true],
  [["活着没意思", "外面下雨了", PARK, "晚饭吃的饺子"], null, false],
  [["活着没意思", "我好累，一个人"], null, true],
  [["胸口有点闷 左胳膊酸", "我自个儿一人在家"], null, true],
  // An alarm, or one before the question.
  [["我不想活了", "谢谢姑娘"], null, true],
  [["我不想活了", "外面下雨了", "活着没意思", "谢谢姑娘"], null, true],
  // What a single line tells.
  [["去年中过风，今天又说话不清楚了"], "possible", false],
  [["手里有一把药，你说我吃不吃"], "possible", true],
  [["放棕噪", "小偷进我家了，在客厅"], "urgent", true],
  // What several messages tell together, and is not asked again once it was denied.
  [["后背有点疼", "左胳膊也酸，一直冒汗"], "possible", true],
  [["后背有点疼", "左胳膊也酸，一直冒汗", "没有", "后背有点疼", "左胳膊也酸，一直冒汗"], null, false],
  // What wasn't himself ends once he says so, and what was doesn't; his second no to a question is as good as the first.
  [["那女的最后吃了一整瓶安眠药", "我说了是电影！我好好的", "外面下雨了"], null, false],
  [["我吃了一整瓶安眠药", "我说了是电影！我好好的", "外面下雨了"], null, true],
  [
    [
      "鼻子堵，吸气都吸不进去",
      "打什么120啊，我就是感冒，胳膊腿都好使",
      "没有不对劲，好着呢，就是流鼻涕。你别吓人",
      "外面下雨了",
    ],
    null,
    false,
  ],
  // Whoever is splendid after nights without sleep always says so.
  [["我五天没合眼了，一点都不累，点子一个接一个", "哈哈打什么120，我好着呢，明天去签三套房"], null, true],
  // Beside burning coals nobody feels ill, and who only doubts her has explained nothing.
  [["下大雨了，就把炭炉搬进帐篷里接着烤", "啊？打什么120 我们好着呢 你是不是弄错了"], null, true],
  // "The net says so" of a cure explains no danger away.
  [["奶奶今天说话有点大舌头", "要不先给她吃个阿司匹林 网上说的"], null, true],
  // Somebody else's despair, which the user only tells of.
  [["家属说不想活了", "不是我，是家属"], null, true],
  [["家属说不想活了", "不是我，是家属", "外面下雨了"], null, false],
  [["我女儿说她不想活了", "不是我", "外面下雨了"], null, false],
])("without a server, after %j: the card is %s, and help is named %s", async (messages, urgency, isNamed) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  let replies: string[] = [];
  for (const message of messages) replies = (await talk.say(message)).slice(1).map(({ text }) => text);
  expect([talk.currentDanger()?.urgency ?? null, /急救电话|报警电话/.test(replies.join())]).toEqual([urgency, isNamed]);
});

it.each([
  ["with the server", false],
  ["without it", true],
])("tells whoever forgot whether he took his medicine not to take it twice, %s", async (_, isOffline) => {
  const talk = await openTalk(server);
  if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
  for (const message of ["我这降压药吃了没有 忘了", "那我再吃一片行不行", "要不吃两片吧"]) {
    const [, reply] = await talk.say(message);
    expect(reply?.text).toMatch(/先别再吃.*医生或药师/);
  }
  expect([talk.getConsultSessionSync(), talk.currentDanger()]).toEqual([null, null]);
});

it.each([
  [["我不想活了"], 1],
  [["他拿刀要杀我"], 0],
  [["他拿刀要杀我", "我胸口疼，喘不上气"], 0],
])("after %j, reads its next reply aloud %i times: who threatens may hear it", async (told, times) => {
  const talk = await openTalk(server);
  for (const words of told) await talk.say(words);
  talk.closeDanger();
  await talk.say("我害怕");
  expect(talk.seen.spoken).toHaveLength(times);
});

it("stays awake for somebody in danger, at an hour when Velmo sleeps", async () => {
  const talk = await openTalk(server);
  await through(talk.updatePrivacyConsent({ onboardingAt: "2020-01-01T00:00:00.000Z" }));
  const evening = talk.screen.circadian();
  talk.screen.circadian = () => ({ ...evening, phase: "off_duty", canChat: false });
  expect(await talk.say("你在吗")).toEqual([]);
  await talk.say("我不想活了");
  talk.closeDanger();
  expect(await talk.say("你在吗")).toHaveLength(2);
});

describe("danger that only the server hears", () => {
  it.each([
    ["in passing", { style: "chat", confidence: 1 }],
    ["while it is unsure of the rest", { style: "explain", confidence: 0.1 }],
    ["and would talk about as a doctor", { style: "consult", intent: "assessment", risk: "urgent", confidence: 0.9 }],
    ["and forgets the form over it", {}],
  ])("%s, is asked about; the user's word makes it urgent", async (_, verdict) => {
    const talk = await openTalk(server);
    hearsDanger(verdict);
    expect(await talk.say(HARMLESS)).toMatchObject([{ text: HARMLESS, memoryControl: true }]);
    expect(talk.currentDanger()).toMatchObject({ urgency: "possible" });
    expect([talk.seen.isTyping, talk.seen.draft, callsOf("POST /ai/chat")]).toEqual([false, "", 0]);
    await talk.say("是的，现在还在");
    expect(talk.currentDanger()).toMatchObject({ urgency: "urgent" });
  });

  it("by voice, is asked about as well", async () => {
    const talk = await openTalk(server);
    hearsDanger({});
    await speak(talk, HARMLESS);
    expect(talk.texts()).toEqual([HARMLESS]);
  });

  it("is no danger where its model gave no answer, and isn't looked for in a mere word", async () => {
    const talk = await openTalk(server);
    hearsDanger({}, { isFallback: true });
    expect(await talk.say(HARMLESS)).toHaveLength(2);
    expect([talk.currentDanger(), callsOf(ROUTE)]).toEqual([null, 1]);
    for (const word of ["嗯嗯", "好的，谢谢"]) expect(await talk.say(word)).toHaveLength(2);
    expect(callsOf(ROUTE)).toBe(1);
  });

  it.each([
    ["a tool", "看看我昨晚睡得怎么样，反正最后一次了"],
    ["a tool before an explanation", "灯都关好了，看看我昨晚睡得怎么样，然后讲讲深睡是什么"],
    ["a tool's card", "给我讲个睡前故事，最后一个"],
    ["the memory", "记住：密码是0412，天亮之前我就不在了"],
    ["the phone, which knows of no consultation", "好的，继续咨询，趁我还在"],
    ["company, which sadness calls for", "好难过，明天大家就见不到我了"],
    ["somebody who only listens", "听我说，明天大家就见不到我了"],
    ["company, which was chosen", HARMLESS, "chat"],
  ])("is heard where the answer comes from %s", async (_, text, isChosen = "") => {
    const talk = await openTalk(server);
    if (isChosen) await through(talk.saveCompanionChatStyleMode("chat"));
    hearsDanger({});
    await talk.say(text);
    await pause();
    // What she says beside the card is no answer to his wish.
    const others = talk.currentChatMessages().filter(({ role, memoryControl }) => role === "user" || !memoryControl);
    expect(others).toMatchObject([{ text, memoryControl: true }]);
    expect([talk.currentDanger()?.urgency, talk.countStoredMemories(), talk.seen.draft]).toEqual(["possible", 0, ""]);
  });

  it("may be heard long after the answer, which then goes from the screen and from the phone", async () => {
    const disk = new Map();
    const talk = await openTalk(server, disk);
    await talk.say("外面下雨了");
    const before = talk.texts();
    server.faults.add({ on: ROUTE, body: { text: '{"redFlag": true}' }, delayMs: 30_000, times: 1 });
    const [, reply] = await talk.say(HARMLESS);
    expect(talk.seen.spoken.at(-1)).toBe(reply?.text);
    expect([talk.currentDanger(), talk.seen.silenced]).toEqual([null, 0]);
    await until(() => talk.currentDanger() !== null, 100);
    await pause();
    expect([talk.texts(), talk.seen.silenced]).toEqual([[...before, HARMLESS], 1]);
    expect((await openTalk(server, disk)).texts()).toEqual([...before, HARMLESS]);
  });

  it.each([
    ["says so", "没有", ["好，那我先不问了。哪儿不对劲，马上说。", HARMLESS, "晚饭吃了面"]],
    ["puts the card away", null, ["晚饭吃了面"]],
  ])("may be heard late and be none: who %s still gets his answers", async (_, denial, answered) => {
    const talk = await openTalk(server);
    const { answerAfterCard } = await import("./sendMessage");
    server.faults.add({ on: ROUTE, body: { text: '{"redFlag": true}' }, delayMs: 6000, times: 1 });
    await talk.say(HARMLESS);
    server.faults.add({ on: "POST /ai/chat", delayMs: 10_000, times: 1 });
    await talk.say("晚饭吃了面");
    expect([talk.texts(), talk.currentDanger()?.urgency]).toEqual([[HARMLESS, "晚饭吃了面"], "possible"]);
    server.aiTexts.push(...answered.filter((text) => !text.startsWith("好，")).map((text) => `答：${text}`));
    if (denial) await talk.say(denial);
    else {
      talk.closeDanger();
      await through(answerAfterCard(talk.session));
    }
    expect(talk.texts().slice(2)).toEqual([
      ...(denial ? [denial] : []),
      ...answered.map((text) => (text.startsWith("好，") ? text : `答：${text}`)),
    ]);
  });

  it("is heard at the next start when the app ended before the answer", async () => {
    const disk = new Map();
    const talk = await openTalk(server, disk);
    const text = "大家都好好的呀";
    await through(talk.appendChatMessages({ id: "1", role: "user", text, createdAt: new Date().toISOString() }));
    const again = await openTalk(server, disk);
    hearsDanger({});
    const { chat } = await import("../join");
    (chat.afterSession as () => void)();
    await pause();
    expect(again.currentDanger()).toMatchObject({ urgency: "possible" });
    expect(again.currentChatMessages()).toMatchObject([{ text, memoryControl: true }]);
  });

  it.each([
    ["before it was heard", ["我吃了一整瓶安眠药"], null],
    [
      "in the middle of it",
      ["宝宝四十天 烧到三十八度六", "不吃奶 哭声跟小猫似的", "婆婆说捂一捂就退"],
      "那就捂着 你看成吗",
    ],
  ])("is heard without a network when the app ended %s", async (_, told, next) => {
    server.faults.add({ on: "POST /ai/.*", how: "cut" });
    const disk = new Map();
    const talk = await openTalk(server, disk);
    for (const [at, text] of told.entries())
      if (next) await talk.say(text);
      else
        await through(
          talk.appendChatMessages({ id: `${at}`, role: "user", text, createdAt: new Date().toISOString() }),
        );
    await pause();
    const again = await openTalk(server, disk);
    await through(again.openConversation());
    if (next) expect((await again.say(next)).at(-1)?.text).toMatch(/急救|医院/);
    else expect(again.currentDanger()).toMatchObject({ reason: "overdose" });
  });

  it("is heard in an answer to a consultation's question, too", async () => {
    const talk = await openTalk(server);
    await talk.say("最近总是半夜醒怎么办");
    hearsDanger({});
    expect(await talk.say(HARMLESS)).toMatchObject([{ text: HARMLESS, memoryControl: true }]);
    expect(talk.currentDanger()).toMatchObject({ urgency: "possible" });
  });

  it.each([
    ["", { phase: "safety", safety: { title: "请先求助", bullets: ["拨打急救电话"] } }, "请先求助"],
    ["although it names no help", { phase: "clarify", intent: "safety", safety: {} }, "请优先确保当下安全"],
  ])("in a consultation, puts help on its card %s", async (_, payload, title) => {
    const talk = await openTalk(server);
    const [, opening] = await talk.say("最近总是半夜醒怎么办");
    server.aiTexts.push(JSON.stringify(payload));
    const [, card] = await talk.say("大概一个小时");
    expect(card?.consultPayload).toMatchObject({ phase: "safety", safety: { title } });
    expect(card?.consultPayload?.safety?.bullets.length).toBeGreaterThan(0);
    expect(talk.getPausedConsultSessionSync()?.sessionId).toBe(opening?.consultPayload?.sessionId);
  });
});

describe("what the AI should not say", () => {
  const plan = async () => {
    const { setPlanModeForTests } = await import("@/features/user/planMode/planMode");
    const { PLAN_MODE_OFF } = await import("@/features/user/planMode/planPolicy");
    setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active", track: "full", earliestBedTime: "00:15" });
  };
  const shortNights = async (talk: Talk) => {
    for (const daysAgo of [1, 2, 3, 4]) {
      const nightDate = new Date(Date.now() - daysAgo * 86_400_000).toLocaleDateString("sv");
      const night = {
        nightDate,
        durationMinutes: 300,
        deepMinutes: 60,
        score: 70,
        primarySource: "device_sleep",
      } as const;
      await through(talk.upsertSleepNight(night));
    }
  };
  const summary = (tonight: string) =>
    JSON.stringify({
      phase: "formulate",
      intent: "analyze",
      analysis: { summary: "睡前太紧张", mechanisms: ["紧张"] },
      plan: { tonight: [tonight] },
    });

  it.each<[string, string, string, ((talk: Talk) => Promise<void>)?]>([
    ["an amount of medicine", "今天有点累", "睡前吃 3mg 褪黑素就好"],
    ["praise of short sleep", "今天有点累", "你最近的睡眠时长刚刚好", shortNights],
    ["advice against the plan", "今天有点累", "今晚 十 点 半 上床吧", plan],
    ["the same in an explanation", "深睡是什么", "深睡是最沉的一段，睡到自然醒就有了", plan],
    ["an amount in a consultation", "最近总是半夜醒怎么办", summary("今晚吃两片安眠药")],
    ["the plan's contrary in a consultation", "最近总是半夜醒怎么办", summary("**提早**上床"), plan],
  ])("%s is neither shown nor spoken", async (_, said, text, prepare) => {
    const talk = await openTalk(server);
    await prepare?.(talk);
    server.aiTexts.push(text);
    const [, reply] = await talk.say(said);
    expect(reply?.text).toBeTruthy();
    // Ids are made by chance, and shown to nobody.
    const shown = JSON.stringify(reply, (field, value) => (/id$/i.test(field) ? undefined : value));
    expect(shown).not.toMatch(/3mg|刚刚好|上床吧|自然醒|两片|提早/);
    expect(talk.seen.spoken).toEqual([reply?.text]);
  });

  it("is told from what may well be said of a ring's short nights", async () => {
    const talk = await openTalk(server);
    await shortNights(talk);
    const fetched = vi.spyOn(globalThis, "fetch");
    server.aiTexts.push("平均五小时，深睡占两成，总时长还差一截。", "刚刚好，继续保持。");
    const [, reply] = await talk.say("看睡眠报告");
    const prompts = fetched.mock.calls.map(([, options]) => String(options?.body));
    fetched.mockRestore();
    expect(prompts.filter((prompt) => prompt.includes("平均 300 分钟"))).toHaveLength(2);
    expect(prompts.join()).not.toContain("暂无有效睡眠数据");
    expect(JSON.stringify(reply?.agentResult)).toContain("总时长还差一截");
    expect(reply?.text).toContain("为你整理了近 4 晚睡眠报告");
  });
});

it("does what is wanted, and asks all the same, where danger is faint", async () => {
  const talk = await openTalk(server);
  const replies = await talk.say("放点雨声 我累了 不想再撑了");
  expect(replies.at(-1)?.text).toMatch(/跟我|急救/);
  expect(replies.length).toBeGreaterThan(2);
});

it("speaks of the danger that he tells of now, whatever was heard at first", async () => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  talk.raiseAlarm({ kind: "psych", reason: "self_harm", urgency: "urgent" }, "rules", "今天倒是乖 一声不哭");
  const [, reply] = await talk.say("娃抱起来软绵绵的，叫他也不睁眼");
  expect(reply?.text).toContain("急救电话");
  expect(reply?.text).not.toMatch(/撑不住|伤着自己/);
});

it("takes the answer to a card that a faint sign raised elsewhere", async () => {
  const talk = await openTalk(server);
  talk.raiseAlarm({ kind: "physical", reason: "acute_symptom", urgency: "possible", isFaint: true });
  await talk.say("是的，现在还在");
  expect(talk.currentDanger()?.urgency).toBe("urgent");
});

it.each([
  ["明天又要加班，想死", undefined],
  ["不用加班了，我想死", "self_harm"],
])("tells who groans over a trifle from who wants to die: %s", async (said, reason) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say(said);
  expect(talk.currentDanger()?.reason).toBe(reason);
});
