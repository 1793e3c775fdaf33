import { createContext, type ReactNode, useContext, useEffect, useState } from "react";
import { type ScaledSize, useWindowDimensions } from "react-native";
import { withTimeLimit } from "@/core/async";
import { useStored } from "@/core/useStored";
import { readingLayoutScale } from "./readingRules";
import {
  DEFAULT_READING_PREFERENCES,
  loadReadingPreferences,
  type ReadingPreferences,
  readingPreferences,
} from "./readingStore";

const LOAD_LIMIT_MS = 1500;
const Preferences = createContext<ReadingPreferences>(DEFAULT_READING_PREFERENCES);

export function ReadingPreferencesProvider({ children }: { children: ReactNode }) {
  return <Preferences.Provider value={useStored(readingPreferences)}>{children}</Preferences.Provider>;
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
