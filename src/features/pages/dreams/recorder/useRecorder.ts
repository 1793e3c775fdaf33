import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { useStored } from "@/core/useStored";
import { dreamDiary, picturesOf } from "@/features/mind/dreams/diary/diaryStore";
import type { TextField } from "@/ui";
import { isVelmoAwake } from "./ending";
import { currentPainting, subscribePainting } from "./painting";
import { openRecording, recording } from "./recording";

/** A phone shows no keyboard for a field on a sheet that has yet to rise. */
const FOCUS_MS = 250;

/** The field is ready as soon as what stood in it is there: a dream fades within seconds. */
export function useField(visible: boolean, paintsNewest: boolean) {
  const field = useRef<TextField>(null);
  const [isReady, setReady] = useState(false);
  const begin = useEffectEvent(async () => {
    await openRecording(paintsNewest);
    setReady(true);
  });
  useEffect(() => {
    if (!visible) return;
    void begin();
    return () => setReady(false);
  }, [visible]);
  // Before it can be written in, a phone's field takes no focus.
  useEffect(() => {
    if (!visible || !isReady) return;
    const timer = setTimeout(() => {
      if (!recording.get().filedOn) field.current?.focus();
    }, FOCUS_MS);
    return () => clearTimeout(timer);
  }, [visible, isReady]);
  return { field, isReady };
}

export function useRecorder() {
  const dream = useStored(recording);
  const entry = useStored(dreamDiary, (diary) => (dream.filedOn ? diary.find(({ id }) => id === dream.id) : undefined));
  const painting = useSyncExternalStore(subscribePainting, currentPainting, currentPainting);
  const isAwake = useSyncExternalStore(subscribePainting, isVelmoAwake, isVelmoAwake);
  const { status, isAtWork } = painting.id === dream.id ? painting : { status: "", isAtWork: false };
  const pictures = entry && !isAtWork ? picturesOf(entry) : [];
  return { dream, status, isAtWork, pictures, captions: entry?.panelCaptions ?? [], isAwake };
}
