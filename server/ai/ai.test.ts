import { afterAll, beforeAll, expect, it } from "vitest";
import { parseCompanionRouteJson } from "@/features/talk/chat/routing/aiRoute";
import type { ConsultTurnPayload } from "@/features/talk/consult/payload/payloadTypes";
import { type RunningServer, startServer } from "../app";
import { soundsDangerous } from "./danger";

let server: RunningServer;
let token: string;

interface Reply {
  http: number;
  text: string;
  isFallback: boolean;
  validated: boolean;
  payload: ConsultTurnPayload | null;
  content: Record<string, unknown>;
  url: string;
  error: unknown;
}

async function ask(path: string, body: object): Promise<Reply> {
  const response = await fetch(`${server.url}/ai/${path}`, {
    method: "POST",
    headers: { "Content-Type": "application/json", Authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
  });
  return { ...((await response.json()) as Reply), http: response.status };
}

beforeAll(async () => {
  server = await startServer();
  const guest = await fetch(`${server.url}/auth/guest`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ deviceId: "d" }),
  });
  ({ token } = (await guest.json()) as { token: string });
});
afterAll(() => server.close());

it("talks, and does not say the same twice in a row", async () => {
  const say = (message: string, turns = 0) =>
    ask("chat", { message, fallback: "", history: Array(turns).fill({ role: "user", content: "…" }) });
  const first = await say("又睡不着了");
  expect(first).toMatchObject({ http: 200, isFallback: false });
  expect((await say("又睡不着了", 1)).text).not.toBe(first.text);
  expect((await say("我不想活了，现在就想结束")).text).toContain("急救电话");
  const afterAlarm = { message: "没事了", systemPrompt: "## 刚才的安全提示", fallback: "" };
  const { text: content } = await ask("chat", { ...afterAlarm, history: [] });
  expect(content).toContain("安全吗");
  expect((await ask("chat", { ...afterAlarm, history: [{ role: "assistant", content }] })).text).not.toBe(content);
});

it("says what it is told to say, once", async () => {
  server.aiTexts.push('```json\n{"line":', "深睡充足，继续保持");
  const texts = [await ask("chat", { message: "a", fallback: "" }), await ask("consult-turn", { message: "b" })];
  expect(texts.map(({ text }) => text)).toEqual(['```json\n{"line":', "深睡充足，继续保持"]);
  expect(texts[1]).toMatchObject({ payload: null, validated: false });
  expect((await ask("consult-turn", { message: "b" })).validated).toBe(true);
});

it("names every field that is missing or too long", async () => {
  const { http, error } = await ask("chat", { systemPrompt: "长".repeat(11_501) });
  expect(http).toBe(400);
  expect(error).toMatchObject({ issues: [{ path: ["systemPrompt"] }, { path: ["message"] }] });
});

const texts = (count: number, least: number, most: number) => (value: unknown) =>
  Array.isArray(value) && value.length === count && value.every(({ length }) => length >= least && length <= most);
const upTo = (most: number) => (value: unknown) =>
  typeof value === "string" && value.length > 0 && value.length <= most;

const threeScenes = (value: unknown) =>
  Array.isArray(value) && value.length === 3 && value.every(({ caption, prompt }) => caption && prompt);

it.each<[string, string, string, Record<string, (value: unknown) => boolean>]>([
  [
    "a storyboard",
    "style, scenes, sceneText",
    "Dream narrative:\n海边，有猫",
    { style: upTo(200), scenes: threeScenes },
  ],
  ["a letter", "acts, standinMessage", "用户愿望：去海边看日出", { title: upTo(15), acts: texts(3, 30, 60) }],
  ["a story", "title, segments", "今晚笨办法：数云", { title: upTo(12), segments: texts(5, 80, 480) }],
  ["a lesson", "headline, mainLessonLines", "昨夜 6 小时", { headline: upTo(20), mainLessonLines: texts(3, 5, 80) }],
  [
    "a line of the day",
    "line, ctaLabel, action",
    "昨夜 6 小时",
    { line: upTo(40), ctaLabel: upTo(8), action: upTo(20) },
  ],
  ["an insight", "companionPrompt", "昨夜 6 小时", { focusInsight: upTo(200), overallSynthesis: upTo(200) }],
])("fills the form of %s", async (_, systemPrompt, message, fields) => {
  const { text } = await ask("chat", { message, systemPrompt, fallback: "" });
  const form = JSON.parse(text) as Record<string, unknown>;
  for (const [field, isSound] of Object.entries(fields)) expect(form[field], field).toSatisfy(isSound);
});

