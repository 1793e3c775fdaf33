import { useEffect, useEffectEvent, useState } from "react";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { addNoteToVelmo } from "@/features/talk/chat/text/companionContent";
import { alert } from "@/platform/alert";
import { useDraft, writeDraft } from "../chat/composerDraft";

export const LONGEST_NOTE = 100;

/** A note for a Velmo who sleeps. It stands in the draft until it is kept; `savedMs` later the next one can be written. */
export function useNote(savedMs: number, onRead?: () => void) {
  const note = useDraft();
  const [phase, setPhase] = useState<"writing" | "saving" | "saved">("writing");
  const goOn = useEffectEvent(() => {
    setPhase("writing");
    onRead?.();
  });
  useEffect(() => {
    if (phase !== "saved") return;
    const timer = setTimeout(() => goOn(), savedMs);
    return () => clearTimeout(timer);
  }, [phase, savedMs]);

  async function submit() {
    const text = note.trim();
    const clear = () => writeDraft((current) => (current.trim() === text ? "" : current));
    const drop = () => {
      // The note before this one may just have been acknowledged: beside the warning it would seem to be this one.
      setPhase("writing");
      clear();
    };
    if (!text) return;
    if (hearDanger(text)) return drop();
    if (phase === "saving") return;
    const scope = captureMemoryScope();
    setPhase("saving");
    // In the evening Velmo would answer it like any other.
    if (await hearWithSecondEar(text)) return drop();
    // Another user's Velmo doesn't get it.
    if (!isMemoryScopeCurrent(scope)) return;
    try {
      await addNoteToVelmo(text);
      clear();
      setPhase((current) => (current === "saving" ? "saved" : current));
    } catch {
      setPhase("writing");
      alert("便签保存失败", "内容仍在输入框，可以重试。");
    }
  }

  return { note, phase, submit };
}
