import { cutText } from "@/core/cutText";
import { asArray, asRecord, type JsonRecord, parseJson } from "@/core/read";
import { type SleepSafetyContext, violatesSleepSafety } from "@/features/nights/sleepSafety/sleepSafety";
import { type AiCallOptions, callAI } from "./callAI";
import type { Generated } from "./types";

/** The record in a model's reply, whatever stands around it. */
export function readJsonReply(text: string): JsonRecord | undefined {
  const start = text.indexOf("{");
  const end = text.lastIndexOf("}");
  return start >= 0 && end > start ? asRecord(parseJson(text.slice(start, end + 1))) : undefined;
}

/** A field's words; models also write numbers where a text was asked for. */
export function wordsOf(value: unknown, longest = Number.POSITIVE_INFINITY): string {
  return typeof value === "string" || typeof value === "number" ? cutText(String(value).trim(), longest) : "";
}

/** The words of a field that may be missing. */
export const optionalWordsOf = (value: unknown, longest?: number): string | undefined =>
  value === undefined || value === null ? undefined : wordsOf(value, longest);

/** The items that hold words. */
export const wordListOf = (value: unknown, most: number): string[] =>
  (asArray(value) ?? [])
    .map((item) => wordsOf(item))
    .filter(Boolean)
    .slice(0, most);

interface Form<T> {
  message: string;
  systemPrompt: string;
  options: Omit<AiCallOptions, "isMaterial">;
  /** The content made by rules; it stands wherever the model's answer can't. */
  local: T;
  read(text: string): T | null;
  /** What the user will see of an answer about sleep, tested against what may be said of these nights. */
  safety?: { context: SleepSafetyContext; visible(content: T): (string | undefined)[] };
}

/** Has the model fill in a form. */
export async function generate<T>({
  message,
  systemPrompt,
  options,
  local,
  read,
  safety,
}: Form<T>): Promise<Generated<T>> {
  const { text, isFallback, latencyMs } = await callAI(message, { ...options, isMaterial: true }, systemPrompt);
  const content = read(text);
  const isUnsafe = content && safety && violatesSleepSafety(safety.visible(content).join("\n"), safety.context);
  return content && !isUnsafe ? { content, isFallback, latencyMs } : { content: local, isFallback: true, latencyMs };
}
