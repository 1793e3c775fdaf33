import { useDeferredValue, useEffect, useLayoutEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { SafeAreaView, useSafeAreaInsets } from "react-native-safe-area-context";
import { isWebPreview } from "@/core/buildSettings";
import { CbtiHost } from "@/features/pages/cbti/CbtiHost";
import { PetHost } from "@/features/play/pet/PetHost";
import { VoiceConsentPromptHost } from "@/features/sound/voice/VoiceConsentPromptHost";
import { NightColors } from "@/features/talk/cbti/nightLook";
import { SafetyCardHost } from "@/features/talk/companion/SafetyCardHost";
import { getAccountEntryMode } from "@/features/user/account/accountEntryMode";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { animateWithKeyboard, subscribeKeyboard } from "@/platform/keyboard";
import { whenSeen } from "@/platform/whenSeen";
import { Colors, PageBoundary, PageHost, ToastOverlay } from "@/ui";
import { useIsShellDark } from "@/ui/darkShell";
import { notePressedGone } from "@/ui/pressing";
import { noteTouch } from "@/ui/touches";
import { CustomTabBar } from "./CustomTabBar";
import { leaveApp, returnToApp, startApp } from "./start";
import { TabScreen } from "./TabScreen";
import { showTab, TABS, useTabs } from "./tabs";
import { WebPreviewBanner } from "./webPreview";

function useKeyboardUp(): boolean {
  const [isUp, setUp] = useState(false);
  useEffect(
    () =>
      subscribeKeyboard((covered) => {
        animateWithKeyboard();
        setUp(covered !== null);
      }),
    [],
  );
  return isUp;
}

/**
 * Ends the sounds and the night's monitor: behind the login nobody could. A guest who only logs in is watched over all
 * the same.
 */
async function leaveNothingOn(): Promise<void> {
  const { stopPlaybackWhenSeen } = await import("@/features/sound/sound");
  stopPlaybackWhenSeen();
  if ((await getAccountEntryMode()) === "guest") return;
  const { stopSleepMonitoring } = await import("@/features/sound/sleepMonitor");
  whenSeen(stopSleepMonitoring);
}

/** What a mounted shell starts, and how it follows the app to and from the foreground. */
function useRunningApp(): void {
  useEffect(() => {
    startApp();
    if (isWebPreview) return;
    return subscribeAppState((isActive) => (isActive ? returnToApp() : leaveApp()));
  }, []);
  useEffect(() => () => void leaveNothingOn(), []);
}

export function AppContent() {
  const insets = useSafeAreaInsets();
  const { tab: shown, told } = useTabs();
  /** The pet comes and goes once the tapped screen stands. */
  const settled = useDeferredValue(shown);
  /** The other screens are loaded behind the first screen, which needn't wait for them. */
  const [hasFirst, setHasFirst] = useState(false);
  const noteFirst = () => setHasFirst(true);
  const isKeyboardUp = useKeyboardUp();
  /** A host that failed tries again when the user comes back to the app. */
  const isActive = useSyncExternalStore(subscribeAppState, isAppActive, isAppActive);
  const isDark = useIsShellDark();
  useRunningApp();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the screen that goes stays mounted
  useLayoutEffect(notePressedGone, [shown]);

  return (
    <SafeAreaView edges={["top"]} style={[styles.root, isDark && styles.dark]} onTouchStart={noteTouch}>
      <WebPreviewBanner />
      <View style={styles.screens}>
        {TABS.filter((tab) => hasFirst || tab === shown).map((tab) => (
          <TabScreen key={tab} tab={tab} told={told[tab]} isActive={tab === shown} onDrawn={noteFirst} />
        ))}
      </View>
      {isKeyboardUp ? null : <CustomTabBar activeTab={shown} onPress={showTab} insets={insets} isDark={isDark} />}
      <PageBoundary name="pet" visible={isActive}>
        <PetHost activeTab={settled} />
      </PageBoundary>
      <PageBoundary name="pages" visible={isActive}>
        <PageHost />
      </PageBoundary>
      <PageBoundary name="programme" visible={isActive}>
        <CbtiHost isTalking={shown === "companion"} />
      </PageBoundary>
      <PageBoundary name="voice consent" visible={isActive}>
        <VoiceConsentPromptHost />
      </PageBoundary>
      <PageBoundary name="safety card" visible={isActive}>
        <SafetyCardHost isTalking={shown === "companion"} />
      </PageBoundary>
      <ToastOverlay />
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1, backgroundColor: Colors.bg.deep },
  dark: { backgroundColor: NightColors.background },
  screens: { flex: 1 },
});
