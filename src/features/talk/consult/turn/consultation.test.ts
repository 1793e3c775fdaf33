/*
 * Plays whole consultations through runConsultChatTurn against a real local server and a simulated
 * phone, then looks at the reply, the stored case, the summaries and the analytics. Each test
 * starts its own app; turns within a test build on each other, so their order counts. Model
 * replies are queued in server.aiTexts and failures in server.faults where a test needs a certain
 * one. The first group follows regular courses of a case, the second what remains when a turn
 * fails or is overtaken.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { ConsultAnswer } from "../consultTypes";
import type { ConsultTurnResult } from "./turnTypes";

const ANNA = "13800138000";
const BEN = "13900139000";
const TURN = "POST /ai/consult-turn";
let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
// A new server for each test keeps queued replies and faults from leaking into the next one.
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());

async function start(disk?: Disk) {
  const app = await startApp(server, disk);
  await app.ensureApiSession();
  // Loaded only after startApp: static imports would run these modules before the server and the
  // disk exist.
  const [{ runConsultChatTurn }, store, summaries, analytics, memory] = await Promise.all([
    import("./runConsultTurn"),
    import("../sessionStore"),
    import("../summaryStore"),
    import("../analytics"),
    import("@/features/mind/memory/memoryScope"),
  ]);
  const say = (userMessage: string, more: Partial<Parameters<typeof runConsultChatTurn>[0]> = {}) =>
    runConsultChatTurn({ userMessage, ...more });
  return {
    ...app,
    ...store,
    ...memory,
    say,
    summaries: summaries.getConsultSummariesForSync,
    events: async () => (await analytics.readConsultAnalytics()).map(({ name }) => name),
  };
}

/**
 * Builds the answer that a tap on the card would send. Question and session ids are copied from
 * the reply, since openTurn holds them against the open question; a reply without options makes
 * this throw.
 */
const optionOf = ({ consultPayload: { question, sessionId = "" } }: ConsultTurnResult, index = 0): ConsultAnswer => {
  const option = question!.options![index]!;
  const { id: questionId, slotKey } = question!;
  return { slotKey, optionId: option.id, rawText: option.label, questionId, sessionId };
};

