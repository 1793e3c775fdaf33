import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { isInMainland } from "@/core/emergencyCall";
import { needsFirefighters } from "@/features/talk/chat/routing/alarmCard";
import { getCompanionSafetyCopy } from "@/features/talk/safety/safetyCopy";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { alert } from "@/platform/alert";
import { dismissKeyboard } from "@/platform/keyboard";
import { openLink } from "@/platform/links";
import {
  AppText,
  Colors,
  hideToast,
  LiveText,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useLive,
  useReadingWindow,
  useScreenShown,
} from "@/ui";
import { useKeyboardHeight } from "@/ui/sheetHooks";
import { useIsCramped } from "./chat/useCompanionKeyboard";

interface Props {
  assessment: CompanionSafetyAssessment;
  /** Velmo's newest words, where they stand below the card. */
  answer?: string;
  /** The user asked for all that the card says, and has read those words. */
  opensWhole?: boolean;
  onDismiss: () => void;
}

/** With less height for its letters, a screen has no room for both the card's advice and Velmo's words. */
const ROOM_FOR_BOTH = 590;

async function dial(number: string) {
  if (await openLink(`tel:${number}`)) return;
  alert("无法打开拨号界面", `请用电话应用拨打 ${number}，或请身边的人帮忙拨打。`);
}

/** The card that stands above everything while somebody may be in danger. */
export function CompanionSafetyAlert({ assessment, answer, opensWhole = false, onDismiss }: Props) {
  // On a small phone keyboard and toast would cover the way to help.
  useEffect(() => {
    dismissKeyboard();
    hideToast();
  }, []);
  // Who answers the card's question must see what he writes.
  const keyboardHeight = useKeyboardHeight(useScreenShown());
  const isShort = keyboardHeight > 0;
  const isCramped = useIsCramped(keyboardHeight);
  const { height, readingScale } = useReadingWindow();
  // What she has said still stands there while he says something himself.
  const [said, setSaid] = useState(answer);
  if (answer && answer !== said) setSaid(answer);
  const [readBefore, setReadBefore] = useState(opensWhole ? answer : undefined);
  // She says what the danger is and what comes first, the card only what fits all of them.
  const givesWay = said !== readBefore && height / readingScale < ROOM_FOR_BOTH;
  const showAnswer = useEffectEvent(() => {
    if (isCramped) dismissKeyboard();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of her answers must be seen
  useEffect(() => showAnswer(), [said]);
  const isMainland = isInMainland();
  const isForFirefighters = useLive(needsFirefighters) && assessment.reason === "acute_symptom";
  const number = isForFirefighters ? "119" : assessment.reason === "violence" ? "110" : "120";
  const { title, body, question } = getCompanionSafetyCopy(assessment, isMainland, isForFirefighters);
  return (
    <View style={styles.card} testID="companion-safety-alert">
      <LiveText urgent more={body} style={styles.title}>
        {title}
      </LiveText>
      {givesWay || (isShort && (isMainland || question)) ? null : <AppText style={styles.body}>{body}</AppText>}
      {question ? <AppText style={styles.body}>{question}</AppText> : null}
      <View style={styles.actions}>
        {isMainland ? (
          <Pressable role="button" onPress={() => dial(number)} style={[styles.button, styles.dial]}>
            <AppText style={styles.dialLabel}>{`打开拨号 · 中国大陆 ${number}`}</AppText>
          </Pressable>
        ) : null}
        {isShort ? null : (
          <Pressable role="button" onPress={onDismiss} style={styles.button}>
            <AppText style={styles.dismissLabel}>关闭提示</AppText>
          </Pressable>
        )}
        {givesWay && !isShort ? (
          <Pressable role="button" onPress={() => setReadBefore(said)} style={styles.button}>
            <AppText style={styles.dismissLabel}>求助方式</AppText>
          </Pressable>
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: Spacing.sm,
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.sm,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    borderWidth: 1,
    borderColor: Colors.semantic.error,
    backgroundColor: Colors.bg.card,
  },
  title: { ...Typography.styles.sectionTitle, color: Colors.semantic.error },
  body: { ...Typography.styles.body, color: Colors.text.primary },
  actions: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm, marginTop: Spacing.xs },
  button: { justifyContent: "center", minHeight: 44, paddingHorizontal: Spacing.lg, borderRadius: 11 },
  dial: { backgroundColor: Colors.semantic.error },
  dialLabel: { ...Typography.styles.action, color: "#2A0B0B" },
  dismissLabel: { ...Typography.styles.action, color: Colors.text.secondary },
});
