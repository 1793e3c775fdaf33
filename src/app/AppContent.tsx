import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { SafeAreaView, useSafeAreaInsets } from "react-native-safe-area-context";
import { isWebPreview } from "@/core/buildSettings";
import { pauseForegroundSpeech } from "@/features/sound/voice/speechOrchestrator";
import { VoiceConsentPromptHost } from "@/features/sound/voice/VoiceConsentPromptHost";
import { cancelVoiceCapture } from "@/features/sound/voice/voiceRecorder";
import { CompanionScreen } from "@/features/talk/companion/CompanionScreen";
import { refreshRemoteUserProfile } from "@/features/user/account/accountProfile";
import { resumeMemorySync } from "@/features/user/sync/syncService";
import { subscribeAppState } from "@/platform/appState";
import { animateWithKeyboard, subscribeKeyboard } from "@/platform/keyboard";
import { Colors, showToast, ToastOverlay } from "@/ui";
import { AnimatedScreen } from "./AnimatedScreen";
import { startApp } from "./bootstrap";
import { CustomTabBar } from "./CustomTabBar";
import { Overlays, useOverlays } from "./overlays";
import type { ShellTab } from "./shellTypes";
import { TabScreen } from "./TabScreen";
import { useAccountRecords } from "./useAccountRecords";
import { useShellNavigation } from "./useShellNavigation";
import { WebPreviewBanner } from "./webPreview";

/** All of them stay mounted; the report has no tab. */
const SCREENS: readonly ShellTab[] = ["首页", "设备", "报告", "Velmo", "发现", "推荐"];

function useKeyboardUp(): boolean {
  const [isUp, setUp] = useState(false);
  useEffect(
    () =>
      subscribeKeyboard((place) => {
        animateWithKeyboard();
        setUp(place !== null);
      }),
    [],
  );
  return isUp;
}

/** What a mounted shell starts, and how it follows the app to and from the foreground. */
function useRunningApp(): void {
  useEffect(() => {
    startApp();
    void refreshRemoteUserProfile().catch(() => undefined);
    if (isWebPreview) return;
    // TODO(devices): check the device link and fetch the night
    return subscribeAppState((isActive) => {
      if (isActive) return void resumeMemorySync().catch(() => undefined);
      pauseForegroundSpeech();
      void cancelVoiceCapture().catch(() => undefined);
    });
  }, []);
}

export function AppContent() {
  const insets = useSafeAreaInsets();
  const overlays = useOverlays();
  const account = useAccountRecords(overlays.setQuestionnaireOpen);
  const navigation = useShellNavigation({ scopeKey: account.scopeKey, setHistoryOpen: overlays.setHistoryOpen });
  const isKeyboardUp = useKeyboardUp();
  useRunningApp();

  return (
    <SafeAreaView edges={["top"]} style={styles.root}>
      <WebPreviewBanner />
      <View style={styles.screens}>
        {SCREENS.map((tab) => (
          <AnimatedScreen key={tab} isActive={tab === navigation.activeTab}>
            {tab === "Velmo" ? (
              <CompanionScreen
                key={account.personKey}
                profile={account.profile}
                sleepPersona={account.persona}
                isActive={navigation.activeTab === "Velmo"}
                onOpenDevices={() => navigation.setActiveTab("设备")}
                onOpenShop={() => navigation.setActiveTab("推荐")}
                onShowToast={showToast}
              />
            ) : (
              <TabScreen
                tab={tab}
                profile={account.profile}
                onOpenSettings={overlays.openSettings}
                onOpenSleepEntry={overlays.openSleepEntry}
                onOpenCheckIn={overlays.openCheckIn}
              />
            )}
          </AnimatedScreen>
        ))}
      </View>
      {isKeyboardUp ? null : (
        <CustomTabBar activeTab={navigation.activeTab} onPress={navigation.setActiveTab} insets={insets} />
      )}
      <Overlays overlays={overlays} account={account} />
      <VoiceConsentPromptHost />
      <ToastOverlay />
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1, backgroundColor: Colors.bg.deep },
  screens: { flex: 1 },
});
