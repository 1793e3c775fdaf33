import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { type RunningServer, startServer } from "../app";
import { readModel } from "./model";

const KEY = "sk-nobody-sees-this";

interface Asked {
  path: string;
  key: string | undefined;
  body: { messages: { role: string; content: string }[] };
}
const asked: Asked[] = [];
const warnings = vi.spyOn(console, "warn").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

/** How the model answers the next question. */
let play: (response: ServerResponse, asked: Asked) => void;
const end =
  (text: string, status = 200) =>
  (response: ServerResponse) =>
    void response.writeHead(status).end(text);
const complete = (content: unknown, finish_reason = "stop") =>
  end(JSON.stringify({ choices: [{ message: { role: "assistant", content }, finish_reason }] }));

const model = createServer(async (request, response) => {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  const { url: path = "", headers } = request;
  asked.push({ path, key: headers.authorization, body: JSON.parse(Buffer.concat(parts).toString()) });
  play(response, asked.at(-1)!);
});
let address: string;
let server: RunningServer;
let token: string;

async function post(path: string, body: object, signal?: AbortSignal) {
  const headers = { "Content-Type": "application/json", Authorization: `Bearer ${token}` };
  const response = await fetch(server.url + path, { method: "POST", headers, body: JSON.stringify(body), signal });
  return (await response.json()) as { token: string; text: string; payload: object; content: object; title: string };
}

beforeAll(async () => {
  await new Promise<void>((resolve) => model.listen(0, "127.0.0.1", resolve));
  address = `http://127.0.0.1:${(model.address() as AddressInfo).port}`;
  const known = readModel({ AI_URL: address, AI_MODEL: "small", AI_KEY: KEY });
  server = await startServer({ model: known && { ...known, longestMs: 300 } });
  ({ token } = await post("/auth/guest", { deviceId: "d" }));
});
beforeEach(() => {
  asked.length = 0;
  warnings.mockClear();
});
afterAll(async () => {
  await server.close();
  model.closeAllConnections();
  model.close();
});

const TALK = { message: "今天下雪了", history: [{ role: "assistant", content: "来了。" }], fallback: "" };
const WORDS = "雪落在哪儿了？讲给我听。";

it("hands on what the app sends, and what the model says", async () => {
  play = complete(WORDS);
  const { text } = await post("/ai/chat", { ...TALK, systemPrompt: "你是Velmo", temperature: 0.85, maxTokens: 2000 });
  expect(text).toBe(WORDS);
  expect(asked).toEqual([
    {
      path: "/v1/chat/completions",
      key: `Bearer ${KEY}`,
      body: {
        model: "small",
        messages: [{ role: "system", content: "你是Velmo" }, ...TALK.history, { role: "user", content: TALK.message }],
        temperature: 0.85,
        max_tokens: 2000,
        stream: false,
      },
    },
  ]);
});

const stream = (...pieces: string[]) =>
  pieces.map((content) => `data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`).join("");

it.each<[string, typeof play]>([
  ["thinks aloud first", complete(`<think>他说下雪。{"a"}</think>\n\n${WORDS}`)],
  ["sends its words in parts", complete([{ type: "text", text: WORDS }])],
  ["is cut off in its next sentence", complete(`${WORDS}我这边`, "length")],
  ["streams though nobody asked", end(`${stream("雪落在哪儿了？", "讲给我听。")}data: [DONE]\n\n`)],
])("understands a model that %s", async (_, behaviour) => {
  play = behaviour;
  expect((await post("/ai/chat", TALK)).text).toBe(WORDS);
});

