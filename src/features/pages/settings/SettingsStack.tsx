/*
 * Holds the whole settings area in one modal and decides which page it shows. A single route value
 * does the navigation: the hub sets it, the pages set it back, and two extra states cover an open
 * legal document and the consent sheet. Profile, consent and history state are read here and
 * handed down. The component can stay mounted while hidden, so its navigation state is reset
 * whenever it is not visible.
 */
import { useEffect, useState } from "react";
import { useStored } from "@/core/useStored";
import { UserContextProfileScreen } from "@/features/mind/insights/ui/UserContextProfileScreen";
import { sleepHistoryCloudPaused } from "@/features/nights/sleep/historyBoundary";
import { listUnclaimedTasks } from "@/features/play/tasks";
import { AccountSettingsScreen } from "@/features/user/account/AccountSettingsScreen";
import { privacyConsent } from "@/features/user/consent/consentStore";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import LegalDocumentScreen from "@/features/user/legal/LegalDocumentScreen";
import type { LegalDocumentId } from "@/features/user/legal/legalDocument";
import { saveUserProfile, userProfile } from "@/features/user/profile/profileStore";
import type { UserProfile } from "@/features/user/profile/types";
import { AppModal, openPage, type PageProps, showToast, useLive } from "@/ui";
import { AboutSettingsScreen } from "./AboutSettingsScreen";
import { DataManagementScreen } from "./DataManagementScreen";
import { NotificationSettingsScreen } from "./NotificationSettingsScreen";
import { PrivacySettingsScreen } from "./PrivacySettingsScreen";
import { ProfileSettingsScreen } from "./ProfileSettingsScreen";
import { ReadingSettingsScreen } from "./ReadingSettingsScreen";
import { SettingsHubScreen, type SettingsRoute } from "./SettingsHubScreen";
import { VelmoSettingsScreen } from "./VelmoSettingsScreen";
import { VoiceCompanionSettingsScreen } from "./VoiceCompanionSettingsScreen";

/**
 * The profile page has already gone back when this settles, so a toast is what tells the user how
 * it ended. Both outcomes are handled, so a failed save leaves no unhandled rejection.
 */
const saveProfile = (profile: UserProfile) =>
  void saveUserProfile(profile).then(
    () => showToast("个人资料已更新"),
    () => showToast("没有保存成功，请再试一次"),
  );

export default function SettingsStack({ visible, onClose }: PageProps<"settings">) {
  const profile = useStored(userProfile);
  // Selects just the health sync consent, the one part of the stored consent used here.
  const isCloudAllowed = useStored(privacyConsent, ({ cloudHealthSync }) => cloudHealthSync);
  const isHistoryPaused = useLive(sleepHistoryCloudPaused);
  const [isConsentOpen, setConsentOpen] = useState(false);
  const [route, setRoute] = useState<SettingsRoute>("hub");
  // Belongs to the privacy route: a document takes the place of that page while this is set.
  const [openDocument, setOpenDocument] = useState<LegalDocumentId | null>(null);
  const toHub = () => setRoute("hub");
  const closeDocument = () => setOpenDocument(null);

  // The settings open on their hub again.
  useEffect(() => {
    // Resetting on hide rather than on show means the next opening starts on the hub without a
    // flash of the page left last time.
    if (visible) return;
    setRoute("hub");
    setOpenDocument(null);
    setConsentOpen(false);
  }, [visible]);

  function page() {
    // Builds only the current page, so leaving a page unmounts it and its local state, such as
    // unsaved profile edits, is lost.
    switch (route) {
      case "hub":
        return <SettingsHubScreen profile={profile} onClose={onClose} onNavigate={setRoute} />;
      case "profile":
        return <ProfileSettingsScreen profile={profile} onBack={toHub} onSave={saveProfile} />;
      case "reading":
        return <ReadingSettingsScreen onBack={toHub} />;
      case "notifications":
        return <NotificationSettingsScreen onBack={toHub} />;
      case "privacy":
        // A document can open another one through the same setter. Only the latest is remembered,
        // so closing it leads to the privacy page and not to the document before it.
        return openDocument ? (
          <LegalDocumentScreen docId={openDocument} onClose={closeDocument} onOpenDocument={setOpenDocument} />
        ) : (
          <PrivacySettingsScreen onBack={toHub} onOpenDocument={setOpenDocument} />
        );
      // Consent is looked at first: without it the cloud copy is "none", even if the history is
      // paused as well. With consent and a pause it is "paused", and opening it leads to the data
      // page. In the two other cases, "none" and "kept", it opens the consent sheet, which is
      // mounted beside the account page only.
      case "account":
        return (
          <>
            <AccountSettingsScreen
              onBack={toHub}
              listUnclaimed={listUnclaimedTasks}
              cloudCopy={!isCloudAllowed ? "none" : isHistoryPaused ? "paused" : "kept"}
              onOpenCloudCopy={() => (isCloudAllowed && isHistoryPaused ? setRoute("data") : setConsentOpen(true))}
            />
            <PrivacyConsentSheet
              visible={isConsentOpen}
              flow="settings"
              onClose={() => setConsentOpen(false)}
              onComplete={() => setConsentOpen(false)}
            />
          </>
        );
      case "voiceCompanion":
        return <VoiceCompanionSettingsScreen onBack={toHub} />;
      case "data":
        return <DataManagementScreen onBack={toHub} />;
      case "velmo":
        return (
          <VelmoSettingsScreen
            onBack={toHub}
            onOpenMemory={() => {
              // The settings close first, so that the memory page does not open while they are
              // still up.
              onClose();
              openPage("memory");
            }}
            onOpenUserContext={() => setRoute("userContext")}
          />
        );
      case "userContext":
        // Goes back to the "velmo" page it was opened from, not to the hub.
        return <UserContextProfileScreen profile={profile} onBack={() => setRoute("velmo")} />;
      case "about":
        return <AboutSettingsScreen onBack={toHub} />;
    }
  }

  // What the system's back request does, by priority: close an open document, else return from the
  // reading page to the hub, else close the settings altogether. The pages' own back buttons do
  // not pass through here.
  const goBack = openDocument ? closeDocument : route === "reading" ? toHub : onClose;
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={goBack}>
      {page()}
    </AppModal>
  );
}
