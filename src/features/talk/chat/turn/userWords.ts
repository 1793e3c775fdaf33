import { getForceWakeRemainingMs, isForceAwake } from "@/features/mind/velmo/persona/forcedWake";
import { isCircadianGraceActive } from "@/features/mind/velmo/persona/grace";
import { snapshotFromCircadian } from "@/features/mind/velmo/persona/personalitySnapshot";
import { newMessage } from "../model/chatMessage";
import { appendChatMessages, changeChatMessages, changeVoiceDraft, updateChatMessage } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { wasAlarmedLately } from "../routing/howThingsStand";
import type { ChatSession } from "./chatSession";
import type { SendOptions } from "./turnTypes";

/** Puts the user's line into the conversation, in the place of the draft that it was. Velmo reads no older answer over it. */
export function addUserMessage(
  { screen }: ChatSession,
  text: string,
  replaceMessageId: string | undefined,
  more: Partial<ChatMessage>,
): string {
  screen.stopReading();
  const fresh = newMessage();
  const id = replaceMessageId ?? fresh.id;
  void appendChatMessages({ ...fresh, role: "user", text, ...more, id });
  return id;
}

/** Velmo's hour, and what it makes of her. Who was asked whether he is in danger (`isNeeded`) is heard out, whatever the hour. */
export function velmoNow({ screen }: ChatSession, isNeeded: boolean) {
  const circadian = screen.circadian();
  const isForced = isForceAwake() && !isNeeded;
  const snapshot = snapshotFromCircadian(circadian, {
    isForceAwake: isForced,
    forceWakeRemainingMs: getForceWakeRemainingMs(),
    persona: screen.persona(),
    circadianGraceActive: isNeeded || isCircadianGraceActive(),
  });
  return { snapshot, isDrowsy: isForced && !circadian.canChat, listens: snapshot.canChat || screen.isRising() };
}

/**
 * Nobody waits for the ears: his words stand in the conversation, and are heard then. What he spoke stands there already, and what only
 * the ears may find to be taken doesn't: Velmo sleeps, or the question that he answers may be an old one.
 */
export function standAtOnce(session: ChatSession, text: string, options: SendOptions): string | undefined {
  if (options.replaceMessageId || options.consultAnswer || !velmoNow(session, wasAlarmedLately()).listens)
    return undefined;
  const id = addUserMessage(session, text, undefined, {});
  session.screen.scrollToBottom();
  return id;
}

/** What raised a card stands in the conversation, but the AI never reads it. */
export function keepFromAi(session: ChatSession, text: string, { standsAs, replaceMessageId }: SendOptions): void {
  const control = { memoryControl: true };
  if (standsAs) void updateChatMessage(standsAs, control);
  else addUserMessage(session, text, replaceMessageId, control);
  session.screen.scrollToBottom();
}

/** Nothing that the user said or typed is lost when it could not be sent. */
export function giveBack(
  { screen }: ChatSession,
  text: string,
  { replaceMessageId, standsAs, consultAnswer, consultControl }: SendOptions,
) {
  if (replaceMessageId) void changeVoiceDraft(replaceMessageId, () => null);
  if (standsAs) void changeChatMessages((list) => list.filter(({ id }) => id !== standsAs));
  if (consultAnswer || consultControl) return;
  const typed = screen.readDraft();
  screen.writeDraft(typed.trim() ? `${typed}\n${text}` : text);
}
