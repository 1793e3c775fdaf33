import { MINUTE_MS } from "@/core/time";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { agentToolGoesOn } from "@/features/talk/agent/registry";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { ChatSession } from "./chatSession";

/** So long a message may still speak of what was shown. */
const FRESH_MS = 10 * MINUTE_MS;
/** Whoever writes more than this tells something of his own. */
const LONGEST = 24;

export function rememberAnswer(session: ChatSession, answer: LastAnswer): void {
  session.lastAnswer = { ...answer, at: Date.now() };
}

/** What a message asks of the tools: "那前天呢", after a night was shown, asks for another one. */
export function inFullWords({ lastAnswer }: ChatSession, text: string): string {
  if (!lastAnswer || text.length > LONGEST || Date.now() - lastAnswer.at > FRESH_MS) return text;
  const goesOn = agentToolGoesOn(lastAnswer.toolId) ?? getCreativeTool(lastAnswer.toolId)?.goesOn;
  return goesOn?.(text, lastAnswer) ?? text;
}
