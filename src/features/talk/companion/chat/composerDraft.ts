import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { useStored } from "@/core/useStored";
import { kv } from "@/platform/kv";

const PAUSE_MS = 400;

/**
 * What is being typed to Velmo: a message while it is awake, a note while it sleeps. It lives apart from the screen, so
 * that a key press redraws its field alone, and neither Velmo's hour, a session that ends nor an app that is closed in the
 * middle of a sentence takes anything with it.
 */
const draft = createStoredState<string>({
  key: "@velmo_companion_draft_v1",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => "",
  decode: asText,
});
let pause: ReturnType<typeof setTimeout> | undefined;

export const loadDraft = (): Promise<string> => draft.load();
export const readDraft = (): string => draft.get();
export const useDraft = (): string => useStored(draft);

export const keepDraft = () => void draft.change((current) => current);

/** Writes the draft. It is kept when the typing pauses; at once when it is sent, or it would come back later. */
export function writeDraft(text: string | ((typed: string) => string)): void {
  clearTimeout(pause);
  void draft.change(typeof text === "string" ? () => text : text, { waits: true });
  if (readDraft()) pause = setTimeout(keepDraft, PAUSE_MS);
  else keepDraft();
}

/** Puts a text behind what stands there already. */
export const addToDraft = (text: string): void => writeDraft((typed) => (typed.trim() ? `${typed}\n${text}` : text));
