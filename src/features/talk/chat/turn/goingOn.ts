import { MINUTE_MS } from "@/core/time";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { agentToolGoesOn } from "@/features/talk/agent/registry";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages } from "../model/chatStore";
import type { ChatSession } from "./chatSession";

/** So long a message may still speak of what was shown. */
const FRESH_MS = 10 * MINUTE_MS;
/** Whoever writes more than this tells something of his own. */
const LONGEST = 24;

const isFresh = ({ at }: { at: number }) => Date.now() - at <= FRESH_MS;

export function rememberAnswer(session: ChatSession, answer: LastAnswer): void {
  const before = session.lastAnswer && isFresh(session.lastAnswer) ? session.lastAnswer : undefined;
  session.lastAnswer = { ...answer, ...(before && { before: { ...before, before: undefined } }), at: Date.now() };
}

/** What a message asks of the tools: "那前天呢", after a night was shown, asks for another one. */
export function inFullWords({ lastAnswer }: ChatSession, text: string): string {
  if (!lastAnswer || text.length > LONGEST || !isFresh(lastAnswer)) return text;
  const goesOn = agentToolGoesOn(lastAnswer.toolId) ?? getCreativeTool(lastAnswer.toolId)?.goesOn;
  const said = currentChatMessages().findLast(({ role }) => role === "ai");
  const isLatest = !said || (chatMessageTimestamp(said) ?? 0) <= lastAnswer.at;
  return goesOn?.(text, { ...lastAnswer, isLatest }) ?? text;
}