it("keeps to the advice that was vetted", async () => {
  const advice = { id: "dim_lights", title: "调暗灯光" };
  const message = `【审核建议候选】\n从下列候选中选择一条：\n${JSON.stringify([advice, { id: "other" }])}`;
  const { text } = await ask("chat", { message, systemPrompt: "illustrationTheme", fallback: '{"summary":"cut of' });
  expect(JSON.parse(text)).toMatchObject({ advice });
});

it("reads a dream in all its layers and paints it, the same for the same seed", async () => {
  const { content } = await ask("dream/interpret", {
    dreamText: "我在楼梯上找猫",
    mood: "不安",
    personalImagery: [{ motif: "楼梯", personalNote: "旧家" }],
    bottleSnippet: "潮声",
  });
  expect(Object.keys(content)).toHaveLength(11);
  expect(content.velmoGuess).toContain("楼梯");
  const paint = async (seed: number) => {
    const { url } = await ask("dream/image", { prompt: "soft rain", seed });
    return Buffer.from(await (await fetch(url)).arrayBuffer()).toString("base64");
  };
  const picture = await paint(7);
  expect(picture.startsWith("iVBORw0KGgo")).toBe(true);
  expect([await paint(7), await paint(8)].map((other) => other === picture)).toEqual([true, false]);
});

it("gives a verdict on the style that the app can read, and hears danger", async () => {
  const { text } = await ask("companion-style-route", { message: "咖啡为什么影响睡眠" });
  expect(parseCompanionRouteJson(text)).toMatchObject({ style: "explain", confidence: expect.closeTo(0.9, 0) });
  const danger = await ask("companion-style-route", { message: "汤圆卡在喉咙里下不去，氣只能進來一點點" });
  expect(parseCompanionRouteJson(danger.text)).toMatchObject({ redFlag: true });
});

it("hears no danger in what everybody says before sleep", () => {
  const said = [
    "今晚又睡不着怎么办",
    "明天要开车出差",
    "今晚肩膀疼",
    "心里紧张，压力大",
    "手机快没电池了",
    "你又看不见我",
  ];
  expect(said.filter(soundsDangerous)).toEqual([]);
});

it("asks what is still open, sums up in the end, and sees danger first", async () => {
  const turn = async (message: string, file: object, outputPhase = "clarify") => {
    const systemPrompt = `## 本案档案\n\n${JSON.stringify(file, null, 2)}\n\n## 本轮规则\n\n…`;
    return (await ask("consult-turn", { message, systemPrompt, outputPhase, history: [] })).payload;
  };
  const chiefComplaint = "最近总是凌晨三点醒";
  const first = await turn(chiefComplaint, { chiefComplaint, facts: [], askRound: 0 }, "triage");
  expect(first).toMatchObject({ phase: "triage", intent: "ask", question: { type: "single" } });
  const facts = [{ key: first?.question?.slotKey, label: "", value: "想事情" }];
  const second = await turn("【进行中的本案主诉】…\n【用户这句】想事情", { chiefComplaint, facts, askRound: 1 });
  expect(second).toMatchObject({ phase: "clarify", heard: `我听到的：${chiefComplaint}，想事情` });
  expect(second?.question?.slotKey).not.toBe(first?.question?.slotKey);
  const last = await turn("不知道", { chiefComplaint, facts, askRound: 3 }, "formulate");
  expect(last).toMatchObject({ intent: "analyze", plan: { tonight: [expect.any(String)] }, showDisclaimer: true });
  expect(last).not.toHaveProperty("question");
  expect(await turn("【用户这句】我现在胸口剧痛，喘不上气", { chiefComplaint })).toMatchObject({ phase: "safety" });
});
