import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import {
  closeDanger,
  dangerShownIn,
  followTalk,
  loadLastAlarm,
  subscribeDanger,
} from "@/features/talk/chat/routing/alarmCard";
import { AppModal, Layout, Spacing } from "@/ui";
import { hasOpenLayer } from "@/ui/layers";
import { CompanionSafetyAlert } from "./CompanionSafetyAlert";

const dangerInWindow = () => dangerShownIn("window");

/**
 * Shows the safety card above whatever is open, wherever the danger was heard; closed, it gives back what lies beneath. In
 * the conversation the card is a part of that. Stands once in the shell, and above what stands in its place.
 */
export function SafetyCardHost({ isTalking }: { isTalking: boolean }) {
  const { top, bottom } = useSafeAreaInsets();
  const danger = useSyncExternalStore(subscribeDanger, dangerInWindow, dangerInWindow);
  // The card stays while its window fades.
  const [shown, setShown] = useState(danger);
  if (danger && danger !== shown) setShown(danger);
  const isTalkSeen = useEffectEvent(() => isTalking && !hasOpenLayer());
  useEffect(() => followTalk(() => isTalkSeen()), []);
  useEffect(() => void loadLastAlarm(), []);
  return (
    <AppModal
      visible={danger !== null}
      isGrave
      transparent
      animationType="fade"
      onRequestClose={closeDanger}
      aria-label="安全提示"
    >
      <ScrollView
        style={styles.shade}
        contentContainerStyle={[styles.content, { paddingTop: top + Spacing.lg, paddingBottom: bottom + Spacing.lg }]}
      >
        {shown ? <CompanionSafetyAlert assessment={shown} onDismiss={closeDanger} /> : null}
      </ScrollView>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  shade: { flex: 1, backgroundColor: "rgba(0,0,0,0.8)" },
  content: { ...Layout.column, flexGrow: 1, justifyContent: "center" },
});
