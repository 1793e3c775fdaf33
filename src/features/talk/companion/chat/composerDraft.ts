import { useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";

const changed = createEmitter();
let draft = "";

/**
 * The text being typed. It lives apart from the screen, so that a key press redraws the composer alone, and a session
 * that ends in the middle of a sentence takes nothing with it.
 */
export const readDraft = (): string => draft;

export function writeDraft(text: string): void {
  draft = text;
  changed.emit();
}

export const useDraft = (): string => useSyncExternalStore(changed.subscribe, readDraft, readDraft);
