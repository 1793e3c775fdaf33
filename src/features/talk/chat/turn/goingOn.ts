import { MINUTE_MS } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { agentToolGoesOn } from "@/features/talk/agent/registry";
import { readConsent, takenOffer } from "@/features/talk/agent/requests/consent";
import { questionIn } from "@/features/talk/consult/card";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import { chatMessageTimestamp } from "../model/chatMessage";
import type { ChatMessage } from "../model/chatTypes";
import type { ChatSession } from "./chatSession";
import { keepThat } from "./toldBefore";

/** So long a message may still speak of what was shown. */
export const FRESH_MS = 10 * MINUTE_MS;
/** Whoever writes more than this tells something of his own. */
const LONGEST = 24;
const ASKS = /[?？]\s*$/;
/** "重新来一遍", "从头再讲一遍": each tool knows "再来一遍". */
const ANEW = /(?:从头|重新?)再?(?=[来做讲说听放]一?[遍次个回])/;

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

/** Velmo's last words, if they may still be answered: nothing else was said since, not even to the card of a danger. */
export function openWords(history: readonly ChatMessage[]): ChatMessage | undefined {
  const last = history.findLast(({ role, text }) => role !== "date" && text);
  return last?.role === "ai" && Date.now() - (chatMessageTimestamp(last) ?? 0) <= FRESH_MS ? last : undefined;
}

/** What Velmo has just offered, for who says no more than yes or no to it. */
export function takenFromLast(text: string, history: readonly ChatMessage[]): ReturnType<typeof takenOffer> {
  const last = openWords(history);
  return last && !questionIn(last) ? takenOffer(text, last) : null;
}

/** What a message asks of the tools: "那前天呢", after a night was shown, asks for another one. */
export function inFullWords(
  text: string,
  history: readonly ChatMessage[],
  lastAnswer: ChatSession["lastAnswer"],
  hasOpenCase = false,
): string {
  const consent = readConsent(text);
  const answersYes = (at: number) =>
    readConsent(history.slice(0, at).findLast(({ role }) => role === "user")?.text ?? "") === "yes";
  // What Velmo says to a mere "all right" changes no subject; but a second one answers just that.
  const isAside = ({ chatStyle }: ChatMessage, at: number) => !consent && chatStyle !== undefined && answersYes(at);
  const newest = history.findLast((message, at) => message.role === "ai" && message.text && !isAside(message, at));
  const last = lastAnswer && text.length <= LONGEST && isFresh(lastAnswer) ? lastAnswer : null;
  const isLatest = newest !== undefined && newest.text === last?.said;
  const saidAt = last ? history.findLastIndex((message) => message.role === "ai" && message.text === last.said) : -1;
  const since = history.slice(saidAt + 1).flatMap((message) => (message.role === "user" ? message.text : []));
  const hasAsked = newest !== undefined && ASKS.test(newest.text);
  const isOfCase = hasOpenCase && !isLatest;
  const goesOn = last && !isOfCase && (agentToolGoesOn(last.toolId) ?? getCreativeTool(last.toolId)?.goesOn);
  const inTheirWords = text.replace(ANEW, "再");
  return (
    (goesOn ? goesOn(inTheirWords, { ...last, isLatest, since, hasAsked }) : null) ?? keepThat(text, history) ?? text
  );
}
