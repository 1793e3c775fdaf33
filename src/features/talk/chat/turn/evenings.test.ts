/*
 * Holds whole talks against a server started in the test's own process, and checks what reaches
 * the model's prompt and history, the toasts, the stored facts and the questions shown. Each test
 * gets a new server and a new talk, with `fetch` spied on before the talk opens so that its
 * requests can be read back. Failures are made by adding to `server.faults` or by letting the
 * phone's storage reject. Some tests open `talk` a second time, to load it with a mock or from a
 * disk already written.
 */
import { type RunningServer, startServer } from "@server/app";
import { openTalk, pause, through } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let fetched: MockInstance<typeof fetch>;
// `error` is not in the list, so real errors still show in the test output.
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer();
  fetched = vi.spyOn(globalThis, "fetch");
  // Only timeouts are faked, and only once the server is up; `Date` and the other timers stay
  // real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
});
afterEach(async () => {
  // Real timers come back first, so that closing the server cannot hang on a timeout that never
  // fires.
  vi.useRealTimers();
  fetched.mockRestore();
  await server.close();
});

/**
 * Other requests are passed over by their address. Before the first chat request this is
 * undefined, so talk before reading a prompt.
 */
const lastRequest = () =>
  fetched.mock.calls
    .filter(([address]) => String(address).endsWith("/ai/chat"))
    .map(([, options]) => JSON.parse(String(options?.body)))
    .at(-1);
/** What the model was told beside the user's last words. */
const lastPrompt = (): string => lastRequest().systemPrompt;
const lastHistory = (): unknown => lastRequest().history;
const COMPLAINT = "最近总是半夜醒怎么办";
const questionOf = (messages: Awaited<ReturnType<typeof talk.say>>) => messages.at(-1)?.consultPayload?.question;
const facts = () => talk.getConsultSessionSync()?.facts.map(({ value }) => value);

describe("what the model knows", () => {
  it("holds what was once told, and the time, in any talk", async () => {
    await talk.say("记住，我睡前喜欢听雨声");
    // This sentence has nothing to do with rain, so the phrase in the prompt must have been
    // carried over from the one before.
    await talk.say("今天好开心呀");
    expect(lastPrompt()).toContain("听雨声");
    expect(lastPrompt()).toMatch(/现在是 20\d\d-\d\d-\d\d 星期[一二三四五六日] \d+:\d\d/);
  });

  it("holds the nights that there are, and never says that there are none where they are left out", async () => {
    // The "sv" locale writes a date as year-month-day. The zone is fixed because the day differs
    // by place: 18:00 UTC on the 1st is already 02:00 on the 2nd in Shanghai.
    const today = new Date().toLocaleDateString("sv", { timeZone: "Asia/Shanghai" });
    await talk.say("我最近睡不好");
    expect(lastPrompt()).toContain("暂无监测数据");
    const measured = { durationMinutes: 440, score: 82, primarySource: "device_sleep" as const };
    await through(talk.upsertSleepNight({ nightDate: today, ...measured }));
    await talk.say("我最近睡不好");
    expect(lastPrompt()).toContain(`- ${today}（昨夜）: 总 440 分 / 评分 82`);
    await talk.say("今天好开心呀");
    // A cheerful remark needs no nights, but leaving them out must not turn into a claim that
    // there are none, so both wordings are ruled out.
    expect(lastPrompt()).not.toMatch(/暂无监测数据。|总 440/);
    await talk.say("我的深睡为什么总是这么少");
    expect(lastPrompt()).toContain("总 440 分");
  });
});

// The toast is the same in each row. A dialog follows only in the first, where the AI paths alone
// are cut; the other three faults hit every path, which counts as being offline.
it.each([
  ["is gone", { on: "POST /ai/.*", how: "cut" }, ["AI 连接异常"]],
  ["and the whole network are gone", { on: ".*", how: "cut" }, []],
  ["is behind a hotel's page", { on: ".*", how: "garbage" }, []],
  ["is behind a hotel's login", { on: ".*", how: "garbage", status: 401 }, []],
] as const)("explains itself when the AI %s, unless the user knows", async (_, fault, dialogs) => {
  const shown: string[] = [];
  // `doMock` only reaches modules imported after it, so the talk is opened again here, and the
  // fault is added once that is done.
  vi.doMock("@/platform/alert", () => ({ alert: (title: string) => shown.push(title) }));
  talk = await openTalk(server);
  vi.doUnmock("@/platform/alert");
  server.faults.add(fault);
  await talk.say("今天有点累");
  // The connectivity probe is not awaited by the reply, so the toast and the dialog may come after
  // `say` has returned.
  await pause();
  expect([talk.seen.toasts, shown]).toEqual([["AI 未接通，已用本地回复"], dialogs]);
});

it("answers about medicine without the AI, though he says goodnight with his question", async () => {
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  expect((await talk.say("布洛芬能跟酒一起吃吗，睡了")).at(-1)?.text).toMatch(
    /酒和药别碰到一起|先别多吃，别混着吃|吃了药别喝/,
  );
});

