import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { hasCheckedInToday } from "@/features/mind/notices/gapRecall";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { resolveNightSchoolEntryDecision } from "@/features/play/nightSchool/entry";
import { AppModal, BusyRow, Colors, Layout, openPage, type PageProps, Spacing } from "@/ui";
import { EveningHeader } from "./EveningHeader";
import { TonightsQuest } from "./quests/TonightsQuest";
import { TonightsClass } from "./TonightsClass";
import { useEvening } from "./useEvening";

/** True once one may come in. In the morning the check-in stands behind this door: it tells what became of the prophecy. */
function useDoor(visible: boolean, onClose: () => void): boolean {
  const [isOpen, setOpen] = useState(false);
  const enter = useEffectEvent(async () => {
    const { phase } = await resolveNightSchoolEntryDecision();
    if (phase !== "reveal_pending") return setOpen(true);
    await loadSleepNights();
    onClose();
    // Saved again, an empty check-in would take the place of the morning's.
    if (hasCheckedInToday()) openPage("report");
    else openPage("checkIn");
  });
  useEffect(() => {
    if (!visible) return;
    void enter();
    return () => setOpen(false);
  }, [visible]);
  return visible && isOpen;
}

/** The evening class, or the dream quest in its place. */
export default function NightSchoolPage({ visible: isWanted, onClose }: PageProps<"nightSchool">) {
  const insets = useSafeAreaInsets();
  const visible = useDoor(isWanted, onClose);
  const evening = useEvening(visible);
  /** The night's monitor would take the class its voice, so it opens afterwards. */
  const [wantsMonitor, setWantsMonitor] = useState(false);
  function close() {
    onClose();
    if (wantsMonitor) openPage("sleepMonitor");
    setWantsMonitor(false);
  }
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={close} aria-label="Velmo夜校">
      <View style={[styles.page, { paddingTop: insets.top }]}>
        {evening?.quest ? <TonightsQuest key={evening.key} evening={evening} onClose={close} /> : null}
        {evening && !evening.quest ? (
          <TonightsClass
            key={evening.key}
            evening={evening}
            wantsMonitor={wantsMonitor}
            onWantMonitor={() => setWantsMonitor(true)}
            onClose={close}
          />
        ) : null}
        {visible && !evening ? (
          <>
            <EveningHeader host="主持人 · Velmo" title="Velmo夜校" hint="今晚" onClose={close} />
            <BusyRow text="Velmo在准备今晚的课堂…" style={styles.waiting} />
          </>
        ) : null}
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  waiting: { flex: 1, justifyContent: "center", padding: Spacing.xl, ...Layout.column },
});
