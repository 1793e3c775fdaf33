import { useEffect, useState } from "react";
import { Modal } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { UserContextProfileScreen } from "@/features/mind/insights/ui/UserContextProfileScreen";
import { AccountSettingsScreen } from "@/features/user/account/AccountSettingsScreen";
import type { UserProfile } from "@/features/user/profile/types";
import { ToastOverlay } from "@/ui";
import { AboutSettingsScreen } from "./AboutSettingsScreen";
import { PrivacySettingsScreen } from "./PrivacySettingsScreen";
import { ProfileSettingsScreen } from "./ProfileSettingsScreen";
import { ReadingSettingsScreen } from "./ReadingSettingsScreen";
import { SettingsHubScreen, type SettingsRoute } from "./SettingsHubScreen";
import { VelmoSettingsScreen } from "./VelmoSettingsScreen";

interface Props {
  visible: boolean;
  onClose: () => void;
  profile: UserProfile;
  onSaveProfile: (profile: UserProfile) => void;
  onOpenMemory: () => void;
  onShowToast?: (message: string) => void;
}

export function SettingsStack(props: Props) {
  const { visible, onClose, profile, onSaveProfile, onOpenMemory, onShowToast } = props;
  const [route, setRoute] = useState<SettingsRoute>("hub");
  const toHub = () => setRoute("hub");

  useEffect(() => {
    if (!visible) setRoute("hub");
  }, [visible]);

  function close() {
    toHub();
    onClose();
  }

  function page() {
    switch (route) {
      case "hub":
        return <SettingsHubScreen profile={profile} onClose={close} onNavigate={setRoute} />;
      case "profile":
        return (
          <ProfileSettingsScreen
            profile={profile}
            onBack={toHub}
            onSave={(next) => {
              onSaveProfile(next);
              onShowToast?.("个人资料已更新");
            }}
          />
        );
      case "reading":
        return <ReadingSettingsScreen onBack={toHub} />;
      case "privacy":
        return <PrivacySettingsScreen onBack={toHub} />;
      case "account":
        return <AccountSettingsScreen onBack={toHub} />;
      case "velmo":
        return (
          <VelmoSettingsScreen
            onBack={toHub}
            onOpenMemory={() => {
              close();
              onOpenMemory();
            }}
            onOpenUserContext={() => setRoute("userContext")}
          />
        );
      case "userContext":
        return <UserContextProfileScreen profile={profile} onBack={() => setRoute("velmo")} />;
      case "about":
        return <AboutSettingsScreen onBack={toHub} />;
    }
  }

  return (
    <Modal
      visible={visible}
      animationType="slide"
      statusBarTranslucent
      onRequestClose={route === "reading" ? toHub : close}
    >
      <SafeAreaProvider>
        {page()}
        <ToastOverlay />
      </SafeAreaProvider>
    </Modal>
  );
}
