import { asArray, asNumber, asText } from "@/core/read";
import { classifyCompanionIntent } from "@/features/talk/chat/routing/intentClassifier";
import { type Answer, type Call, route, textOf } from "../http";
import { consult } from "./consult";
import { soundsDangerous } from "./danger";
import { interpretDream } from "./dreams";
import { fillForm } from "./forms";
import { paintDream, paletteOf } from "./picture";
import { wordPortrait } from "./portrait";
import { speak } from "./words";

/** The longest texts and lists that each endpoint takes. */
type Limits = Record<string, number>;

/** One issue for every field that is missing or too long, in the form in which the app logs them. */
function refuseFields({ body }: Call, required: string, limits: Limits): Answer {
  const issues = Object.entries(limits).flatMap(([field, limit]) => {
    const { length } = asText(body[field]) ?? asArray(body[field]) ?? "";
    return length > limit ? [{ path: [field], message: `at most ${limit}, got ${length}` }] : [];
  });
  if (!asText(body[required])) issues.push({ path: [required], message: "required" });
  return issues.length ? { status: 400, json: { error: { issues } } } : undefined;
}

const thinking =
  (handle: (call: Call) => Record<string, unknown>, required: string, limits: Limits) => (call: Call) => {
    const startedAt = Date.now();
    const refused = refuseFields(call, required, limits);
    return refused ?? { json: { isFallback: false, ...handle(call), latencyMs: Date.now() - startedAt } };
  };

function chat({ body, aiTexts }: Call) {
  const scripted = aiTexts.shift();
  if (scripted !== undefined) return { text: scripted };
  const message = textOf(body.message);
  const systemPrompt = textOf(body.systemPrompt);
  const fallback = textOf(body.fallback);
  const history = asArray(body.history);
  const form = fillForm(`${systemPrompt}\n${message}`, message, fallback);
  const asked = { message, systemPrompt, fallback, maxTokens: asNumber(body.maxTokens) ?? 600 };
  return { text: form ?? speak({ ...asked, isConversation: history !== undefined, turn: history?.length ?? 0 }) };
}

/** Asked where the app's own rules are unsure; the same rules answer, only surer of themselves. Danger it hears itself. */
function judgeStyle({ body }: Call) {
  const previous = body.previousStyle === "explain" || body.previousStyle === "chat" ? body.previousStyle : null;
  const message = textOf(body.message);
  const verdict = classifyCompanionIntent(message, previous);
  const { style, intent, risk, continuation, reason } = verdict;
  const redFlag = soundsDangerous(message);
  const confidence = Math.max(verdict.confidence, 0.7);
  return { text: JSON.stringify({ style, intent, risk, confidence, continuation, reason, redFlag }) };
}

function consultTurn({ body, aiTexts }: Call) {
  const scripted = aiTexts.shift();
  if (scripted !== undefined) return { payload: null, text: scripted, validated: false };
  const payload = consult(textOf(body.message), textOf(body.systemPrompt), textOf(body.outputPhase));
  return { payload, text: JSON.stringify(payload), validated: true };
}

/** The picture is painted when it is fetched: its address says all. */
function orderPicture({ body, headers }: Call) {
  const seed = Math.floor(asNumber(body.seed) ?? 0);
  return { url: `http://${headers.host}/ai/pictures/${seed}-${paletteOf(textOf(body.prompt))}.png` };
}

export const aiRoutes = [
  route("POST", "/ai/chat", "any", thinking(chat, "message", { systemPrompt: 11_500, fallback: 500 })),
  route("POST", "/ai/companion-style-route", "any", thinking(judgeStyle, "message", { message: 1800, history: 4 })),
  route(
    "POST",
    "/ai/consult-turn",
    "any",
    thinking(consultTurn, "message", { systemPrompt: 11_800, fallbackSpeech: 2000, history: 12 }),
  ),
  route(
    "POST",
    "/ai/dream/interpret",
    "any",
    thinking(({ body }) => ({ content: interpretDream(body) }), "dreamText", { systemPrompt: 11_800 }),
  ),
  route("POST", "/ai/dream/image", "any", thinking(orderPicture, "prompt", { prompt: 3900, negativePrompt: 1900 })),
  route(
    "POST",
    "/ai/tonight-portrait",
    "any",
    thinking(({ body }) => wordPortrait(body), "title", { freeText: 16 }),
  ),
  // Pictures are shown by their address alone, without a token.
  route("GET", "/ai/pictures/(\\d+)-(\\d)\\.png", "none", ({ params: [seed, palette] }) => ({
    bytes: paintDream(Number(seed), Number(palette)),
    type: "image/png",
    headers: { "Cache-Control": "max-age=31536000" },
  })),
];
