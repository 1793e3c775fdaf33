/*
 * Turns a request for a line into one short cleaned sentence from the AI, with a second, shorter
 * attempt when the first comes back empty. An empty result tells the caller that neither attempt
 * brought a line.
 */
import { cutText } from "@/core/cutText";
import { callAI } from "@/features/mind/ai/callAI";
import { buildLineMessage, LINE_SYSTEM_PROMPT, type LineRequest } from "./linePrompts";

const LONGEST_LINE = 120;

const cleanLine = (answer: string): string =>
  cutText(
    answer
      .trim()
      .replace(/^["'「]/, "")
      .replace(/["'」]$/, "")
      .replace(/\s+/g, " ")
      .trim(),
    LONGEST_LINE,
  );

const FIRST = { temperature: 0.72, maxTokens: 180, timeoutMs: 12_000 };
const SECOND = { temperature: 0.5, maxTokens: 120, timeoutMs: 8000 };

export type LineWriter = (request: LineRequest) => Promise<string>;

/** Writes the lines of one class. When the server has once kept it waiting in vain, the templates speak from then on. */
export function createLineWriter(): LineWriter {
  let isSilent = false;

  async function ask(message: string, options: typeof FIRST): Promise<string> {
    if (isSilent) return "";
    const startedAt = Date.now();
    const { text, usedApi } = await callAI(message, { ...options, fallback: "", isMaterial: true }, LINE_SYSTEM_PROMPT);
    // The time spent tells a timeout from a quick failure: without the API after 12 s the writer
    // falls silent for good, after 0.2 s the second attempt still goes out.
    isSilent ||= !usedApi && Date.now() - startedAt >= options.timeoutMs;
    return cleanLine(text);
  }

  return async function generateNightSchoolLine(request) {
    const message = buildLineMessage(request);
    return (await ask(message, FIRST)) || ask(`${message}\n请直接输出一句短中文。`, SECOND);
  };
}
