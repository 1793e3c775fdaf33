/*
 * Draws a consent row that acts as one checkbox, with two document links inside its sentence. It
 * keeps no state: a press calls `onToggle`, and the tick shows once the parent passes the new
 * `checked` back. The links report a document id and leave the opening to the parent.
 */
import { Pressable, StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography } from "@/ui";
import { Check } from "@/ui/lineIcons";
import type { LegalDocumentId } from "./legalDocument";

interface Props {
  checked: boolean;
  onToggle: () => void;
  onOpenDocument: (id: LegalDocumentId) => void;
}

export function LegalConsentCheckbox({ checked, onToggle, onOpenDocument }: Props) {
  // Yields nested text, so a title flows and wraps with the sentence around it.
  const link = (id: LegalDocumentId, title: string) => (
    <AppText
      role="link"
      style={styles.link}
      onPress={(event) => {
        // Reading a document must not tick the box around it.
        event.stopPropagation();
        onOpenDocument(id);
      }}
    >
      {title}
    </AppText>
  );
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      aria-label="我已阅读并同意用户协议和隐私政策"
      onPress={onToggle}
      style={styles.row}
    >
      <View style={[styles.box, checked && styles.ticked]}>
        {checked ? <Check size={13} strokeWidth={3} color={Colors.text.onPrimary} /> : null}
      </View>
      <AppText style={styles.text}>
        我已阅读并同意{link("terms", "《用户协议》")}和{link("privacy", "《隐私政策》")}
      </AppText>
    </Pressable>
  );
}

/**
 * The row is at least 44 high, so the touch area is much larger than the 18-unit box. `flex: 1`
 * makes the text wrap beside the box, and `ticked` comes after `box` in the style list so that its
 * border colour wins.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm, minHeight: 44, paddingVertical: 12 },
  box: {
    width: 18,
    height: 18,
    marginTop: 1,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.4,
    borderRadius: 5,
    // The plain border colour of the theme is next to invisible on so small a box.
    borderColor: Colors.text.muted,
  },
  ticked: { borderColor: Colors.brand.primaryButton, backgroundColor: Colors.brand.primaryButton },
  text: { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body, flex: 1, color: Colors.text.muted },
  link: { color: Colors.brand.primaryLight },
});
