import { useState } from "react";
import { StyleSheet } from "react-native";
import { helpAtHand } from "@/features/talk/chat/routing/howThingsStand";
import { AppText, Colors, Pressable, Spacing, Typography, useLive } from "@/ui";
import { CompanionSafetyAlert } from "./CompanionSafetyAlert";

/**
 * For two hours after an alarm, whatever became of its card: one quiet line under which the way to help is found again. It
 * says nothing to whoever looks over a shoulder.
 */
export function HelpAtHand({ answer }: { answer?: string }) {
  const reason = useLive(() => helpAtHand()?.reason);
  const [isOpen, setOpen] = useState(false);
  const card = reason ? helpAtHand() : null;
  if (!card) return null;
  if (isOpen)
    return <CompanionSafetyAlert assessment={card} answer={answer} opensWhole onDismiss={() => setOpen(false)} />;
  return (
    <Pressable role="button" onPress={() => setOpen(true)} style={styles.line}>
      <AppText style={styles.label}>求助方式</AppText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  line: { alignSelf: "center", justifyContent: "center", minHeight: 44, paddingHorizontal: Spacing.lg },
  label: { ...Typography.styles.caption, color: Colors.text.secondary },
});
