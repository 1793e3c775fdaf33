import { civilDaysBetween, localClock, twoDigits } from "@/core/time";
import type { ChatMessage } from "./chatTypes";

let lastTime = 0;

/** A moment for a new message: always later than the one before, so that it can serve as the message's id. */
export function nextMessageTime(): number {
  lastTime = Math.max(Date.now(), lastTime + 1);
  return lastTime;
}

export function timeLabel(at = Date.now()): string {
  const { hour, minute } = localClock(at);
  return `今天 ${hour}:${twoDigits(minute)}`;
}

/** What every message carries that is made now. */
export function newMessage(at = nextMessageTime()): Required<Pick<ChatMessage, "id" | "time" | "createdAt">> {
  return { id: String(at), time: timeLabel(at), createdAt: new Date(at).toISOString() };
}

/** What Velmo says in the conversation, with the fields of its cards. */
export const velmoMessage = (said: Partial<ChatMessage> & { text: string }, at?: number): ChatMessage => ({
  ...newMessage(at),
  role: "ai",
  name: "Velmo",
  ...said,
});

export const RISING_ID = "rising-";
/** Velmo gets up, or reads what was left for it: it answers nobody. */
export const isRisingMessage = ({ id }: ChatMessage): boolean => id?.startsWith(RISING_ID) === true;

/** When the message was made, in epoch milliseconds; older ones tell it only by their id. */
export function chatMessageTimestamp({ createdAt, id }: ChatMessage): number | null {
  const stated = Date.parse(createdAt ?? "");
  if (Number.isFinite(stated)) return stated;
  const digits = /^(?:voice-|rising-)?(\d{13})(?=[_-]|$)/.exec(id ?? "")?.[1];
  return digits ? Number(digits) : null;
}

/** A message is labelled when it is made; the day after, its "今天" is no longer true. */
export function shownTime(message: ChatMessage, now = Date.now()): string {
  const { time = "" } = message;
  const madeAt = chatMessageTimestamp(message);
  if (madeAt === null || !time.startsWith("今天")) return time;
  const { date } = localClock(madeAt);
  const days = civilDaysBetween(date, localClock(now).date);
  if (days <= 0) return time;
  const [, month, day] = date.split("-").map(Number);
  return time.replace("今天", days === 1 ? "昨天" : `${month}月${day}日`);
}
