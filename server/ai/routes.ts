import { asArray, asNumber, asText } from "@/core/read";
import { classifyCompanionIntent } from "@/features/talk/chat/routing/intentClassifier";
import { type Answer, type Call, route, textOf } from "../http";
import { consult } from "./consult";
import { soundsDangerous } from "./danger";
import { interpretDream } from "./dreams";
import { findForm } from "./forms";
import { handOn, type Order } from "./handOn";
import { orderConsultation, orderPortrait, orderReading, orderStyle, orderText } from "./orders";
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

type Thought = Record<string, unknown>;

const thinking =
  (handle: (call: Call) => Thought | Promise<Thought>, required: string, limits: Limits) => async (call: Call) => {
    const startedAt = Date.now();
    const refused = refuseFields(call, required, limits);
    return refused ?? { json: { isFallback: false, ...(await handle(call)), latencyMs: Date.now() - startedAt } };
  };

/** Danger is never a model's to answer. */
const handOnUnlessDanger = async <T>(call: Call, said: string, order: Order<T>): Promise<T | undefined> =>
  soundsDangerous(said) ? undefined : handOn(call, order);

async function chat(call: Call) {
  const { body, aiTexts, subject, saidTexts } = call;
  const scripted = aiTexts.shift();
  if (scripted !== undefined) return { text: scripted };
  const message = textOf(body.message);
  const systemPrompt = textOf(body.systemPrompt);
  const fallback = textOf(body.fallback);
  const history = asArray(body.history);
  const form = history ? undefined : findForm(systemPrompt, message, fallback);
  // Without a history the message is material, such as facts, and nobody says it.
  const written = await handOnUnlessDanger(call, history ? message : "", orderText(body, form));
  if (written !== undefined) return { text: written };
  if (form) return { text: JSON.stringify(form.own) };
  const user = subject?.sub ?? "";
  const before = saidTexts.get(user) ?? [];
  saidTexts.set(user, before);
  const maxTokens = asNumber(body.maxTokens) ?? 600;
  return { text: speak({ message, systemPrompt, fallback, maxTokens, history, before }) };
}

/** Asked where the app's own rules are unsure; the same rules answer, only surer of themselves. Danger it hears itself. */
async function judgeStyle(call: Call) {
  const { body } = call;
  const message = textOf(body.message);
  const written = await handOnUnlessDanger(call, message, orderStyle(body));
  if (written !== undefined) return { text: written };
  const previous = body.previousStyle === "explain" || body.previousStyle === "chat" ? body.previousStyle : null;
  const verdict = classifyCompanionIntent(message, previous);
  const { style, intent, risk, continuation, reason } = verdict;
  const redFlag = soundsDangerous(message);
  const confidence = Math.max(verdict.confidence, 0.7);
  return { text: JSON.stringify({ style, intent, risk, confidence, continuation, reason, redFlag }) };
}

async function consultTurn(call: Call) {
  const { body, aiTexts } = call;
  const scripted = aiTexts.shift();
  if (scripted !== undefined) return { payload: null, text: scripted, validated: false };
  const own = consult(textOf(body.message), textOf(body.systemPrompt), textOf(body.outputPhase));
  const payload = (own.phase === "safety" ? undefined : await handOn(call, orderConsultation(body))) ?? own;
  return { payload, text: JSON.stringify(payload), validated: true };
}

async function readDream(call: Call) {
  const said = `我做了个梦：${textOf(call.body.dreamText)}`;
  return { content: (await handOnUnlessDanger(call, said, orderReading(call.body))) ?? interpretDream(call.body) };
}

const portray = async (call: Call) =>
  (await handOnUnlessDanger(call, textOf(call.body.freeText), orderPortrait(call.body))) ?? wordPortrait(call.body);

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
  route("POST", "/ai/dream/interpret", "any", thinking(readDream, "dreamText", { systemPrompt: 11_800 })),
  route("POST", "/ai/dream/image", "any", thinking(orderPicture, "prompt", { prompt: 3900, negativePrompt: 1900 })),
  route("POST", "/ai/tonight-portrait", "any", thinking(portray, "title", { freeText: 16 })),
  // Pictures are shown by their address alone, without a token.
  route("GET", "/ai/pictures/(\\d+)-(\\d)\\.png", "none", ({ params: [seed, palette] }) => ({
    bytes: paintDream(Number(seed), Number(palette)),
    type: "image/png",
    headers: { "Cache-Control": "max-age=31536000" },
  })),
];
