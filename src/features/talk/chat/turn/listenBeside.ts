import { DAY_MS } from "@/core/time";
import type { AiStyleRouteRequest } from "@/features/mind/ai/types";
import { chatMessageTimestamp } from "../model/chatMessage";
import { changeChatMessages, loadChatMessages } from "../model/chatStore";
import { isMereAcknowledgement } from "../routing/mereWords";
import { askStyleRoute, type StyleRoute } from "../routing/secondEar";
import type { Turn } from "./turnTypes";

/** What answers a message bears its id, so that all of it can be taken back. */
export const answerId = ({ messageId }: Pick<Turn, "messageId">, suffix: string): string => `${messageId}:${suffix}`;

/** What Velmo answered before the danger was heard goes; the words themselves stay, and are kept from the model. */
const takeBack = (turn: Pick<Turn, "messageId">) =>
  changeChatMessages((list) =>
    list
      .filter(({ id }) => !id?.startsWith(answerId(turn, "")))
      .map((message) => (message.id === turn.messageId ? { ...message, memoryControl: true } : message)),
  );

/** Puts the user's words to the second ear beside whatever answers them, be it a tool or the phone alone. */
export async function listenBeside(
  turn: Pick<Turn, "messageId" | "text">,
  request: AiStyleRouteRequest = { message: turn.text },
): Promise<StyleRoute> {
  const answer = await askStyleRoute(request, turn.text);
  if (answer.isInDanger) void takeBack(turn);
  return answer;
}

/**
 * The app may end before the second ear has told what it heard, which it then never tells. Who wrote and got no answer is
 * heard again at the next start.
 */
export async function hearLastWords(): Promise<void> {
  const last = (await loadChatMessages()).at(-1);
  if (last?.role !== "user" || !last.id || last.memoryControl || isMereAcknowledgement(last.text)) return;
  const age = Date.now() - (chatMessageTimestamp(last) ?? 0);
  if (age < DAY_MS) await listenBeside({ messageId: last.id, text: last.text });
}
