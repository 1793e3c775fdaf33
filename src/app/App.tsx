/*
 * Builds the root of the app and decides when the launch screen gives way. The screen is held as
 * soon as the module loads; `AppShell` then waits for three conditions and puts `Gates` in place
 * once all of them hold. A second timer hides the launch screen in any case.
 */
import { StatusBar } from "expo-status-bar";
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { isWebPreview } from "@/core/buildSettings";
import { AlertHost } from "@/platform/alert";
import { hideLaunchScreen, holdLaunchScreen } from "@/platform/launchScreen";
import { AppText, LAUNCH_LAYOUT, ReadingPreferencesProvider, useAppFonts, useReadingPreferencesReady } from "@/ui";
import { Gates } from "./Gates";

/** Hides the launch screen even when the start hangs. */
const LAUNCH_FAILSAFE_MS = LAUNCH_LAYOUT.MIN_DURATION_MS + 5000;

// Called outside the components because an effect would run only after the first render.
holdLaunchScreen();

export function App() {
  return (
    <ReadingPreferencesProvider>
      <StatusBar style="light" />
      <SafeAreaProvider style={styles.window}>
        <AppShell />
      </SafeAreaProvider>
      <AlertHost />
    </ReadingPreferencesProvider>
  );
}

/** Keeps the launch screen up until fonts, reading preferences and the least launch time are there. */
function AppShell() {
  const fontsReady = useAppFonts();
  const readingReady = useReadingPreferencesReady();
  // True from the start in the web preview, which therefore doesn't wait for the least launch
  // time.
  const [shownLongEnough, setShownLongEnough] = useState(isWebPreview);
  const ready = fontsReady && readingReady && shownLongEnough;

  useEffect(() => {
    const least = setTimeout(() => setShownLongEnough(true), LAUNCH_LAYOUT.MIN_DURATION_MS);
    // Cleared only on unmount, so it also fires after a normal start and `hideLaunchScreen` is
    // then called a second time. It doesn't make `ready` true.
    const failsafe = setTimeout(hideLaunchScreen, LAUNCH_FAILSAFE_MS);
    return () => {
      clearTimeout(least);
      clearTimeout(failsafe);
    };
  }, []);

  useEffect(() => {
    if (ready) hideLaunchScreen();
  }, [ready]);

  if (ready) return <Gates />;
  if (!isWebPreview) return null;
  return (
    <View style={styles.placeholder}>
      <AppText style={styles.placeholderText}>加载中…</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: LAUNCH_LAYOUT.BG },
  placeholder: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: LAUNCH_LAYOUT.BG },
  placeholderText: { color: "#FFFFFF", fontSize: 16 },
});
