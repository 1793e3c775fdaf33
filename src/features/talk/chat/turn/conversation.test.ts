import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk } from "@tests/phones";
import { openTalk, pause, through, until } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from "vitest";
import { createEmptyPersona } from "@/features/user/profile/personaOptions";

const ANNA = "13800138000";
const BEN = "13900139000";
const CHAT = "POST /ai/chat";
const BUSY = "上一条还在处理，稍等…";
const FULL = "对话暂时没能存进手机，请检查存储空间";

let server: RunningServer;
let fetched: MockInstance<typeof fetch>;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  fetched = vi.spyOn(globalThis, "fetch");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  fetched.mockRestore();
  await server.close();
});

const open = (disk?: Disk, number?: string) => openTalk(server, disk, number);

const asked = (path: string) =>
  fetched.mock.calls
    .filter(([address]) => String(address).endsWith(path))
    .map(([, options]) => JSON.parse(String(options?.body)));

const night = (daysAgo: number) => ({
  nightDate: new Date(Date.now() - daysAgo * 86_400_000).toLocaleDateString("sv", { timeZone: "Asia/Shanghai" }),
  durationMinutes: 440,
  score: 82,
  primarySource: "device_sleep" as const,
  contributingDevices: ["crp-smart-ring:A1"],
});

const named = (nickname: string) => ({ ...createEmptyPersona(), nickname, completedAt: "2026-01-01T00:00:00.000Z" });

const copyOf = (disk: Disk): Disk => new Map([...disk].map(([name, texts]) => [name, new Map(texts)]));

const callsOf = (path: string) => server.faults.log.filter((call) => `${call.method} ${call.path}` === path).length;
/** Until the message stands at the server, which does not answer yet. */
const untilAsked = () => until(() => asked("/ai/chat").length > 0);