describe("a whole consultation", () => {
  it("asks, remembers the answers over a restart, sums up and leaves a summary", async () => {
    let app = await start();
    const opening = await app.say("最近总是凌晨三点醒，醒了就睡不着");
    expect(opening).toMatchObject({ usedFallback: false, sessionClosed: false, session: { phase: "clarify" } });
    expect(opening.consultPayload.sessionId).toBe(opening.session.sessionId);

    const tapped = optionOf(opening);
    const second = await app.say(tapped.rawText, { consultAnswer: tapped });
    expect(second.session.facts).toMatchObject([{ key: tapped.slotKey, value: tapped.rawText }]);
    // The first tap has moved the case on, so the same answer no longer fits. openTurn refuses it
    // before a request is made.
    await expect(app.say(tapped.rawText, { consultAnswer: tapped })).rejects.toThrow("consult_question_stale");

    // Passing on the old disk plays a restart: whatever the second app knows of the case must have
    // been stored by the first.
    app = await start(app.disk);
    expect(await app.loadConsultSession()).toEqual(second.session);
    const third = await app.say("一般在看手机，大概一个小时");
    expect(third.session).toMatchObject({ sessionId: opening.session.sessionId, clarifyRound: 2 });
    // One fact comes from the tapped option, the other from the typed answer.
    expect(third.session.facts).toHaveLength(2);

    // No control is given here: the case closes by itself after this answer, and that alone is
    // enough to save a summary.
    const last = await app.say("白天犯困，开会都撑不住");
    expect(last).toMatchObject({ sessionClosed: true, consultPayload: { phase: "formulate", showDisclaimer: true } });
    expect(await app.summaries()).toMatchObject([
      { sessionId: opening.session.sessionId, topicLabel: "睡眠困扰", closedAt: last.summaryPreview?.closedAt },
    ]);
    expect(await app.events()).toEqual(expect.arrayContaining(["consult_session_closed", "consult_summary_saved"]));
  });

  it("sums up in between, ends when told to, and keeps nothing that was not to be kept", async () => {
    const app = await start();
    const { session } = await app.say("最近入睡很慢");
    const summary = await app.say("总结一下", { control: "summarize" });
    expect(summary.consultPayload).toMatchObject({ intent: "analyze", question: undefined });
    // With a control the user's words are not recorded, and advance hands the case back as it was.
    // The open question therefore survives a summary in between and can still be answered.
    expect(app.getConsultSessionSync()).toMatchObject({ status: "active", pendingQuestion: session.pendingQuestion });
    // The wording matters: "先不保存" matches NOT_TO_BE_KEPT, which sets skipSummary, so the case
    // closes without leaving a summary.
    const end = await app.say("我先不保存了，结束咨询吧", { control: "finish" });
    expect(end).toMatchObject({ sessionClosed: true, summaryPreview: undefined });
    expect(await app.summaries()).toEqual([]);
    // The case is closed by now, and a control needs an active case or a paused one that the
    // caller names.
    await expect(app.say("结束咨询", { control: "finish" })).rejects.toThrow("consult_session_inactive");
  });

  it("gives a step to take instead of a fifth question, and may ask again afterwards", async () => {
    const app = await start();
    const ask = (prompt: string) =>
      JSON.stringify({ phase: "clarify", intent: "ask", ack: "好的，我记下了。", question: { prompt } });
    // Five questions are queued: one for the opening and one for each of the four answers. The
    // last is there to be turned down.
    for (const prompt of ["多久了？", "几点睡？", "喝咖啡吗？", "打呼吗？", "做梦吗？"])
      server.aiTexts.push(ask(prompt));
    await app.say("最近睡不好");
    for (const answer of ["两周", "十二点", "每天一杯"]) await app.say(answer);
    // The opening and three answers have used four questions, yet the count is 3: it trails the
    // questions by one.
    expect(app.getConsultSessionSync()?.clarifyRound).toBe(3);
    // This answer reaches the limit, so isRejected drops the fifth question and the interim
    // summary by rules takes its place.
    const { consultPayload, session } = await app.say("不打呼");
    expect(consultPayload).toMatchObject({ phase: "formulate", question: undefined, showDisclaimer: true });
    expect(consultPayload.plan?.tonight).toHaveLength(1);
    // Setting the count back to 0 while the case stays active is what allows further questions.
    expect(session).toMatchObject({ status: "active", clarifyRound: 0 });
  });

  it("puts danger into a case of its own and parks the running one", async () => {
    const app = await start();
    const { session } = await app.say("最近入睡很慢");
    const danger = await app.say("我现在胸口剧痛，喘不上气");
    expect(danger.consultPayload).toMatchObject({ phase: "safety", question: undefined });
    expect(danger.consultPayload.safety?.title).toBeTruthy();
    expect(danger.session).toMatchObject({ status: "closed", phase: "safety" });
    // Since a case was running, shapeReply put the danger into a newly created one, and commitTurn
    // asked for the running one to be parked.
    expect(app.getPausedConsultSessionSync()).toMatchObject({ sessionId: session.sessionId, status: "paused" });
    // The danger case is closed as well, but saveSummary leaves out safety replies.
    expect(await app.summaries()).toEqual([]);
    expect(await app.resumeConsultSession(session.sessionId)).toMatchObject({ status: "active", phase: "clarify" });
  });

  it("knows the allergies that the user asked Velmo to remember, and nothing else of him", async () => {
    const app = await start();
    const { addMemory } = await import("@/features/mind/memory/memoryOperations");
    // Both memories share kind, source and salience, so only their text can decide which one is
    // sent.
    for (const text of ["我对青霉素过敏", "我女儿叫糖糖"])
      await addMemory({ kind: "fact", text, source: "user", salience: 0.85 });
    // A spy without an implementation still calls the real fetch, so the turn runs as usual while
    // its requests are recorded.
    const sent = vi.spyOn(globalThis, "fetch");
    await app.say("嗓子疼，能吃点消炎药吗");
    const [, request] = sent.mock.calls.find(([address]) => String(address).includes("consult-turn")) ?? [];
    sent.mockRestore();
    expect(request?.body).toContain("我对青霉素过敏");
    expect(request?.body).not.toContain("糖糖");
  });

  it("answers a side question without a trace in the case", async () => {
    const app = await start();
    const { session } = await app.say("最近入睡很慢");
    // The reply carries a question on purpose: for an aside shapeReply removes it, as the case
    // would not know of it and could not take an answer.
    server.aiTexts.push(
      JSON.stringify({
        phase: "clarify",
        intent: "answer_then_resume",
        heard: "深睡",
        ack: "深睡是最沉的一段。",
        question: { prompt: "那我们接着说？" },
      }),
    );
    const aside = await app.say("深睡是什么意思");
    expect(aside).toMatchObject({ consultPayload: { ack: "深睡是最沉的一段。", question: undefined } });
    // The turn returns before commitTurn, so the whole case, its open question included, must
    // equal the earlier one.
    expect(app.getConsultSessionSync()).toEqual(session);
  });
});

