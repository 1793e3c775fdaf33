import { MINUTE_MS } from "@/core/time";
import { getPausedConsultSessionSync, resumeConsultSession } from "@/features/talk/consult/sessionStore";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import type { ChatSession } from "./chatSession";
import { isJustAsked } from "./forTheCase";

/** So long after a message its answer may still have been under way. */
const UNDER_WAY_MS = 3 * MINUTE_MS;

const isOpen = (list: readonly ChatMessage[], at: number): boolean => {
  const { role, id, memoryControl, voicePending } = list[at] ?? {};
  const next = list[at + 1];
  const isFollowed = next !== undefined && next.role !== "user" && next.role !== "date" && !next.memoryControl;
  if (role !== "user" || memoryControl || voicePending || isFollowed) return false;
  return !list.some((other) => other.id?.startsWith(`${id}:`));
};

/** Where the messages begin of which `held` raised a question about danger, with those that it cut off from their answers. */
function placeOf(list: readonly ChatMessage[], held: readonly string[]): number {
  const places = held.map((words) => list.findLastIndex(({ role, text }) => role === "user" && text === words));
  let first = Math.min(...places.filter((at) => at >= 0));
  const timeOf = (at: number) => chatMessageTimestamp(list[at] ?? { role: "user", text: "" }) ?? 0;
  while (isOpen(list, first - 1) && timeOf(first) - timeOf(first - 1) < UNDER_WAY_MS) first -= 1;
  return first;
}

/** The conversation without the message by which he answers the card: nothing waits in that. */
const allBut = (answerId?: string): ChatMessage[] =>
  currentChatMessages().filter(({ id }) => answerId === undefined || id !== answerId);

/** What the user wrote and nobody answered, since Velmo had to ask first. Who said the same twice is answered once. */
export function waitingMessages(held: readonly string[], answerId?: string): ChatMessage[] {
  const list = allBut(answerId);
  const first = placeOf(list, held);
  const last = list.findLast(({ role, text }) => role === "user" && held.includes(text));
  return list.filter(
    (message, at) => at >= first && isOpen(list, at) && (message === last || !held.includes(message.text)),
  );
}

/** What was written after the held words, and is no part of them. */
export function waitingAfter(held: readonly string[]): ChatMessage[] {
  const list = currentChatMessages();
  const last = list.findLastIndex(({ role, text }) => role === "user" && held.includes(text));
  return last < 0 ? [] : list.filter((_, at) => at > last && isOpen(list, at));
}

/** The alarm set the consultation aside. Whoever was about to answer its question finds it open again. */
export async function reopenCase(
  session: ChatSession,
  held: readonly string[],
  isCurrent: () => boolean,
  answerId?: string,
) {
  await session.pausesSettled();
  const list = allBut(answerId);
  const paused = getPausedConsultSessionSync();
  if (paused && isJustAsked(list.slice(0, placeOf(list, held))))
    await resumeConsultSession(paused.sessionId, isCurrent);
}