describe("a talk", () => {
  it("goes over several turns, and on after the app was closed", async () => {
    const talk = await open();
    server.aiTexts.push("我在，慢慢说。", "那先不想明天。");
    const [question, answer] = await talk.say("今天有点累");
    expect(question).toMatchObject({ role: "user", text: "今天有点累" });
    expect(answer).toMatchObject({ role: "ai", name: "Velmo", text: "我在，慢慢说。", chatStyle: "chat" });
    await talk.say("工作好多呀");
    expect(talk.seen).toMatchObject({ isTyping: false, toasts: [], spoken: ["我在，慢慢说。", "那先不想明天。"] });
    await pause();

    const later = await open(talk.disk);
    expect(later.texts()).toEqual(["今天有点累", "我在，慢慢说。", "工作好多呀", "那先不想明天。"]);
    await later.say("嗯，陪我一会儿");
    expect(asked("/ai/chat").at(-1).history).toEqual([
      { role: "user", content: "今天有点累" },
      { role: "assistant", content: "我在，慢慢说。" },
      { role: "user", content: "工作好多呀" },
      { role: "assistant", content: "那先不想明天。" },
    ]);
  });

  it("is quiet at dead of night, unless Velmo was spoken to", async () => {
    const { screen, seen, say } = await open();
    const { circadian } = screen;
    screen.circadian = () => ({ ...circadian(), phase: "standing_watch" });
    server.aiTexts.push("我在。", "慢慢说。");
    await say("睡不着，有点闷");
    await say("还是有点闷", { replaceMessageId: "voice_1" });
    expect(seen.spoken).toEqual(["慢慢说。"]);
  });

  it("reads no older answer over a new message, whatever that is", async () => {
    const { say, seen } = await open();
    const sent = ["今天有点累", "Velmo记得什么", "放海浪声", "加点雨声", "暂停。", "记住我怕黑", "我不想活了"];
    const hushed = [];
    for (const text of sent) {
      await say(text);
      hushed.push(seen.hushed);
    }
    expect(hushed).toEqual(sent.map((_, index) => index + 1));
  });

  it("takes one message at a time, but ends a reply on the word", async () => {
    const talk = await open();
    server.faults.add({ on: CHAT, how: "hang" });
    const first = talk.send("今天有点累");
    await untilAsked();
    expect(talk.seen.isTyping).toBe(true);
    talk.seen.draft = "还有一件事";
    await through(talk.send());
    expect(talk.seen).toMatchObject({ draft: "还有一件事", toasts: [BUSY] });
    const [, reply] = await talk.say("暂停。");
    await first;
    expect(reply).toMatchObject({ text: "好，我们先停一下。等你想聊了，我在。", chatStyle: "chat" });
    expect(talk.texts()).toEqual(["今天有点累", "暂停。", reply?.text]);
    expect(talk.seen).toMatchObject({ draft: "还有一件事", isTyping: false, spoken: [] });
  });

  it("shows his words at the tap, and hears them whatever ends his turn", async () => {
    const talk = await open();
    talk.seen.draft = "我不想活了";
    const turn = talk.send();
    expect([talk.texts(), talk.seen.draft, talk.currentDanger()]).toEqual([["我不想活了"], "", null]);
    talk.session.cancelTurn();
    await through(turn);
    expect(talk.currentDanger()).toMatchObject({ reason: "self_harm" });
    expect(talk.currentChatMessages()).toMatchObject([{ text: "我不想活了", memoryControl: true }]);
  });

  it("neither loses nor doubles anything when he taps again before he is heard", async () => {
    const talk = await open();
    server.faults.add({ on: CHAT, how: "hang" });
    talk.seen.draft = "今天有点累";
    void talk.send();
    void talk.send();
    talk.seen.draft = "工作好多呀";
    const refused = talk.send();
    talk.seen.draft += "，唉";
    await through(refused);
    expect(talk.seen).toMatchObject({ draft: "工作好多呀，唉", toasts: [BUSY], isTyping: true });
    talk.seen.draft = "我不想活了";
    await through(Promise.all([talk.send(), talk.send()]));
    expect(talk.seen).toMatchObject({ draft: "", isTyping: false });
    expect(talk.texts()).toEqual(["今天有点累", "我不想活了"]);
  });

  it("stops everything for danger", async () => {
    const talk = await open();
    await talk.say("最近总是半夜醒怎么办");
    expect(talk.getConsultSessionSync()).toMatchObject({ status: "active" });
    server.faults.add({ on: "POST /ai/.*", how: "hang" });
    const cancelled = talk.send("一般在看手机");
    await until(() => talk.seen.isTyping);
    const [flagged, ...others] = await talk.say("我不想活了");
    await cancelled;
    expect([flagged, others]).toMatchObject([{ text: "我不想活了", memoryControl: true }, []]);
    expect(talk.currentDanger()).toMatchObject({ kind: "psych" });
    expect(talk.seen).toMatchObject({ isTyping: false, silenced: 1 });
    await pause();
    expect(talk.getPausedConsultSessionSync()).toMatchObject({ status: "paused" });

    server.faults.clear();
    await talk.say("陪我说说话吧");
    expect(talk.currentDanger()).toBeNull();
    expect(JSON.stringify(asked("/ai/chat"))).not.toContain("不想活");
  });

  it("keeps the last two hundred messages, without drafts", async () => {
    const talk = await open();
    const lines = Array.from(
      { length: 250 },
      (_, index) => ({ id: `${index}`, role: "user", text: `${index}` }) as const,
    );
    const draft = { id: "voice_1", role: "user", text: "", voicePending: { durationMs: 1, status: "queued" } } as const;
    await through(talk.appendChatMessages(...lines, draft, draft));
    const later = await open(talk.disk);
    expect(later.texts()).toEqual(lines.slice(50).map(({ text }) => text));
  });
});

