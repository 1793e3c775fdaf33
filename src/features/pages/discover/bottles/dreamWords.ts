import { asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";

export interface DreamWords {
  readonly text: string;
  readonly mood: string;
  /** The poem that was thrown of the dream, and may have arrived: the next try throws the same. */
  readonly poem?: string;
}

const BLANK: DreamWords = { text: "", mood: "平静" };

/**
 * The dream that is to drift. It lives apart from the sheet until it is thrown: neither a touch beside the sheet nor the
 * login, which takes all screens away, nor a sea that can't be reached costs a word.
 */
export const dreamWords = createStoredState<DreamWords>({
  key: "@velmo_bottle_words",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => BLANK,
  decode(stored) {
    const record = asRecord(stored);
    const [text = "", mood = BLANK.mood, poem] = [record?.text, record?.mood, record?.poem].map(asText);
    return record && { text, mood, ...(poem && { poem }) };
  },
});

/** Shown at once, and stored when the sheet is closed or the app left. Another dream, or none, has no poem yet. */
export function write(words: Partial<Pick<DreamWords, "text" | "mood">>): void {
  void dreamWords.change(({ text, mood }) => ({ text, mood, ...words }), { waits: true });
}
export const keepPoem = (poem: string) => dreamWords.change((current) => ({ ...current, poem }));
export const keepWords = () => void dreamWords.change((current) => current);

/** Lets the thrown words go; what was written since stays. */
export const letGo = (thrown: DreamWords) => void dreamWords.change((words) => (words === thrown ? BLANK : words));
