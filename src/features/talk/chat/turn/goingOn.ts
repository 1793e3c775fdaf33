import { MINUTE_MS } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { agentToolGoesOn } from "@/features/talk/agent/registry";
import { offerIn, readConsent } from "@/features/talk/agent/requests/consent";
import { questionIn } from "@/features/talk/consult/card";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { chatMessageTimestamp } from "../model/chatMessage";
import type { ChatMessage } from "../model/chatTypes";
import type { ChatSession } from "./chatSession";
import { keepThat } from "./toldBefore";

/** So long a message may still speak of what was shown. */
const FRESH_MS = 10 * MINUTE_MS;
/** Whoever writes more than this tells something of his own. */
const LONGEST = 24;
/** "And the day before?", "the third one", "delete it", "yes": said right after a tool's answer, they are about that one. */
const POINTS_BACK = /^(?:那[前昨大上]|第.[个段条]|[删忘](?:掉|了)|留着|[好是对嗯要]的?[吧。！!]*$)/;

const isFresh = ({ at, scope }: { at: number; scope: number }) =>
  Date.now() - at <= FRESH_MS && isMemoryScopeCurrent(scope);

/** `goesOn`: the message was read in view of the answer before, and so is what follows. */
export function rememberAnswer(session: ChatSession, answer: LastAnswer, goesOn = false): void {
  const last = session.lastAnswer && isFresh(session.lastAnswer) ? session.lastAnswer : undefined;
  const before = last && { before: { ...last, before: undefined } };
  const lastNight = (goesOn && last?.lastNight) || getLastNightDate();
  session.lastAnswer = {
    ...answer,
    ...before,
    lastNight,
    at: Date.now(),
    scope: captureMemoryScope(),
  };
}

/** What Velmo has just offered or asked, with the words that a yes stands for. */
function consentTo({ text, offer = offerIn(text) ?? undefined, ...message }: ChatMessage, said: string): string | null {
  const consent = offer && !questionIn(message) ? readConsent(said) : null;
  const isStillOpen = Date.now() - (chatMessageTimestamp({ text, ...message }) ?? 0) <= FRESH_MS;
  return (consent && isStillOpen && offer?.[consent]) || null;
}

/** What a message asks of the tools: "那前天呢", after a night was shown, asks for another one, and "好" for what was offered. */
export function inFullWords(
  session: ChatSession,
  text: string,
  history: readonly ChatMessage[],
  hasOpenCase = false,
): string {
  const newest = history.findLast((message) => message.role === "ai" && message.text);
  const agreed = newest && consentTo(newest, text);
  if (agreed) return inFullWords(session, agreed, history, hasOpenCase);
  const { lastAnswer } = session;
  const last = lastAnswer && text.length <= LONGEST && isFresh(lastAnswer) ? lastAnswer : null;
  const goesOn = last && (agentToolGoesOn(last.toolId) ?? getCreativeTool(last.toolId)?.goesOn);
  if (hasOpenCase && !(newest?.text === last?.said && POINTS_BACK.test(text))) return keepThat(text, history) ?? text;
  return (last && goesOn?.(text, { ...last, isLatest: newest?.text === last.said })) ?? keepThat(text, history) ?? text;
}
