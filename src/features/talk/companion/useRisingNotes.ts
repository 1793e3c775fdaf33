import { useRef, useState } from "react";
import { localClock } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import { appendChatMessages, currentChatMessages } from "@/features/talk/chat/model/chatStore";
import { clearNotesToVelmo } from "@/features/talk/chat/text/companionContent";
import { buildRisingChatMessage, RISING_ID } from "./chat/openingMessages";

/** The app may be opened many times while Velmo gets up: only the first time is it news. */
function hasRisenToday(): boolean {
  const today = localClock().date;
  return currentChatMessages().some(
    ({ id, createdAt = "" }) => id?.startsWith(RISING_ID) && localClock(Date.parse(createdAt)).date === today,
  );
}

async function greet(state: CircadianState): Promise<void> {
  const scope = captureMemoryScope();
  const notes = await clearNotesToVelmo();
  if (!isMemoryScopeCurrent(scope) || (!notes.length && hasRisenToday())) return;
  void appendChatMessages(buildRisingChatMessage(state, notes));
  void incrementCompanionMessages();
}

/** Velmo reads the notes of the day once, each time it gets up. `isGreeting` until its first words stand. */
export function useRisingNotes(onShowToast: (text: string) => void) {
  const delivered = useRef<number>(undefined);
  const [isGreeting, setGreeting] = useState(false);
  async function deliverNotes(state: CircadianState, riseCount: number): Promise<void> {
    if (delivered.current === riseCount) return;
    delivered.current = riseCount;
    setGreeting(true);
    await greet(state).catch(() => {
      delivered.current = undefined;
      onShowToast("便签暂时无法读取，请稍后重试");
    });
    setGreeting(false);
  }
  return { isGreeting, deliverNotes };
}