it("says once an evening that there is no network, and again only after there was one", async () => {
  const tellAll = async () => {
    await talk.say("今天有点累");
    await pause();
    // A minute is more than the 45 seconds kept between two notices, so what holds back the second
    // and third is the memory of having told, not the gap.
    vi.spyOn(Date, "now").mockReturnValue(Date.now() + 60_000);
  };
  const gone = { on: ".*", how: "cut" } as const;
  server.faults.add(gone);
  for (let message = 0; message < 3; message += 1) await tellAll();
  expect(talk.seen.toasts).toHaveLength(1);
  // One answer from the AI clears that memory, so the next failure is told again: two toasts in
  // all.
  server.faults.clear();
  await tellAll();
  server.faults.add(gone);
  await tellAll();
  expect(talk.seen.toasts).toHaveLength(2);
});

describe("on a full phone", () => {
  it("says once that the talk is not kept, and again only after it was", async () => {
    const full = vi.spyOn(talk.kv, "setItem").mockRejectedValue(new Error("full"));
    await talk.say(COMPLAINT);
    await talk.say("工作上的事");
    // The answer counts in the running talk although nothing could be written.
    expect(facts()).toEqual(["工作上的事"]);
    expect(talk.seen.toasts).toEqual(["对话暂时没能存进手机，请检查存储空间"]);
    full.mockRestore();
    await talk.say("刷手机");
    await pause();
    // Opening a new talk on the same disk shows what was really stored. The complaint and the
    // first answer are there too, though they were said while writing failed.
    talk = await openTalk(server, talk.disk);
    await through(talk.loadConsultSession());
    expect([talk.texts()[0], facts()]).toEqual([COMPLAINT, ["工作上的事", "刷手机"]]);
  });

  it("counts a memory as asked about only when the question is kept", async () => {
    const stop = talk.watchAskedMemories();
    // Due a minute ago, so it counts as due at once.
    const due = { followUpAt: new Date(Date.now() - 60_000).toISOString(), followUpDone: false };
    const memory = await through(
      talk.addMemory({ text: "明天面试", kind: "commitment", source: "user", salience: 0.8, ...due }),
    );
    const isDue = () => talk.getDueFollowUpMemories().length > 0;
    const full = vi.spyOn(talk.kv, "setItem").mockRejectedValue(new Error("full"));
    await through(talk.appendChatMessages({ role: "ai", text: "面试怎么样？", memoryFollowUpIds: [memory.id] }));
    await pause();
    expect(isDue()).toBe(true);
    full.mockRestore();
    // The next message that can be stored settles the earlier question too, and only then is the
    // memory no longer due.
    await talk.say("还不错");
    await pause();
    expect(isDue()).toBe(false);
    stop();
  });
});

describe("a consultation", () => {
  it("takes half a sentence, lets a goodbye go, and shows its question again", async () => {
    await talk.say(COMPLAINT);
    const second = questionOf(await talk.say("老想白天没做完的事"));
    expect(facts()).toEqual(["老想白天没做完的事"]);
    expect((await talk.say("晚安"))[1]?.chatStyle).toBe("chat");
    expect(facts()).toHaveLength(1);
    // Simplified and traditional spelling must both bring back the very same question.
    for (const goOn of ["继续", "繼續"]) expect(questionOf(await talk.say(goOn))).toEqual(second);
    // A mere "mm" adds no fact; the next sentence becomes the second one.
    await talk.say("嗯");
    await talk.say("刷抖音");
    expect(facts()).toEqual(["老想白天没做完的事", "刷抖音"]);
  });

  it("is known to whoever answers the next question in other words", async () => {
    await talk.say(COMPLAINT);
    await talk.say("结束咨询");
    const [, reply] = await talk.say("褪黑素是什么原理");
    expect(reply?.chatStyle).toBe("explain");
    // The words come from the complaint, said before the consultation was ended.
    expect(JSON.stringify(lastHistory())).toContain("半夜醒");
  });

  it("is one for each complaint, and begins anew with the next sentence when asked to", async () => {
    await talk.say(COMPLAINT);
    await talk.say("最近老是恶心怎么办");
    expect(talk.getConsultSessionSync()?.chiefComplaint).toBe("最近老是恶心怎么办");
    const [, opening] = await talk.say("开始新的专业咨询");
    expect(opening?.consultPayload?.question?.prompt).toContain("想咨询哪件事");
    await talk.say("在吗");
    await talk.say("开始新的专业咨询");
    await talk.say("吃饭没胃口");
    expect(talk.getConsultSessionSync()).toMatchObject({ status: "active", chiefComplaint: "吃饭没胃口" });
  });

  it("asks on without a server whoever wants one, and then gives a step to take", async () => {
    server.faults.add({ on: "POST /ai/.*", how: "cut" });
    expect((await talk.say(COMPLAINT)).at(-1)?.chatStyle).toBe("chat");
    const asked = [questionOf(await talk.say("给我做个专业咨询"))];
    // The opening question and the three that follow these answers must all differ, hence four
    // prompts; the fourth answer brings the summary instead of a fifth.
    for (const answer of ["怕明天起不来", "换工作以后", "开会想睡"]) asked.push(questionOf(await talk.say(answer)));
    expect(new Set(asked.map((question) => question?.prompt)).size).toBe(4);
    const [, summary] = await talk.say("都没试过");
    expect(summary?.consultPayload).toMatchObject({ intent: "analyze", question: undefined });
    expect(facts()).toHaveLength(4);
  });
});