it.each<[string, typeof play, string]>([
  ["answers 429", end(`{"error": {"message": "too many for ${KEY}"}}`, 429), "429 too many for …"],
  ["refuses the key", end(`{"error": {"message": "wrong key: ${KEY.slice(0, 9)}***"}}`, 401), "AI_KEY"],
  ["sends a page", end("<html>"), "no completion"],
  ["says nothing", complete("  "), "said nothing"],
  ["only thinks", complete("<think>他说下雪", "length"), "broke off"],
  ["breaks off in the middle", (response) => response.write("{", () => response.destroy()), "terminated"],
  ["ends its stream too early", end(stream("雪落在")), "broke off"],
  ["takes a minute", () => {}, "timeout"],
  ["writes a record to somebody who talks", complete('```json\n{"reply": "雪"}\n```'), "something else"],
])("has words of its own where the model %s, and says why", async (_, behaviour, reason) => {
  play = behaviour;
  const { text } = await post("/ai/chat", TALK);
  expect(text).toMatch(/^[^<{`]{2,}[。？]$/);
  expect(text).not.toContain("雪落在");
  const said = warnings.mock.calls.join();
  expect(said).toContain(reason);
  expect(said + text).not.toContain(KEY.slice(0, 9));
});

const CONSULTATION = {
  phase: "clarify",
  intent: "ask",
  heard: "醒了",
  question: { prompt: "几点醒的？", type: "text" },
};
const READING = {
  ...{
    emotionLayer: "松了一口气",
    openQuestion: "门后是谁？",
    velmoWords: "我在。",
    velmoGuess: "门",
    guessReveal: "门。",
  },
  ...{ prophecy: "会有门", standinWish: "替我看门", hookItem: "钥匙", dreamWeatherLabel: "雾" },
  imageryLayers: [{ motif: "门", personalNote: "旧家的门。" }],
};
const PORTRAIT = { title: "雪停了", oneLiner: "窗台上有一小堆。", careHint: "手先焐热。" };
const LETTER = { title: "海边来信", acts: ["一", "二", "三"], standinMessage: "我去过了。" };

it.each<[string, string, object, object, (reply: Awaited<ReturnType<typeof post>>) => unknown]>([
  [
    "a verdict on the style",
    "companion-style-route",
    { message: "最近好累" },
    { style: "chat", redFlag: true },
    (reply) => JSON.parse(reply.text),
  ],
  ["a consultation", "consult-turn", { message: "半夜醒" }, CONSULTATION, ({ payload }) => payload],
  ["a dream's reading", "dream/interpret", { dreamText: "一扇门" }, READING, ({ content }) => content],
  ["a portrait", "tonight-portrait", { title: "雾", weather: "mist" }, PORTRAIT, (reply) => reply],
  [
    "a letter",
    "chat",
    { message: "用户愿望：看海", systemPrompt: '"standinMessage"' },
    LETTER,
    (reply) => JSON.parse(reply.text),
  ],
])("finds %s in what stands around it, and has its own where it isn't whole", async (_, path, body, form, read) => {
  play = complete(`好的，给你：\n\`\`\`json\n${JSON.stringify(form)}\n\`\`\`\n希望有用。`);
  expect(read(await post(`/ai/${path}`, body))).toMatchObject(form);
  play = complete(JSON.stringify(form).slice(0, -20));
  const own = read(await post(`/ai/${path}`, body)) as object;
  expect(Object.keys(own)).toEqual(expect.arrayContaining(Object.keys(form).slice(0, 1)));
  expect(own).not.toMatchObject(form);
  expect(warnings).toHaveBeenCalledOnce();
});

it("asks no model about danger", async () => {
  play = complete(WORDS);
  const message = "我不想活了，现在就想结束";
  const replies = [
    await post("/ai/chat", { ...TALK, message }),
    await post("/ai/companion-style-route", { message }),
    await post("/ai/consult-turn", { message }),
  ];
  expect(replies.map(({ text }) => text)).toEqual([
    expect.stringContaining("急救电话"),
    expect.stringContaining('"redFlag":true'),
    expect.stringContaining('"phase":"safety"'),
  ]);
  expect(asked).toEqual([]);
});

it("ends the model's work when the phone hangs up, and answers the others", async () => {
  const phone = new AbortController();
  const isEnded = new Promise((resolve) => {
    play = (response, { body }) => {
      if (body.messages.at(-1)?.content !== "先走了") return complete(WORDS)(response);
      response.on("close", resolve);
      phone.abort();
    };
  });
  const hungUp = post("/ai/chat", { ...TALK, message: "先走了" }, phone.signal);
  await expect(hungUp).rejects.toThrow();
  expect((await post("/ai/chat", TALK)).text).toBe(WORDS);
  await isEnded;
  expect(warnings).not.toHaveBeenCalled();
});

it.each([
  ["http://127.0.0.1:11434/", "http://127.0.0.1:11434/v1/chat/completions"],
  ["https://ai.example/api/v1", "https://ai.example/api/v1/chat/completions"],
  ["https://ai.example/api/v4/", "https://ai.example/api/v4/chat/completions"],
  ["https://ai.example/v1/chat/completions?a=b", "https://ai.example/v1/chat/completions?a=b"],
])("finds the completions of %s", (AI_URL, url) => {
  expect(readModel({ AI_URL, AI_MODEL: "m" })).toEqual({ url, name: "m", key: "" });
});

it("says what is wrong with its settings, and asks no model without them", () => {
  expect(readModel({ AI_MODEL: "m", AI_KEY: KEY })).toBeUndefined();
  expect(() => readModel({ AI_URL: "localhost:11434", AI_MODEL: "m" })).toThrow("http://");
  expect(() => readModel({ AI_URL: `https://me:${KEY}@ai.example`, AI_MODEL: "m" })).toThrow(/^(?!.*sk-)/);
  expect(() => readModel({ AI_URL: address })).toThrow("AI_MODEL");
});
