import { createContext, type ReactNode, useContext, useEffect, useState, useSyncExternalStore } from "react";
import { type ScaledSize, useWindowDimensions } from "react-native";
import { withTimeLimit } from "@/core/async";
import { readingLayoutScale } from "./readingRules";
import {
  DEFAULT_READING_PREFERENCES,
  getReadingPreferences,
  loadReadingPreferences,
  type ReadingPreferences,
  subscribeReadingPreferences,
} from "./readingStore";

const LOAD_LIMIT_MS = 1500;
const Preferences = createContext<ReadingPreferences>(DEFAULT_READING_PREFERENCES);

export function ReadingPreferencesProvider({ children }: { children: ReactNode }) {
  const preferences = useSyncExternalStore(subscribeReadingPreferences, getReadingPreferences, getReadingPreferences);
  return <Preferences.Provider value={preferences}>{children}</Preferences.Provider>;
}

export const useReadingPreferences = (): ReadingPreferences => useContext(Preferences);

/** True once the preferences are loaded, or the start has waited for them long enough. */
export function useReadingPreferencesReady(): boolean {
  const [ready, setReady] = useState(false);
  useEffect(() => {
    let left = false;
    void withTimeLimit(loadReadingPreferences(), LOAD_LIMIT_MS)
      .catch(() => undefined)
      .then(() => !left && setReady(true));
    return () => {
      left = true;
    };
  }, []);
  return ready;
}

export interface ReadingWindow extends ScaledSize {
  readingScale: number;
}

/** The window, and by how much its texts outgrow the design. */
export function useReadingWindow(): ReadingWindow {
  const window = useWindowDimensions();
  const preferences = useReadingPreferences();
  return { ...window, readingScale: readingLayoutScale(window.fontScale, preferences) };
}

/** Rows give their trailing part a line of its own on narrow phones and with large texts. */
export function useStackedLayout(): boolean {
  const { width, readingScale } = useReadingWindow();
  return readingScale >= 1.3 || width < 350;
}
