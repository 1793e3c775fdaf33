/*
 * Draws one row with a box to tick and two links to the legal texts. It keeps no state of its own:
 * the parent passes `checked`, and a press just calls `onToggle` or `onOpenDocument`, so the tick
 * changes when the parent renders again.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Pressable, Spacing, Typography } from "@/ui";
import { Check } from "@/ui/lineIcons";
import type { LegalDocumentId } from "./legalDocument";

interface Props {
  checked: boolean;
  onToggle: () => void;
  onOpenDocument: (id: LegalDocumentId) => void;
}

/** The links stand beside the box, not in it: a screen reader takes a box as one thing. */
export function LegalConsentCheckbox({ checked, onToggle, onOpenDocument }: Props) {
  // Both links share `part` with the box, so they line up with it and are as easy to hit.
  const link = (id: LegalDocumentId, title: string) => (
    <Pressable role="link" onPress={() => onOpenDocument(id)} style={styles.part}>
      <AppText style={[styles.text, styles.link]}>{title}</AppText>
    </Pressable>
  );
  // The visible label beside the box stops before the document names, so `aria-label` speaks the
  // full sentence for a screen reader.
  return (
    <View style={styles.row}>
      <Pressable
        role="checkbox"
        aria-checked={checked}
        aria-label="我已阅读并同意用户协议和隐私政策"
        onPress={onToggle}
        style={[styles.part, styles.choice]}
      >
        <View style={[styles.box, checked && styles.ticked]}>
          {checked ? <Check size={13} strokeWidth={3} color={Colors.text.onPrimary} /> : null}
        </View>
        <AppText style={styles.text}>我已阅读并同意</AppText>
      </Pressable>
      {link("terms", "《用户协议》")}
      <AppText style={styles.text}>和</AppText>
      {link("privacy", "《隐私政策》")}
    </View>
  );
}

/**
 * `part` gives a press area at least 44 high around a box of 18. In the style arrays the later
 * entry wins, so `ticked` must follow `box`, and `link` must follow `text`, or their colours are
 * lost.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center" },
  part: { minHeight: 44, justifyContent: "center" },
  choice: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  box: {
    width: 18,
    height: 18,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.4,
    borderRadius: 5,
    // The plain border colour of the theme is next to invisible on so small a box.
    borderColor: Colors.text.muted,
  },
  ticked: { borderColor: Colors.brand.primaryButton, backgroundColor: Colors.brand.primaryButton },
  text: { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body, color: Colors.text.muted },
  link: { color: Colors.brand.primaryLight },
});
