import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { useStored } from "@/core/useStored";
import { kv } from "@/platform/kv";

const PAUSE_MS = 400;

/**
 * The text being typed. It lives apart from the screen, so that a key press redraws the composer alone, and neither a
 * session that ends nor an app that is closed in the middle of a sentence takes anything with it.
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

/** Kept when the typing pauses; at once when the text is sent, or it would come back with the next start. */
export function writeDraft(text: string): void {
  clearTimeout(pause);
  void draft.change(() => text, { waits: true });
  if (text) pause = setTimeout(keepDraft, PAUSE_MS);
  else keepDraft();
}
