import { civilDaysBetween, HOUR_MS, localClock } from "@/core/time";
import type { AiHistoryMessage } from "@/features/mind/ai/types";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import { cardContent, cardGist } from "@/features/talk/cards/messageCards";
import { areAllAnswersForAi } from "@/features/user/profile/personaForAi";
import { chatMessageTimestamp } from "../model/chatMessage";
import { isChatMessageAvailableForContext } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";

const LONGEST = 3800;
const shorten = (text: string) => (text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text);

/** The first greeting names answers of the questionnaire, of which the user may keep some from the AI. */
const mayAiRead = ({ id }: ChatMessage): boolean => id !== "welcome" || areAllAnswersForAi();

interface Said extends AiHistoryMessage {
  at: number | null;
}

function toHistory(
  messages: readonly ChatMessage[],
  pairs: number,
  replyText: (message: ChatMessage) => string,
): Said[] {
  const history = messages
    .filter(isChatMessageAvailableForContext)
    .filter(mayAiRead)
    .flatMap((message): Said[] => {
      if (message.role !== "user" && message.role !== "ai") return [];
      const isUser = message.role === "user";
      const content = (isUser ? message.text : replyText(message)).trim();
      const at = chatMessageTimestamp(message);
      return content ? [{ role: isUser ? "user" : "assistant", content, at }] : [];
    });
  return history.slice(-2 * pairs);
}

/** A night's talk may go past midnight. */
const PAUSE_MS = 6 * HOUR_MS;

const daysBetween = (from: number | null, to: number | null): number =>
  from === null || to === null || to - from < PAUSE_MS
    ? 0
    : civilDaysBetween(localClock(from).date, localClock(to).date);

/**
 * "明天" said a week ago is not tomorrow: where the talk stopped until another day, it says how long ago that was. The
 * mark stands with the user's words where there are any, since a model copies what its own replies look like.
 */
function dateOldTalk(history: readonly Said[], now: number): AiHistoryMessage[] {
  const marks = new Map<Said, string>();
  let lastOfUser: Said | undefined;
  history.forEach((said, index) => {
    if (said.role === "user") lastOfUser = said;
    const next = history[index + 1];
    if (daysBetween(said.at, next ? next.at : now) < 1) return;
    const days = daysBetween(said.at, now);
    marks.set(lastOfUser ?? said, days === 1 ? "（以上是昨天说的）" : `（以上是${days}天前说的）`);
    lastOfUser = undefined;
  });
  return history.map((said) => ({
    role: said.role,
    content: [shorten(said.content), marks.get(said)].filter(Boolean).join("\n"),
  }));
}

/** The last exchanges, for a reply, with what Velmo's cards say. */
export const messagesToAiHistory = (
  messages: readonly ChatMessage[],
  pairs = 10,
  now = Date.now(),
): AiHistoryMessage[] =>
  dateOldTalk(
    toHistory(messages, pairs, (message) => [message.text, cardContent(message)].filter(Boolean).join("\n")),
    now,
  );

/** The last exchanges in brief, for finding out how to reply. */
export const messagesToStyleRouteHistory = (messages: readonly ChatMessage[], pairs = 8): AiHistoryMessage[] =>
  toHistory(messages, pairs, (message) => {
    const { text, agentResult } = message;
    return cardGist(message) ?? (agentResult ? text.trim().slice(0, 120) : text);
  }).map(({ role, content }) => ({ role, content }));

/** The user's last words with what answered them: without those nobody can say "why that is". */
export const lastExchange = <T extends { role: string }>(said: readonly T[]): T[] =>
  said.slice(said.findLastIndex(({ role }) => role === "user"));

/** A reply in a new style knows no more of the old one than the last exchange. */
export function prepareStyledChatHistory(
  history: AiHistoryMessage[],
  style: ChatStyle,
  previousStyle: ChatStyle | null,
): AiHistoryMessage[] {
  if (previousStyle && previousStyle !== style) return lastExchange(history);
  if (style === "consult") return history.filter(({ role }) => role === "user").slice(-2);
  return style === "explain" ? history.slice(-4) : history;
}
