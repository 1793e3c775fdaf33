import { asNumber, type JsonRecord } from "@/core/read";
import { PATIENCE_MS } from "@/features/mind/ai/patience";
import { textOf } from "../http";

/** How long the app waits where nothing here says less. */
export const LONGEST_MS = 120_000;
/** It asks a second time for an explanation that explains nothing, and gives both together three minutes. */
const REPLY_MS = 88_000;

/** Texts for which it waits less, known by the words of their orders. */
const SHORTER: [order: RegExp, ms: number][] = [
  [/【Velmo夜间对话】/, 3000],
  [/半屏快聊|模板摘要|匿名短诗/, PATIENCE_MS.fewWords],
  [/"segments"|"emotionLayer"|详细分析工具/, PATIENCE_MS.longText],
];
const ONE_LINE = { tokens: 180, ms: 8000 };

/** How long the app waits for a text of its chat. */
export function patienceFor({ systemPrompt, message, history, maxTokens }: JsonRecord, isForm: boolean): number {
  const order = `${textOf(systemPrompt)}\n${textOf(message)}`;
  const known = SHORTER.find(([words]) => words.test(order))?.[1];
  if (known) return known;
  if (history !== undefined) return REPLY_MS;
  if (isForm) return LONGEST_MS;
  return (asNumber(maxTokens) ?? 0) <= ONE_LINE.tokens ? ONE_LINE.ms : PATIENCE_MS.longText;
}