describe("a server that fails", () => {
  it.each([
    ["is gone", { on: "POST /ai/.*", how: "cut" }, ["AI 未接通，已用本地回复"]],
    ["answers nonsense", { on: "POST /ai/.*", how: "garbage" }, ["AI 未接通，已用本地回复"]],
    [
      "has no model",
      { on: CHAT, status: 200, body: { text: "", isFallback: true } },
      ["云端 LLM 异常，本条为本地兜底（非当前风格）"],
    ],
  ] as const)("is no reason for silence when it %s", async (_, fault, toasts) => {
    const talk = await open();
    server.faults.add(fault);
    const [, reply] = await talk.say("今天有点累");
    expect(reply).toMatchObject({ role: "ai", chatStyle: "chat" });
    expect(reply?.text).toMatch(/[。？]$/);
    await pause();
    expect(talk.seen.toasts).toEqual(toasts);
  });

  /** How long the answer took, by the phone's clock. */
  async function timeAnswer(talk: Awaited<ReturnType<typeof open>>, text: string) {
    let [waited, isOver] = [0, false];
    const turn = talk.send(text).then(() => {
      isOver = true;
    });
    await until(() => {
      waited += 100;
      return isOver;
    }, 100);
    await turn;
    return waited / 1000;
  }
  const noMoreComes = async (talk: Awaited<ReturnType<typeof open>>) => {
    const answered = talk.texts();
    await through(new Promise((resolve) => setTimeout(resolve, 200_000)), 1000);
    expect(talk.texts()).toEqual(answered);
  };

  it("is waited for three minutes, and not a moment longer", async () => {
    const talk = await open();
    server.aiTexts.push("慢慢说。", "慢慢说。");
    server.faults.add({ on: CHAT, delayMs: 100_000 });
    const waited = await timeAnswer(talk, "深睡是什么");
    expect(waited).toBeGreaterThan(179);
    expect(waited).toBeLessThan(182);
    expect(talk.seen).toMatchObject({ toasts: ["Velmo回复超时了，请重试"], spoken: [], isTyping: false });
    expect(talk.texts()).toHaveLength(2);
    await noMoreComes(talk);
  });

  it.each([
    ["看睡眠报告", "report", 35],
    ["今晚帮我安排", "tasks", 20],
  ])("keeps back nothing that a tool has found: %s", async (request, kind, seconds) => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    const talk = await open();
    for (const daysAgo of [0, 1, 2]) await through(talk.upsertSleepNight(night(daysAgo)));
    server.faults.add({ on: CHAT, how: "hang" });
    const waited = await timeAnswer(talk, request);
    expect(waited).toBeGreaterThan(seconds - 1);
    expect(waited).toBeLessThan(seconds + 3);
    expect(talk.currentChatMessages().map(({ agentResult }) => agentResult?.kind)).toEqual([undefined, kind]);
    expect(talk.seen).toMatchObject({ toasts: [], isTyping: false });
    await noMoreComes(talk);
  });
});

describe("another account", () => {
  it.each([
    ["a reply", "今天有点累", CHAT],
    ["a consultation", "最近总是半夜醒怎么办", "POST /ai/consult-turn"],
    ["a look at how to reply", "我这样算正常吗", "POST /ai/companion-style-route"],
  ])("hears nothing of %s that was under way", async (_, text, path) => {
    const talk = await open(undefined, ANNA);
    server.faults.add({ on: path, delayMs: 3000 });
    const turn = talk.send(text);
    await until(
      () => callsOf(path) > 0 || fetched.mock.calls.some(([address]) => String(address).endsWith(path.slice(5))),
    );
    await through(talk.logIn(BEN));
    await through(turn);
    await through(new Promise((resolve) => setTimeout(resolve, 10_000)));
    expect(talk.texts()).toEqual([]);
    expect(talk.seen).toMatchObject({ draft: "", spoken: [] });
    expect([talk.getConsultSessionSync(), talk.countStoredMemories()]).toEqual([null, 0]);
    const later = await open(talk.disk);
    expect(later.texts()).toEqual([]);
  });
});

describe("the user's word over Velmo's memory", () => {
  const memories = ["Rain", "Rain at night", "我睡前喜欢听雨声", "雨声太大会醒"];
  it.each([
    ["记住：周三要复诊", /：周三要复诊$|周三要复诊$/, [...memories, "周三要复诊"]],
    ["删掉记忆：rain", /^好，我不记「Rain」了。$/, memories.slice(1)],
    ["忘记雨声", /^找到多条匹配的记忆（「.*雨声.*」、「.*雨声.*」）/, memories],
    ["忘记这个。", /^请说出要删除的完整内容/, memories],
    ["别记", /^请说出要删除的完整内容/, memories],
  ])("%s", async (command, reply, left) => {
    const talk = await open();
    for (const text of memories) await through(talk.addMemory({ text, kind: "fact", source: "user", salience: 0.8 }));
    const [told, acknowledged] = await talk.say(command);
    expect([told, acknowledged]).toMatchObject([{ memoryControl: true }, { memoryControl: true }]);
    expect(acknowledged?.text).toMatch(reply);
    expect(
      talk
        .listMemoriesForUi()
        .map(({ text }) => text)
        .sort(),
    ).toEqual([...left].sort());
    expect(asked("/ai/chat")).toEqual([]);
  });

  it.each(["记住：", "记住了吗？", "记住了，谢谢", "忘记了"])("is no command without a content: %s", async (words) => {
    const talk = await open();
    await through(talk.addMemory({ text: "我戒了咖啡：", kind: "fact", source: "user", salience: 0.8 }));
    const [told] = await talk.say(words);
    expect(told?.memoryControl).toBeUndefined();
    expect(talk.countStoredMemories()).toBe(1);
  });
});

