/*
 * Loads the app's five font faces and tells the caller when it may start drawing. Loading, failing
 * and running out of time all end the wait, so a start is held up for about three seconds at most.
 */
import { Inter_400Regular } from "@expo-google-fonts/inter/400Regular";
import { Inter_500Medium } from "@expo-google-fonts/inter/500Medium";
import { Inter_600SemiBold } from "@expo-google-fonts/inter/600SemiBold";
import { Quicksand_600SemiBold } from "@expo-google-fonts/quicksand/600SemiBold";
import { Quicksand_700Bold } from "@expo-google-fonts/quicksand/700Bold";
import { useFonts } from "expo-font";
import { useEffect, useState } from "react";
import { createLog } from "@/core/log";

const LOAD_LIMIT_MS = 3000;
const log = createLog("Fonts");

/** True once the fonts are there, or the start goes on with the system's. */
export function useAppFonts(): boolean {
  const [loaded, error] = useFonts({
    Inter_400Regular,
    Inter_500Medium,
    Inter_600SemiBold,
    Quicksand_600SemiBold,
    Quicksand_700Bold,
  });
  const [gaveUp, setGaveUp] = useState(false);

  // The timer runs only while loading is undecided; a result that arrives in time clears it
  // through the cleanup.
  useEffect(() => {
    if (loaded) return;
    if (error) return log.warn("load failed, using system fonts:", error);
    const timer = setTimeout(() => {
      log.warn("load timeout, continuing with system fonts");
      setGaveUp(true);
    }, LOAD_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [loaded, error]);

  // A late success after giving up changes nothing here, as the answer is already true.
  return loaded || error !== null || gaveUp;
}
