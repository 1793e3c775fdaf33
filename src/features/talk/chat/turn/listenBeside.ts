import type { AiStyleRouteRequest } from "@/features/mind/ai/types";
import { changeChatMessages } from "../model/chatStore";
import { askStyleRoute, type StyleRoute } from "../routing/secondEar";
import type { Turn } from "./turnTypes";

/** What answers a message bears its id, so that all of it can be taken back. */
export const answerId = ({ messageId }: Turn, suffix: string): string => `${messageId}:${suffix}`;

/** What Velmo answered before the danger was heard goes; the words themselves stay, and are kept from the model. */
const takeBack = (turn: Turn) =>
  changeChatMessages((list) =>
    list
      .filter(({ id }) => !id?.startsWith(answerId(turn, "")))
      .map((message) => (message.id === turn.messageId ? { ...message, memoryControl: true } : message)),
  );

/** Puts the user's words to the second ear beside whatever answers them, be it a tool or the phone alone. */
export async function listenBeside(
  turn: Turn,
  request: AiStyleRouteRequest = { message: turn.text },
): Promise<StyleRoute> {
  const answer = await askStyleRoute(request);
  if (answer.isInDanger) void takeBack(turn);
  return answer;
}
