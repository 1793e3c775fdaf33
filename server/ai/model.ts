import { asArray, asNumber, asRecord, asText, type JsonRecord, parseJson } from "@/core/read";

/** A real model, at any server that speaks the usual chat completions. */
export interface Model {
  /** Where completions are asked for. */
  url: string;
  name: string;
  key: string;
  /** Nobody waits longer for it, however patient the app is. */
  longestMs?: number;
}

export interface Question {
  /** The system's words, what was said before, and last the user's message. */
  messages: { role: string; content: string }[];
  temperature?: number;
  maxTokens?: number;
}

/** An address may name the server, its version, or the very place where completions are asked for. */
function findCompletions(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (!url || !/^https?:$/.test(url.protocol)) throw new Error("AI_URL must begin with http:// or https://");
  if (url.username || url.password) throw new Error("AI_URL holds a password: the key belongs into AI_KEY");
  const path = url.pathname.replace(/\/+$/, "");
  const isWhole = path.endsWith("/chat/completions");
  url.pathname = isWhole ? path : `${path}${/\/v\d/.test(path) ? "" : "/v1"}/chat/completions`;
  return url.href;
}

/**
 * The model that `AI_URL`, `AI_MODEL` and `AI_KEY` name. Only who starts the server by hand reads them: tests and journeys
 * never reach a model because a variable stands in somebody's shell.
 */
export function readModel(surroundings: Readonly<Record<string, string | undefined>>): Model | undefined {
  const [address = "", name = "", key = ""] = ["AI_URL", "AI_MODEL", "AI_KEY"].map((is) => surroundings[is]?.trim());
  if (!address) return undefined;
  if (!name) throw new Error("AI_URL needs an AI_MODEL");
  const url = findCompletions(address);
  console.log(`AI: ${name}, at ${new URL(url).host}`);
  return { url, name, key };
}

/** The words of one message, or of the next piece of one; some servers send them in parts. */
function wordsOf(choice: JsonRecord | undefined): string {
  const { content } = asRecord(choice?.message) ?? asRecord(choice?.delta) ?? {};
  return asText(content) ?? (asArray(content) ?? []).map((part) => asText(asRecord(part)?.text) ?? "").join("");
}

const THOUGHTS = /^.*<\/think(?:ing)?>|^\s*<think(?:ing)?>.*$/is;
/** All that was said before the last sentence ended. */
const WHOLE_SENTENCES = /^.*[。！？!?…]/s;

/** What the model says, of an answer in one piece or of a stream that nobody asked for. */
function readAnswer(answer: string): string {
  const events = [...answer.matchAll(/^data: *(.*)$/gm)].map(([, data = ""]) => data);
  const isStream = events.length > 0;
  const choices = (isStream ? events : [answer]).flatMap((text): JsonRecord[] => {
    const reply = asRecord(parseJson(text));
    const choice = asRecord(asArray(reply?.choices)?.[0]);
    return choice ? [choice] : [];
  });
  if (!choices.length) throw new Error("it sent no completion");
  const end = choices.findLast((choice) => asText(choice.finish_reason))?.finish_reason;
  const isBrokenOff = end === "length" || (isStream && !end && !events.includes("[DONE]"));
  const text = choices.map(wordsOf).join("").replace(THOUGHTS, "").trim();
  const isRecord = text.endsWith("}");
  const whole = isBrokenOff && !isRecord ? WHOLE_SENTENCES.exec(text)?.[0] : text;
  if (!whole) throw new Error(isBrokenOff ? "it broke off too early" : "it said nothing");
  return whole;
}

/** Why a server refused; one that refuses a key may repeat a part of it. */
function describeRefusal(status: number, answer: string): string {
  if (status === 401 || status === 403) return `it refused AI_KEY (${status})`;
  const { error, message } = asRecord(parseJson(answer)) ?? {};
  const reason = asText(asRecord(error)?.message) ?? asText(error) ?? asText(message) ?? "";
  return `it answered ${status} ${reason.slice(0, 200)}`.trim();
}

/** The model's words. Fails with a reason that can be shown to anybody: the key is never in it. */
export async function askModel({ url, name, key }: Model, question: Question, signal: AbortSignal): Promise<string> {
  const { messages, temperature, maxTokens } = question;
  try {
    const response = await fetch(url, {
      method: "POST",
      headers: { "Content-Type": "application/json", ...(key && { Authorization: `Bearer ${key}` }) },
      body: JSON.stringify({ model: name, messages, temperature, max_tokens: asNumber(maxTokens), stream: false }),
      signal,
    });
    const answer = await response.text();
    if (!response.ok) throw new Error(describeRefusal(response.status, answer));
    return readAnswer(answer);
  } catch (failure) {
    const { message, cause } = failure instanceof Error ? failure : new Error(String(failure));
    const reason = [message, asText(asRecord(cause)?.code)].filter(Boolean).join(", ");
    throw new Error(key ? reason.replaceAll(key, "…") : reason);
  }
}
