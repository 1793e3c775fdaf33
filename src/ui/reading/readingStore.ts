/*
 * Keeps the reader's text size and weight in the phone's storage and hands them to the app.
 * Reading, subscribing, loading and changing all go through one stored state, so they share the
 * same current value.
 */
import { asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";

/**
 * The type and the check in `decode` both come from this list, so a new size is added here first.
 */
export const READING_SIZE_ORDER = ["small", "standard", "large", "extraLarge"] as const;
export type ReadingSize = (typeof READING_SIZE_ORDER)[number];

export interface ReadingPreferences {
  size: ReadingSize;
  weight: "standard" | "bold";
}

export const DEFAULT_READING_PREFERENCES: ReadingPreferences = { size: "standard", weight: "standard" };
export const READING_SIZE_LABELS: Record<ReadingSize, string> = {
  small: "小",
  standard: "标准",
  large: "大",
  extraLarge: "特大",
};
export const READING_PREFERENCES_ENABLED = true;
/**
 * Under another key, choices already stored would no longer be found.
 */
export const READING_PREFERENCES_KEY = "vl_device_reading_preferences_v1";

export const readingPreferences = createStoredState<ReadingPreferences>({
  key: READING_PREFERENCES_KEY,
  storage: kv,
  follows: "phone",
  showsEarly: true,
  empty: () => DEFAULT_READING_PREFERENCES,
  // Each field falls back by itself: a size of "huge" beside "bold" gives "standard" and "bold".
  decode(stored) {
    const { size, weight } = asRecord(stored) ?? {};
    return {
      size: READING_SIZE_ORDER.find((known) => known === size) ?? "standard",
      weight: weight === "bold" ? "bold" : "standard",
    };
  },
});

export const getReadingPreferences = readingPreferences.get;
export const subscribeReadingPreferences = readingPreferences.subscribe;
export const loadReadingPreferences = async (): Promise<void> => void (await readingPreferences.load());

/** The new look shows at once; fails when it could not be stored. */
export async function updateReadingPreferences(patch: Partial<ReadingPreferences>): Promise<void> {
  // Laid over the current value, so a patch with a size alone keeps the weight.
  const isStored = await readingPreferences.change((current) => ({ ...current, ...patch }));
  if (!isStored) throw new Error("reading_preferences_unavailable");
}
