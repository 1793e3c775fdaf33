import { useEffect, useEffectEvent, useState } from "react";
import { localClock } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import { isRisingMessage } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, currentChatMessages } from "@/features/talk/chat/model/chatStore";
import { clearNotesToVelmo } from "@/features/talk/chat/text/companionContent";
import { buildRisingChatMessage, WELCOME_ID } from "./chat/openingMessages";

/** The app may be opened many times while Velmo gets up: only the first time is it news, and none after its first words. */
function hasRisenToday(): boolean {
  const today = localClock().date;
  return currentChatMessages().some(
    (message) =>
      (isRisingMessage(message) || message.id === WELCOME_ID) &&
      localClock(Date.parse(message.createdAt ?? "")).date === today,
  );
}

async function readNotes(state: CircadianState, saysHello: boolean): Promise<void> {
  const scope = captureMemoryScope();
  const notes = await clearNotesToVelmo();
  if (!isMemoryScopeCurrent(scope) || (!notes.length && (!saysHello || hasRisenToday()))) return;
  void appendChatMessages(buildRisingChatMessage(state, notes));
  void incrementCompanionMessages();
}

/**
 * Velmo says hello when it gets up, and reads what was left for it as soon as it `isUp` and the app is opened, hours later
 * too. `isGreeting` until its first words stand.
 */
export function useRisingNotes(state: CircadianState, isUp: boolean, onShowToast: (text: string) => void) {
  const [isGreeting, setGreeting] = useState(false);
  async function greet(saysHello = true): Promise<void> {
    setGreeting(true);
    await readNotes(state, saysHello).catch(() => onShowToast("便签暂时无法读取，请稍后重试"));
    setGreeting(false);
  }
  const deliver = useEffectEvent(() => {
    if (!isGreeting) void greet(false);
  });
  const hasNotes = state.pendingNotes.length > 0;
  useEffect(() => {
    if (isUp && hasNotes) deliver();
  }, [isUp, hasNotes]);
  return { isGreeting, greet };
}
