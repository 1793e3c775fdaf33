import { HOUR_MS } from "@/core/time";
import { likenessToTalk } from "@/features/mind/velmo/said/moment";
import { chatMessageTimestamp } from "../model/chatMessage";
import type { ChatMessage } from "../model/chatTypes";

const EVENING_MS = 12 * HOUR_MS;
/** What somebody has told this evening, though the app was closed meanwhile, without his commands. */
export function toldLately(messages: readonly ChatMessage[]): string[] {
  const since = Date.now() - EVENING_MS;
  const isOfEvening = (message: ChatMessage) => (chatMessageTimestamp(message) ?? since) >= since;
  return messages.flatMap((message) =>
    message.role === "user" && !message.memoryControl && isOfEvening(message) ? [message.text] : [],
  );
}

/**
 * How surely these words only go on with what he has told before them: by themselves, and in view of it. What wants anything must be surer
 * than that. Who has told nothing yet may well begin with a wish.
 */
export const goesOnTelling = (words: string, told: readonly string[]): number =>
  told.length ? (likenessToTalk([words]) + likenessToTalk([...told, words])) / 2 : 0;