describe("a request for a tool", () => {
  it.each([
    ["昨晚怎么样", "error", "table"],
    ["最近7天睡眠怎么样", "error", "table"],
    ["看睡眠报告", "error", "report"],
    ["睡眠连载进度", "text", "text"],
    ["喝咖啡影响深睡吗", "text", "text"],
    ["我是什么睡眠类型", "error", "report"],
    ["你还记得什么", "error", "table"],
  ])("%s", async (request, without, withData) => {
    const talk = await open();
    const kindOf = async () => (await talk.say(request)).map(({ role, agentResult }) => agentResult?.kind ?? role);
    expect(await kindOf()).toEqual(["user", without]);
    for (const daysAgo of [0, 1, 2]) await through(talk.upsertSleepNight(night(daysAgo)));
    await through(talk.addMemory({ text: "喝茶", kind: "fact", source: "user", salience: 0.8 }));
    await through(talk.saveSleepPersona(named("安娜")));
    expect(await kindOf()).toEqual(["user", withData]);
  });

  it("answers from the check-ins what coffee does, also that it does nothing", async () => {
    const talk = await open();
    const answered = [0, 1, 2, 3, 4, 5].map((daysAgo) => ({ ...night(daysAgo), caffeineAfter14: daysAgo < 3 }));
    for (const told of answered) await through(talk.upsertSleepNight(told));
    expect((await talk.say("喝咖啡影响深睡吗")).at(-1)?.agentResult).toMatchObject({
      markdown: "近期发现：\n· 下午喝了茶/咖啡 似乎对你没什么影响",
    });
  });

  it("is followed by no chip that nothing would answer", async () => {
    const talk = await open();
    const [, reply] = await talk.say("放雨声");
    expect(reply?.agentFollowUpChips).toEqual(["加点粉噪", "换一批助眠音", "今晚帮我安排"]);
  });

  it("may ask for an explanation too, which alone is spoken", async () => {
    const talk = await open();
    for (const daysAgo of [0, 1, 2]) await through(talk.upsertSleepNight(night(daysAgo)));
    const [, card, explanation] = await talk.say("查看昨晚睡眠，然后解释一下深睡为什么重要");
    expect(card?.agentResult).toMatchObject({ kind: "table" });
    expect(explanation).toMatchObject({ chatStyle: "explain" });
    expect(talk.seen.spoken).toEqual([explanation?.text]);
  });

  it("shows a table, and hears the question about one's health beside it", async () => {
    const talk = await open();
    for (const daysAgo of [0, 1, 2]) await through(talk.upsertSleepNight(night(daysAgo)));
    const [, card, reply] = await talk.say("我最近睡得怎么样？每晚都醒好多次，要不要去医院");
    expect(card?.agentResult).toMatchObject({ kind: "table" });
    expect(reply).toMatchObject({ chatStyle: "consult" });
    expect(talk.getConsultSessionSync()?.chiefComplaint).toBe("每晚都醒好多次，要不要去医院");
  });

  it("gives no advice on snoring to who only wants to know how long he snored", async () => {
    const talk = await open();
    for (const daysAgo of [0, 1, 2]) await through(talk.upsertSleepNight(night(daysAgo)));
    expect(await talk.say("velmo昨天晚上我几点睡着的呀，室友非说我十点就打呼噜了")).toHaveLength(2);
  });
});

