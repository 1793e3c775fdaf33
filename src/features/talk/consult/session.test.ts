/*
 * Checks the rules of a consultation case on plain values, without storage or a network. Most
 * tests open a case with createConsultSession, pass it through applyUserTurn and
 * applyAssistantTurn, and look at the session that comes back. Since these functions return new
 * sessions, a test can reuse an earlier one for a second check.
 */
import { expect, it } from "vitest";
import { resolveOutputPhase } from "./phases";
import {
  applyAssistantTurn,
  applyUserTurn,
  createConsultSession,
  isConsultSessionExpired,
  sessionTurnsToHistory,
  shouldStartNewConsultSession,
  upsertFact,
} from "./session";

const DAY = 86_400_000;
/**
 * With id, slotKey and label left blank, applyAssistantTurn has to fill them in: a fresh id, the
 * same id as slotKey, and the prompt as label. So equal answers to different questions still
 * become separate facts.
 */
const question = (prompt: string) => ({ id: "", slotKey: "", label: "", prompt, type: "single" as const });
const ask = (prompt: string) => ({ phase: "clarify", ack: "好", question: question(prompt) });

it("counts the questions after the first, and then wants a summary", () => {
  let session = createConsultSession("最近入睡很慢");
  // The first "两周" meets no open question and becomes no fact. Passes two to four each answer the
  // question before them, which gives three facts and leaves the fourth question open.
  const rounds = ["多久了？", "几点睡？", "喝咖啡吗？", "打呼吗？"].map((prompt) => {
    session = applyAssistantTurn(applyUserTurn(session, "两周"), ask(prompt));
    return [session.clarifyRound, resolveOutputPhase(session)];
  });
  expect(rounds).toEqual([
    [0, "clarify"],
    [1, "clarify"],
    [2, "clarify"],
    [3, "formulate"],
  ]);
  expect(session.facts.map(({ label }) => label)).toEqual(["多久了？", "几点睡？", "喝咖啡吗？"]);
  // This reply brings no question, so the open fourth one is dropped as the case closes.
  const closed = applyAssistantTurn(session, { phase: "plan", intent: "analyze", showDisclaimer: true });
  expect(closed).toMatchObject({ status: "closed", phase: "plan", disclaimerShown: true, pendingQuestion: null });
});

it("takes words that answer nothing without losing the question", () => {
  const asked = applyAssistantTurn(createConsultSession("最近入睡很慢"), ask("多久了？"));
  const aside = applyUserTurn(asked, "深睡是什么意思");
  expect(aside).toMatchObject({ facts: [], pendingQuestion: asked.pendingQuestion, phase: "clarify" });
  // The same words count as an answer in the test above; with the option off and no explicit
  // answer they are only recorded as a turn.
  expect(applyUserTurn(asked, "两周", null, { inferPendingAnswer: false }).facts).toEqual([]);
});

it("closes for danger, whatever else the reply holds", () => {
  const reply = { ...ask("多久了？"), intent: "safety" as const };
  expect(applyAssistantTurn(createConsultSession("早醒"), reply)).toMatchObject({
    status: "closed",
    phase: "safety",
    pendingQuestion: null,
  });
});

it("lets a case rest for exactly a day", () => {
  const session = createConsultSession("早醒");
  const last = Date.parse(session.lastTurnAt);
  expect(isConsultSessionExpired(session, last + DAY)).toBe(false);
  expect(isConsultSessionExpired(session, last + DAY + 1)).toBe(true);
  // An unreadable time parses to NaN, and no comparison with NaN holds, so the case counts as
  // expired.
  expect(isConsultSessionExpired({ ...session, lastTurnAt: "?" })).toBe(true);
  // A clock set back thirty days is as far from the last turn as one thirty days ahead.
  expect(isConsultSessionExpired(session, last - 30 * DAY)).toBe(true);
  expect(shouldStartNewConsultSession(session, "新问题，我头疼")).toBe(true);
  expect(shouldStartNewConsultSession(session, "这是新问题吗")).toBe(false);
});

it("keeps one fact a key, the newest last", () => {
  const facts = [
    { key: "a", label: "", value: "1" },
    { key: "b", label: "b", value: "2" },
  ];
  expect(upsertFact(facts, { key: " a ", label: " ", value: " 3 " })).toEqual([
    facts[1],
    { key: "a", label: "a", value: "3" },
  ]);
  // toBe asks for the very same array: a blank value must not erase the known "1".
  expect(upsertFact(facts, { key: "a", label: "", value: " " })).toBe(facts);
});

it("sends the last twelve lines without the message that goes by itself", () => {
  // Odd indexes are the user's, so the last line, "20", is the one left out; the twelve before it
  // are 8 to 19.
  const turns = Array.from({ length: 20 }, (_, index) => ({
    role: index % 2 ? ("user" as const) : ("assistant" as const),
    text: String(index + 1),
    at: "",
  }));
  const history = sessionTurnsToHistory({ ...createConsultSession("早醒"), turns });
  expect(history.map(({ content }) => Number(content))).toEqual([8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19]);
});