describe("when something goes wrong", () => {
  it.each([
    ["is gone", { how: "cut" }],
    ["is broken", { status: 500 }],
    ["answers nonsense", { body: { payload: { phase: 7 }, text: "{", validated: true } }],
    ["falls back itself", { body: { payload: null, text: "最近入睡很慢。收到。我记下了。", isFallback: true } }],
  ] as const)("asks by rules where the server %s", async (_, fault) => {
    const app = await start();
    server.faults.add({ on: TURN, ...fault });
    const { consultPayload, usedFallback, session } = await app.say("最近入睡很慢");
    expect(usedFallback).toBe(true);
    expect(consultPayload.question?.prompt).toBe("你说到「最近入睡很慢」。再补一句这件事里你最卡的是哪一点？");
    // These turns pass no semanticCase, so even a reply by rules is stored. Its question must be
    // the pending one, or the next answer would fit nothing.
    expect(session.pendingQuestion?.id).toBe(consultPayload.question?.id);
  });

  it("says so when the day's turns are used up, and still ends a case with a summary", async () => {
    const app = await start();
    const { session } = await app.say("最近入睡很慢");
    server.faults.add({ on: TURN, status: 429 });
    // Without "finish", a used-up quota returns early with the case as it was; the user's answer
    // is not recorded.
    expect(await app.say("大概一小时")).toMatchObject({ replyText: "今日对话次数已用完。", usedFallback: true });
    expect(app.getConsultSessionSync()).toEqual(session);
    // Ending must work without the model: the summary by rules is used, with the quota notice as
    // its ack, and is committed like any other.
    const end = await app.say("结束咨询", { control: "finish" });
    expect(end.consultPayload.ack).toBe("今日对话次数已用完。我把你已经提供的信息整理成一个简短小结。");
    expect(await app.summaries()).toMatchObject([{ sessionId: session.sessionId }]);
  });

  it("stores nothing of a turn that another one, its caller or a new account has overtaken", async () => {
    const app = await start();
    await app.logIn(ANNA);
    const { session } = await app.say("最近入睡很慢");
    const send = globalThis.fetch;
    // Runs a turn and lets the event happen after the server has answered but before the turn sees
    // that answer. Gives "stored" or the error's message, so that both outcomes can be compared as
    // text.
    const whileThinking = async (event: () => unknown, more = {}) => {
      let happening: Promise<unknown> | undefined;
      // However slow the machine is: before the turn has its answer.
      const calling = vi.spyOn(globalThis, "fetch").mockImplementation(async (...call) => {
        const answer = await send(...call);
        if (String(call[0]).endsWith("/ai/consult-turn")) {
          // The event starts once, however often the address is called. Its own requests, such as
          // those of a login, pass through without waiting, so it cannot block itself.
          happening ??= Promise.resolve(event());
          await happening;
        }
        return answer;
      });
      const turn = app.say("大概一小时", more);
      const outcome = await turn.then(
        () => "stored",
        (failure: Error) => failure.message,
      );
      // Waits for the event even if the turn ended earlier, so that it doesn't run on into the
      // next step with fetch restored.
      await happening;
      calling.mockRestore();
      return outcome;
    };
    let isCurrent = true;
    const stop = () => {
      isCurrent = false;
    };
    expect(await whileThinking(stop, { isCurrent: () => isCurrent })).toBe("consult_turn_superseded");
    expect(app.getConsultSessionSync()).toEqual(session);
    // Pausing changes the stored cases while caller and account stay the same, so here it is the
    // revision that gives the turn away.
    expect(await whileThinking(() => app.pauseConsultSession())).toBe("consult_turn_superseded");
    // Empty facts show that "大概一小时" was recorded by neither of the two overtaken turns.
    expect(await app.resumeConsultSession()).toMatchObject({ sessionId: session.sessionId, facts: [] });

    expect(await whileThinking(() => app.logIn(BEN))).toBe("consult_turn_superseded");
    expect([await app.loadConsultSession(), app.getPausedConsultSessionSync()]).toEqual([null, null]);
    // Looks at the disk as well, since the getters could return null while the first account's
    // words were still stored.
    expect(JSON.stringify([...(app.disk.get("velmo-kv") ?? [])])).not.toContain("最近入睡很慢");
  });
});
