import { plainWords } from "@/core/simplified";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import type { ReplyFault } from "./types";

export const NIGHT_CHAT_MAX_CHARS = 90;
export const NIGHT_CHAT_MAX_SENTENCES = 3;

const CRISIS = /想死|不想活|活不下去|自杀|结束生命|伤害自己|自残|轻生/;
const NUMBERS = [
  /\d/,
  /(?:十[一二]|[零两三四五六七八九十])点(?!儿)/,
  /[零一二两三四五六七八九十百半几]+[来多]?个?(?:分钟|刻钟|小时|钟头|天|秒)/,
  /一点(?:钟|半|前|后|多|左右)/,
];
const BANNED =
  /治疗|诊断|失眠症|抑郁|焦虑症|疾病|病症|药|剂量|毫克|褪黑素|保健品|一定会|保证|肯定会好|会好(?:起来)?的|(?:肯定|很快)就?[会能]睡着/;
const TIME_ADVICE = /早点睡|早些睡|去睡吧|快睡吧|多躺|躺一会儿就|提前(?:上床|睡)|现在就?去睡|再躺一?会|马上就?能?睡着/;

/** The sentences of a text, each with the marks that end it. */
export const splitSentences = (text: string): string[] =>
  (text.match(/[^。！？!?…]+[。！？!?…]*/g) ?? []).map((sentence) => sentence.trim()).filter(Boolean);

interface ReplyLimits {
  maxSentences?: number;
  maxChars?: number;
  /** Texts that may hold figures, since the user knows them. */
  whitelist?: readonly string[];
}

function shorten(text: string, maxSentences: number, maxChars: number): string {
  const sentences = splitSentences(text);
  if (sentences.length <= maxSentences && text.length <= maxChars) return text;
  return sentences.slice(0, maxSentences === 1 ? 1 : 2).join("");
}

/** What a model wrote for somebody who lies awake: short, and nothing in it that keeps him awake or that only a doctor may say. */
export function validateNightReply(
  written: string,
  limits: ReplyLimits = {},
): { ok: true; text: string } | { ok: false; reason: ReplyFault } {
  const { maxSentences = NIGHT_CHAT_MAX_SENTENCES, maxChars = NIGHT_CHAT_MAX_CHARS, whitelist = [] } = limits;
  const whole = written.replace(/\s+/g, " ").trim();
  if (!whole) return { ok: false, reason: "empty" };
  if (CRISIS.test(plainWords(whole))) return { ok: false, reason: "crisis" };
  const text = shorten(whole, maxSentences, maxChars);
  if (text.length > maxChars) return { ok: false, reason: "length" };
  const words = plainWords(text);
  const others = whitelist.filter(Boolean).reduce((rest, known) => rest.replaceAll(known, ""), words);
  if (NUMBERS.some((number) => number.test(others))) return { ok: false, reason: "number" };
  if (BANNED.test(words)) return { ok: false, reason: "banned" };
  const isAgainstPlan =
    TIME_ADVICE.test(words) || enforceAiText(text, { said: "", fallback: "", isTalk: true }).replaced;
  return isAgainstPlan ? { ok: false, reason: "time_advice" } : { ok: true, text };
}