describe("a consultation", () => {
  it("ends with a word when the user takes back a memory", async () => {
    const talk = await open();
    await through(talk.addMemory({ text: "喜欢雨声", kind: "fact", source: "user", salience: 0.8 }));
    await talk.say("最近总是半夜醒怎么办");
    expect(talk.getConsultSessionSync()?.status).toBe("active");
    const views: unknown[] = [];
    talk.subscribeConsultSession((session) => views.push(session));
    await talk.say("忘掉喜欢雨声");
    const [, forgotten, ended] = await talk.say("忘掉它");
    expect([forgotten?.text, ended?.text]).toEqual([expect.stringContaining("雨声"), expect.stringContaining("咨询")]);
    expect(views).toEqual([null]);
  });

  it("is paused, taken up and ended by its buttons, and takes each answer once", async () => {
    const talk = await open();
    const [, card] = await talk.say("最近总是半夜醒怎么办");
    const { question, sessionId = "" } = card?.consultPayload ?? {};
    const [option] = question?.options ?? [];
    const consultAnswer = {
      slotKey: question?.slotKey ?? "",
      optionId: option?.id ?? "",
      rawText: option?.label ?? "",
      questionId: question?.id ?? "",
      sessionId,
    };
    const [, next] = await talk.say(consultAnswer.rawText, { consultAnswer });
    expect(next).toMatchObject({ chatStyle: "consult", consultPayload: { sessionId } });
    expect(await talk.say(consultAnswer.rawText, { consultAnswer })).toEqual([]);
    expect(talk.seen).toMatchObject({ draft: "", toasts: ["这个问题已更新，请选最新一题"] });

    const press = async (type: "pause" | "resume" | "finish") =>
      (await talk.say("咨询按钮", { consultControl: { type, sessionId } }))[1];
    expect((await press("pause"))?.text).toBe("已暂停这场咨询。你想接着聊时，可以点「继续咨询」。");
    expect((await press("pause"))?.text).toBe("这场咨询已经暂停了。");
    for (const _ of ["paused", "active"]) {
      expect((await press("resume"))?.consultPayload).toMatchObject({
        ack: "可以继续这场咨询了。",
        question: next?.consultPayload?.question,
      });
    }
    expect(await press("finish")).toMatchObject({ consultSessionClosed: true, consultPayload: { sessionId } });
    expect((await press("finish"))?.text).toBe("咨询状态已更新，请选最新的咨询再试。");
  });

  it.each([
    ["开始专业咨询|我老是三四点就醒", "我老是三四点就醒"],
    ["我爸打呼噜，有时候还停一下|要不要去医院", "我爸打呼噜，有时候还停一下，要不要去医院"],
    ["我最近晚上老是心慌|没有胸痛|要不要去医院看看", "我最近晚上老是心慌，要不要去医院看看"],
  ])("is about what the user complains of: %s", async (said, chiefComplaint) => {
    const talk = await open();
    for (const text of said.split("|")) await talk.say(text);
    expect(talk.getConsultSessionSync()).toMatchObject({ status: "active", chiefComplaint });
    expect(talk.getPausedConsultSessionSync()).toBeNull();
  });

  it.each(["斩烧鹅我一分钟一只,见到她舌头就打结,你话我是不是有病", "你一天喝几杯水？我拿娃吃退烧药那个量杯喝"])(
    "is opened by nothing that tells of no complaint: %s",
    async (message) => {
      const talk = await open();
      await talk.say(message);
      expect(talk.getConsultSessionSync()).toBeNull();
    },
  );

  it.each([
    ["继续咨询", "目前没有可以继续的咨询。你可以告诉我想聊的问题。"],
    ["结束咨询", "目前没有进行中的咨询。你可以在咨询历史回看之前的小结。"],
  ])("can't be steered by %s when there is none", async (words, reply) => {
    const talk = await open();
    expect(await talk.say(words)).toMatchObject([{ memoryControl: true }, { text: reply }]);
    expect(talk.seen.spoken).toEqual([]);
  });

  it("steps aside for other talk when the user says so", async () => {
    const talk = await open();
    await talk.say("最近总是半夜醒怎么办");
    const before = talk.getConsultSessionSync();
    expect((await talk.say("昨晚怎么样"))[1]?.agentResult).toBeDefined();
    expect(talk.getConsultSessionSync()).toEqual(before);
    expect((await talk.say("别问了，放点雨声"))[1]?.agentResult).toMatchObject({ kind: "sounds" });
    expect(talk.getPausedConsultSessionSync()).toMatchObject({ status: "paused" });
    await talk.say("继续咨询");
    await talk.say("先暂停咨询，我想聊聊今天的工作");
    expect(talk.getPausedConsultSessionSync()).toMatchObject({ status: "paused" });
    expect(asked("/ai/chat").at(-1).history ?? []).toEqual([]);
    const [, resumed] = await talk.say("继续咨询");
    expect(resumed).toMatchObject({ chatStyle: "consult" });
  });
});

