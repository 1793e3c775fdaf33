/*
 * Holds the open flags of the sheets above the screens, and draws those sheets. The result of
 * `useOverlays` is handed to `Overlays` together with the account's records, so one owner can open
 * a sheet from elsewhere while the sheet closes itself through the same object. What a sheet hands
 * back is stored here too, after a check that the account it was drawn for is still the current
 * one.
 */
import { useState } from "react";
import { isWebPreview } from "@/core/buildSettings";
import { VelmoMemoryScreen } from "@/features/mind/memory/ui/VelmoMemoryScreen";
import { MorningCheckInSheet } from "@/features/nights/sleep/MorningCheckInSheet";
import SleepEntryScreen from "@/features/nights/sleep/SleepEntryScreen";
import { SettingsStack } from "@/features/pages/settings/SettingsStack";
import { isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { markQuestionnaireSkipped, saveSleepPersona } from "@/features/user/profile/personaStore";
import { saveUserProfile } from "@/features/user/profile/profileStore";
import SleepPersonaQuestionnaire from "@/features/user/profile/SleepPersonaQuestionnaire";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { showToast } from "@/ui";
import type { useAccountRecords } from "./useAccountRecords";

type Account = ReturnType<typeof useAccountRecords>;

/** Which sheets stand above the screens. */
// TODO(every feature with a sheet): its flag here and its row in `Overlays`
export function useOverlays() {
  const [isSettingsOpen, setSettingsOpen] = useState(false);
  const [isQuestionnaireOpen, setQuestionnaireOpen] = useState(false);
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  const [isSleepEntryOpen, setSleepEntryOpen] = useState(false);
  const [isCheckInOpen, setCheckInOpen] = useState(false);
  const [isMemoryOpen, setMemoryOpen] = useState(false);
  // React keeps what the initializer returns, so this setter stays the same function through all
  // renders, unlike the small openers below. In a web preview a wanted `true` becomes `false`, and
  // the questionnaire stays shut.
  const [setWantedQuestionnaire] = useState(
    () => (isWanted: boolean) => setQuestionnaireOpen(isWanted && !isWebPreview),
  );
  return {
    isSettingsOpen,
    openSettings: () => setSettingsOpen(true),
    closeSettings: () => setSettingsOpen(false),
    isQuestionnaireOpen,
    setQuestionnaireOpen: setWantedQuestionnaire,
    isHistoryOpen,
    setHistoryOpen,
    isSleepEntryOpen,
    openSleepEntry: () => setSleepEntryOpen(true),
    closeSleepEntry: () => setSleepEntryOpen(false),
    isCheckInOpen,
    openCheckIn: () => setCheckInOpen(true),
    closeCheckIn: () => setCheckInOpen(false),
    isMemoryOpen,
    openMemory: () => setMemoryOpen(true),
    closeMemory: () => setMemoryOpen(false),
  };
}

/**
 * The sheets stay mounted and are told by `visible` whether to show. The memory screen has
 * `scopeKey` as its key, so another account gets a new one without the state of the last.
 */
export function Overlays({ overlays, account }: { overlays: ReturnType<typeof useOverlays>; account: Account }) {
  const { scope, scopeKey, profile, persona, setProfile, setPersona } = account;
  // Compares the scope of the render that made the callback with the one open at the time of the
  // call, so a callback kept from before an account change answers false.
  const isCurrent = () => isSleepInsightScopeCurrent(scope);

  /** Nothing is kept for an account that is gone. */
  function storeProfile(next: UserProfile) {
    if (!isCurrent()) return;
    // The screen changes first and the disk follows. If saving fails, the new profile stays on the
    // screen and a toast tells of it.
    setProfile(next);
    saveUserProfile(next).catch(() => showToast("没有保存成功，请再试一次"));
  }

  async function completeQuestionnaire(answers: SleepPersona) {
    if (!isCurrent()) return;
    // Saved before it is shown: a failure here skips all that follows and ends as the toast in
    // `onComplete`.
    await saveSleepPersona(answers);
    // Asked again, because the account may have changed during the save.
    if (!isCurrent()) return;
    setPersona(answers);
    const { nickname, sleepType, gender } = answers;
    storeProfile({ ...profile, nickname, sleepType, gender });
    showToast("Velmo记住你了");
  }

  async function postponeQuestionnaire() {
    if (!isCurrent()) return;
    // Closes before the write, so the sheet goes away even when the skip can't be stored; that
    // failure reaches the toast in `onSkip`.
    overlays.setQuestionnaireOpen(false);
    await markQuestionnaireSkipped();
  }

  return (
    <>
      <SleepPersonaQuestionnaire
        visible={overlays.isQuestionnaireOpen}
        initial={persona}
        onClose={() => overlays.setQuestionnaireOpen(false)}
        onSkip={() => void postponeQuestionnaire().catch(() => showToast("没有保存成功，请再试一次"))}
        onComplete={(answers) => void completeQuestionnaire(answers).catch(() => showToast("没有保存成功，请再试一次"))}
      />
      <SettingsStack
        visible={overlays.isSettingsOpen}
        onClose={overlays.closeSettings}
        profile={profile}
        onSaveProfile={storeProfile}
        onOpenMemory={overlays.openMemory}
        onShowToast={showToast}
      />
      <VelmoMemoryScreen key={scopeKey} visible={overlays.isMemoryOpen} onClose={overlays.closeMemory} />
      <MorningCheckInSheet
        visible={overlays.isCheckInOpen}
        onClose={overlays.closeCheckIn}
        // TODO(tasks): refresh what the check-in has done
        onSaved={() => showToast("已点亮一格 · 回首页领取梦能量")}
      />
      <SleepEntryScreen visible={overlays.isSleepEntryOpen} onClose={overlays.closeSleepEntry} />
    </>
  );
}
