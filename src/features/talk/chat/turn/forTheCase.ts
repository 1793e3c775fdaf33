import { isConsultReply, questionIn } from "@/features/talk/consult/card";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { isConsultContinuation, matchesPendingOption } from "@/features/talk/consult/continuation";
import { chatMessageTimestamp, isRisingMessage } from "../model/chatMessage";
import type { ChatMessage } from "../model/chatTypes";
import { isMereAcknowledgement } from "../routing/mereWords";
import type { Wants } from "./wantsTypes";

const STILL_ASKED_MS = 2 * 60 * 60_000;
/** "I listen to music": what somebody does before bed, and no wish to hear some. */
const TELLS_HABIT = /^(?:睡觉?前|晚上)?[就会都在]*听/;

/**
 * Velmo's last words were the question of the consultation, and not long ago. What a tool has shown since, or Velmo has
 * answered to a mere "mm" or said as it got up, doesn't count.
 */
export function isJustAsked(history: readonly ChatMessage[], now = Date.now()): boolean {
  const isSlight = (at: number) =>
    isMereAcknowledgement(history.slice(0, at).findLast(({ role }) => role === "user")?.text ?? "");
  const isBeside = (message: ChatMessage, at: number) =>
    message.agentResult !== undefined || isRisingMessage(message) || (!isConsultReply(message) && isSlight(at));
  const last = history.findLast((message, at) => message.role === "ai" && !isBeside(message, at));
  const isQuestion = last !== undefined && questionIn(last) !== undefined;
  return isQuestion && now - (chatMessageTimestamp(last) ?? 0) < STILL_ASKED_MS;
}

/**
 * Whether the open case takes the message. A question to the app, such as "how was last night", goes to its tool, and so do the
 * words of somebody who wants a sound.
 */
export function isForTheCase(
  active: ConsultSession | null,
  { request, sound, other }: Wants,
  wasJustAsked: boolean,
): boolean {
  if (!isConsultContinuation(active, request, wasJustAsked)) return false;
  if (wasJustAsked && TELLS_HABIT.test(request)) return true;
  if (other?.isPlain && other.to !== "case") return false;
  return (active !== null && matchesPendingOption(active, request)) || !sound;
}