describe("a message that can't be sent", () => {
  it("returns to the composer while Velmo sleeps, and stands behind what was typed since", async () => {
    const talk = await open();
    await through(talk.updatePrivacyConsent({ onboardingAt: "2020-01-01T00:00:00.000Z" }));
    const evening = talk.screen.circadian();
    talk.screen.circadian = () => ({ ...evening, phase: "off_duty", canChat: false });
    talk.seen.draft = "在吗";
    const turn = talk.send();
    talk.seen.draft = "又想到一句";
    await through(turn);
    expect(talk.texts()).toEqual([]);
    expect(talk.seen).toMatchObject({
      draft: "又想到一句\n在吗",
      toasts: ["Velmo这会儿在休息，可以留言或花能量摇醒我"],
    });
  });

  it("is given back when the phone could not remember", async () => {
    const talk = await open();
    const full = vi.spyOn(talk.kv, "setItem").mockRejectedValue(new Error("full"));
    await talk.say("记住：我喜欢雨声");
    full.mockRestore();
    expect(talk.seen).toMatchObject({
      draft: "记住：我喜欢雨声",
      toasts: [FULL, "记忆操作暂时无法保存，请重试"],
      spoken: [],
    });
  });
});

it("no longer tells the AI what was said before something was taken back", async () => {
  const talk = await open();
  await through(talk.addMemory({ text: "我怕黑", kind: "fact", source: "user", salience: 0.8 }));
  await talk.say("我今天又怕黑了");
  await talk.say("删掉记忆：我怕黑");
  await talk.say("陪我说说话吧");
  expect(asked("/ai/chat").at(-1).history ?? []).toEqual([]);
  expect(asked("/ai/chat").at(-1).systemPrompt).not.toContain("怕黑");
});

describe("the style", () => {
  it("that the user chooses ends the reply under way, and starts with no more than was said last", async () => {
    const talk = await open();
    await talk.say("今天有点累");
    server.faults.add({ on: CHAT, how: "hang" });
    const cancelled = talk.send("工作好多呀");
    await until(() => asked("/ai/chat").length > 1);
    await through(talk.saveCompanionChatStyleMode("explain"));
    await cancelled;
    expect(talk.seen).toMatchObject({ isTyping: false, draft: "" });
    server.faults.clear();
    const [, reply] = await talk.say("深睡是什么");
    expect(reply).toMatchObject({ chatStyle: "explain" });
    expect(asked("/ai/chat").at(-1).history).toEqual([{ role: "user", content: "工作好多呀" }]);
  });

  it("may change with a question about what was said last, which goes along", async () => {
    const talk = await open();
    server.aiTexts.push("慢慢来。", "辛苦你了。");
    await talk.say("今天有点累");
    await talk.say("一到下午就眼皮打架");
    expect((await talk.say("为什么会这样"))[1]).toMatchObject({ chatStyle: "explain" });
    expect(asked("/ai/chat").at(-1).history).toEqual([
      { role: "user", content: "一到下午就眼皮打架" },
      { role: "assistant", content: "辛苦你了。" },
    ]);
  });
});

it("loses nothing that was said when the phone dies while Velmo thinks", async () => {
  const talk = await open();
  server.faults.add({ on: CHAT, how: "hang" });
  void talk.send("今天有点累");
  await untilAsked();
  await pause();
  const later = await open(copyOf(talk.disk));
  expect(later.texts()).toEqual(["今天有点累"]);
  server.faults.clear();
  const [, reply] = await later.say("还在吗");
  expect(reply).toMatchObject({ role: "ai" });
});

it("greets each account by its own name", async () => {
  const talk = await open(undefined, ANNA);
  await through(talk.saveSleepPersona(named("安娜")));
  await through(talk.openConversation());
  expect(talk.texts()).toEqual([expect.stringMatching(/^安娜，/)]);
  const late = talk.openConversation();
  await through(talk.logIn(BEN));
  await through(late);
  await through(talk.openConversation());
  expect(talk.texts()).toEqual([expect.not.stringContaining("安娜")]);
});

it("greets anew whoever answers the questionnaire behind which she said hello, until somebody talks", async () => {
  const talk = await open();
  await through(talk.openConversation());
  const end = talk.watchAnswers();
  await through(talk.saveSleepPersona({ ...named("安娜"), mainConcern: "onset" }));
  expect(talk.texts()).toEqual([expect.stringMatching(/^安娜，[\s\S]*躺下很久才睡着/)]);
  await talk.say("今天有点累");
  await through(talk.saveSleepPersona(named("阿本")));
  expect(talk.texts()[0]).toMatch(/^安娜，/);
  end();
});
