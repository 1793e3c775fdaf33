import type { AiHistoryMessage } from "@/features/mind/ai/types";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import { cardGist } from "@/features/talk/cards/messageCards";
import { areAllAnswersForAi } from "@/features/user/profile/personaForAi";
import { isChatMessageAvailableForContext } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";

const LONGEST = 3800;
const shorten = (text: string) => (text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text);

/** The first greeting names answers of the questionnaire, of which the user may keep some from the AI. */
const mayAiRead = ({ id }: ChatMessage): boolean => id !== "welcome" || areAllAnswersForAi();

function toHistory(
  messages: readonly ChatMessage[],
  pairs: number,
  replyText: (message: ChatMessage) => string,
): AiHistoryMessage[] {
  const history = messages
    .filter(isChatMessageAvailableForContext)
    .filter(mayAiRead)
    .flatMap((message): AiHistoryMessage[] => {
      if (message.role !== "user" && message.role !== "ai") return [];
      const isUser = message.role === "user";
      const content = (isUser ? message.text : replyText(message)).trim();
      return content ? [{ role: isUser ? "user" : "assistant", content }] : [];
    });
  return history.slice(-2 * pairs);
}

/** The last exchanges, for a reply. */
export const messagesToAiHistory = (messages: readonly ChatMessage[], pairs = 10): AiHistoryMessage[] =>
  toHistory(messages, pairs, ({ text }) => text).map(({ role, content }) => ({ role, content: shorten(content) }));

/** The same in brief, for finding out how to reply. */
export const messagesToStyleRouteHistory = (messages: readonly ChatMessage[], pairs = 8): AiHistoryMessage[] =>
  toHistory(messages, pairs, (message) => {
    const { text, agentResult } = message;
    return cardGist(message) ?? (agentResult ? text.trim().slice(0, 120) : text);
  });

/** A reply in a new style starts without what was said in the old one. */
export function prepareStyledChatHistory(
  history: AiHistoryMessage[],
  style: ChatStyle,
  previousStyle: ChatStyle | null,
): AiHistoryMessage[] {
  if (previousStyle && previousStyle !== style) return [];
  if (style === "consult") return history.filter(({ role }) => role === "user").slice(-2);
  return style === "explain" ? history.slice(-4) : history;
}
