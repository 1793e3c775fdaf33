import { useEffect, useEffectEvent, useState } from "react";
import { type CompanionIntent, consumeCompanionIntent, subscribeCompanionIntent } from "@/features/talk/intents";
import { showToast } from "@/ui/Toast";

interface Listener {
  isActive: boolean;
  /** The conversation is open: what comes earlier waits. */
  isReady: boolean;
  canChat: boolean;
  /** Velmo is still at the last message, and takes no other. */
  isAnswering: boolean;
  onCarryOut: () => void;
  sendMessage: (text: string, options: { speak: boolean }) => void;
  insertTool: (toolId: string) => void;
  onForceWake: () => Promise<void>;
  /** Opens the field for a note, with a text that stands ready to be left. */
  onWriteNote: (text?: string) => void;
}

/** Carries out what other tabs ask of Velmo, once its own tab is seen and its conversation is there. True until then. */
export function useCompanionIntent(listener: Listener): boolean {
  const { isActive, isReady, canChat } = listener;
  const [held, setHeld] = useState<CompanionIntent | null>(null);
  const [pendingTool, setPendingTool] = useState<string | null>(null);
  useEffect(
    () =>
      subscribeCompanionIntent((intent) => {
        consumeCompanionIntent();
        setHeld(intent);
      }),
    [],
  );

  const carryOut = useEffectEvent(async (intent: CompanionIntent) => {
    listener.onCarryOut();
    const { when = "always", forceWake, focusNote, openTool, initialMessage } = intent;
    const isAwake = canChat || Boolean(forceWake);
    // What comes with the waking is for somebody who is awake.
    if (forceWake) await listener.onForceWake();
    if (focusNote) listener.onWriteNote();
    const message = initialMessage?.trim();
    if (!isAwake) {
      // Who is asleep can't answer, but finds it when he wakes.
      if (message) listener.onWriteNote(message);
      if (when === "canChat" && openTool) {
        setPendingTool(openTool);
        showToast("Velmo还睡着，傍晚 5 点后醒来就打开");
      }
      return;
    }
    if (openTool) listener.insertTool(openTool);
    if (!message) return;
    // A message is not lost while Velmo answers another: the button that sent it is on another page.
    if (listener.isAnswering) listener.onWriteNote(message);
    else listener.sendMessage(message, { speak: false });
  });
  useEffect(() => {
    if (!held || !isActive || !isReady) return;
    setHeld(null);
    void carryOut(held);
  }, [held, isActive, isReady]);

  const openPending = useEffectEvent((toolId: string) => listener.insertTool(toolId));
  useEffect(() => {
    if (!pendingTool || !isReady || !canChat) return;
    setPendingTool(null);
    openPending(pendingTool);
  }, [pendingTool, isReady, canChat]);
  return held !== null;
}
