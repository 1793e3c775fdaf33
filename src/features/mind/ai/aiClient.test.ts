/*
 * Tests the AI requests against a scripted server. A test puts its answers in `phone.scripts`
 * under method and path, makes the call, then looks at the result, the bodies in `phone.sent` and
 * the lines written to `console.warn`. The modules under test are imported after `startPhone`, so
 * the variables that hold them are empty until `beforeEach` has run.
 */
import { json, startPhone, type TestPhone } from "@tests/kits/accountPhone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

/**
 * One spy serves the whole file, so `afterEach` has to clear its calls; otherwise `lines()` would
 * include those of earlier tests.
 */
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
const lines = () => warn.mock.calls.map((parts) => parts.join(" "));

let phone: TestPhone;
let client: typeof import("./aiClient");
let planMode: typeof import("@/features/user/planMode/planMode");
let callAI: typeof import("./callAI").callAI;

beforeEach(async () => {
  phone = await startPhone();
  [client, planMode, { callAI }] = await Promise.all([
    import("./aiClient"),
    import("@/features/user/planMode/planMode"),
    import("./callAI"),
  ]);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  warn.mockClear();
});

/**
 * `more` is spread last, so a test can override the default fields as well as add to them.
 */
const answer = (text: string, more = {}) => json({ text, isFallback: false, latencyMs: 5, ...more });
/**
 * Matching the end of the call keeps "/chat" from also catching "/ai/chat-with-tools".
 */
const bodies = (path: string) =>
  phone.sent.filter(({ call }) => call.endsWith(path)).map(({ body }) => body as Record<string, string>);
/**
 * Leaving out `isMaterial` passes undefined, which `postAiChat` turns into false.
 */
const ask = (message: string, more = {}, isMaterial?: boolean) =>
  client.postAiChat({ message, fallback: "", temperature: 0.8, maxTokens: 600, ...more }, { isMaterial });

/**
 * Any level other than "off" makes `postAiChat` bring in the plan.
 */
async function followPlan() {
  const { PLAN_MODE_OFF } = await import("@/features/user/planMode/planPolicy");
  planMode.setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active", track: "gentle" });
}

it("sends what the server takes, and no unit more", async () => {
  phone.scripts["POST /ai/chat"] = () => answer("好");
  phone.scripts["POST /ai/consult-turn"] = () => answer("好", { payload: { phase: "triage" }, validated: true });
  // The prompt is one character over its limit of 11,500 and the fallback 100 over its 500, so
  // both must arrive cut.
  expect(await ask("早点睡", { systemPrompt: "长".repeat(11_501), fallback: "句".repeat(600) })).toEqual({
    text: "好",
    isFallback: false,
    latencyMs: 5,
  });
  const [chat] = bodies("/chat");
  expect([chat?.systemPrompt?.length, chat?.fallback?.length, chat?.history]).toEqual([11_500, 500, undefined]);
  const turn = { message: "a", history: [], outputPhase: "triage", temperature: 0.3, maxTokens: 9 };
  // A consult turn has wider limits: 12,000 characters become 11,800, and a speech of 2001 becomes
  // 2000.
  const systemPrompt = "长".repeat(12_000);
  const reply = await client.postAiConsultTurn({ ...turn, systemPrompt, fallbackSpeech: "句".repeat(2001) });
  expect(reply).toMatchObject({ payload: { phase: "triage" }, validated: true, text: "好" });
  const [consult] = bodies("/consult-turn");
  expect([consult?.systemPrompt?.length, consult?.fallbackSpeech?.length]).toEqual([11_800, 2000]);
});

it("lets the six-week plan lead the prompt, judge the reply and answer a wish to sleep early", async () => {
  const { NIGHT_CHAT_PROMPT_MARKER, PLAN_AI_FALLBACK, PLAN_PROMPT_MARKER } = await import(
    "@/features/user/planMode/planText"
  );
  await followPlan();
  phone.scripts["POST /ai/chat"] = () => answer("今晚早点睡吧");
  // The plan answers on the phone: latency is 0 and no body reaches the server.
  expect(await ask("我想早点睡")).toMatchObject({ text: expect.stringContaining("有困意再上床"), latencyMs: 0 });
  expect(bodies("/chat")).toEqual([]);

  // The scripted reply urges an early night, so the plan's text replaces it. `isFallback` stays
  // false, because a replaced text sets it only for material.
  expect(await ask("好累", { systemPrompt: "你是Velmo" })).toMatchObject({ text: PLAN_AI_FALLBACK, isFallback: false });
  // The night marker switches the plan off altogether: the prompt goes out unchanged, the wish
  // reaches the server, and the reply comes back unjudged.
  const night = `${NIGHT_CHAT_PROMPT_MARKER}陪着他`;
  expect((await ask("我想早点睡", { systemPrompt: night }))?.text).toBe("今晚早点睡吧");
  // Two bodies, not three, since the first question never left the phone.
  const [planned, bypassed] = bodies("/chat");
  expect(planned?.systemPrompt).toMatch(new RegExp(`^【${PLAN_PROMPT_MARKER}】[^]*你是Velmo$`));
  expect(bypassed?.systemPrompt).toBe(night);

  // A dream in which somebody says so is no wish, and its reading no place for the plan.
  const reading = await ask("梦见妈妈叫我早点睡", { systemPrompt: "解梦", fallback: "这个梦很轻" }, true);
  // As material the message is sent despite its wording. The reply is still judged, but the
  // caller's own fallback takes its place and `isFallback` turns true.
  expect(reading).toMatchObject({ text: "这个梦很轻", isFallback: true });
});

