/*
 * Gives the caller an async function that moves the notes into the chat when Velmo gets up. A ref
 * holds the rise already served, and a memory scope taken before the read decides whether the
 * result may still be used.
 */
import { useRef } from "react";
import { appendChatMessages } from "@/features/chat/model/chatStore";
import { incrementCompanionMessages } from "@/features/chat/model/messageCounter";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/memory/memoryScope";
import { buildRisingChatMessage } from "./chat/openingMessages";
import { clearNotesToVelmo } from "./content/companionContent";
import type { CircadianState } from "./persona/circadian";

/** Velmo reads the notes of the day once, each time it gets up. */
export function useRisingNotes(onShowToast: (text: string) => void) {
  const delivered = useRef<number>(undefined);
  return async (state: CircadianState, riseCount: number) => {
    if (delivered.current === riseCount) return;
    // Set before the await, so a second call for the same rise returns while the first is still
    // reading.
    delivered.current = riseCount;
    const scope = captureMemoryScope();
    try {
      const notes = await clearNotesToVelmo();
      if (!isMemoryScopeCurrent(scope)) return;
      void appendChatMessages(buildRisingChatMessage(state, notes));
      void incrementCompanionMessages();
    } catch {
      // Forgets the rise, so the next call with the same count tries again.
      delivered.current = undefined;
      onShowToast("便签暂时无法读取，请稍后重试");
    }
  };
}