/**
 * The second issue has neither path nor message, so it is described as ": invalid".
 */
const issues = [{ path: ["history", 0, "content"], message: "too long" }, {}];

// A message is preferred to an error code, and a body with neither leaves just the status. The
// last three have a good status but unusable content, hence "error" instead of "failed". A 429 is
// logged here because the chat passes no record for a spent quota.
it.each<[string, Response, string[]]>([
  [
    "named issues",
    json({ error: { issues } }, 400),
    ["[sleep-api] /ai/chat failed: 400 (history.0.content: too long; : invalid)"],
  ],
  ["a code and a message", json({ error: "busy", message: "稍后" }, 503), ["[sleep-api] /ai/chat failed: 503 (稍后)"]],
  ["no JSON", new Response("<html>", { status: 500 }), ["[sleep-api] /ai/chat failed: 500"]],
  ["a used-up quota", json({}, 429), ["[sleep-api] /ai/chat failed: 429"]],
  ["a page instead of a reply", new Response("<html>"), ["[sleep-api] /ai/chat error: invalid_body"]],
  ["a list instead of a reply", json([]), ["[sleep-api] /ai/chat error: no record"]],
  ["a reply without words", json({ text: 1 }), ["[sleep-api] /ai/chat error: no text"]],
])("has no reply when the server answers with %s", async (_, response, logged) => {
  phone.scripts["POST /ai/chat"] = () => response;
  expect(await ask("在吗")).toBeNull();
  expect(lines()).toEqual(logged);
});

it("tries once more as a new guest, and ends a banned user's session", async () => {
  phone.scripts["POST /ai/chat"] = () => json({ error: "unauthorized" }, 401);
  expect(await ask("在吗")).toBeNull();
  // The refused request is sent a second time, yet only the final failure is logged.
  expect(bodies("/chat")).toHaveLength(2);
  expect(lines()).toEqual(["[sleep-api] /ai/chat failed: 401 (unauthorized)"]);

  await phone.logInAs("a");
  phone.scripts["POST /ai/chat"] = () => json({ error: "user_banned" }, 403);
  expect(await ask("在吗")).toBeNull();
  expect(await phone.getApiToken()).toBeNull();
});

it("makes a record of the day's last consultation, without a complaint", async () => {
  phone.scripts["POST /ai/consult-turn"] = () => json({}, 429);
  const turn = { message: "a", history: [], systemPrompt: "", outputPhase: "triage", fallbackSpeech: "" };
  // Unlike the chat, a consult turn passes a ready record for status 429. It is returned before
  // the logging step, so no line appears.
  expect(await client.postAiConsultTurn({ ...turn, temperature: 0, maxTokens: 9 })).toEqual({
    payload: null,
    text: "",
    isFallback: true,
    validated: false,
    latencyMs: 0,
    quotaExceeded: true,
  });
  expect(lines()).toEqual([]);
});

it("gives up in silence when the caller does, and with a line when the time is up", async () => {
  // The session is opened before the clock is faked, so that step doesn't depend on fake timers.
  await phone.ensureApiSession();
  vi.useFakeTimers();
  // These promises never settle, so only an abort or a timeout can end the calls.
  phone.scripts["POST /ai/companion-semantic-plan"] = () => new Promise(() => {});
  phone.scripts["POST /ai/companion-style-route"] = () => new Promise(() => {});
  const caller = new AbortController();
  const given = client.postAiCompanionSemanticPlan({}, caller.signal);
  const late = client.postAiCompanionStyleRoute({ message: "a" });
  // At 3999 ms the semantic plan's limit of 7000 hasn't passed, so it is the caller's abort that
  // ends it.
  await vi.advanceTimersByTimeAsync(3999);
  caller.abort();
  expect(await given).toBeNull();
  expect(lines()).toEqual([]);
  // Brings the clock to 123,999 ms, past the 120,000 the style route is given.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await late).toBeNull();
  expect(lines()).toEqual(["[sleep-api] /ai/companion-style-route error: timeout"]);
});

it("always has a text for the caller, whole and never blank", async () => {
  const { VELMO_BASE_SYSTEM_PROMPT } = await import("./prompts/companion");
  const fallback = "句".repeat(600);
  // Echoes the fallback as the server received it, cut to 500 characters. `callAI` must still
  // return all 600, and the temperature of 0 must not be taken for a missing one.
  phone.scripts["POST /ai/chat"] = ({ body }) => answer((body as { fallback: string }).fallback, { isFallback: true });
  expect(await callAI("在吗", { fallback, temperature: 0 }, "")).toMatchObject({ text: fallback, usedApi: true });
  expect(bodies("/chat")[0]).toMatchObject({
    systemPrompt: VELMO_BASE_SYSTEM_PROMPT,
    temperature: 0,
    maxTokens: 600,
  });
  // A blank reply counts as an answer from the server, so `usedApi` stays true while the fallback
  // supplies the text; after a 500 it is false.
  phone.scripts["POST /ai/chat"] = () => answer(" ");
  expect(await callAI("在吗", { fallback: "我在" })).toMatchObject({ text: "我在", isFallback: true, usedApi: true });
  phone.scripts["POST /ai/chat"] = () => json({}, 500);
  expect(await callAI("在吗", { fallback: "我在" })).toMatchObject({ text: "我在", isFallback: true, usedApi: false });
});
