/*
 * Lays a question over the page: a card with an optional picture and subtitle, and two buttons
 * side by side. It keeps no state and does not close itself; both answers go to the caller, who
 * has to set the visibility to false. Pressing the shade, the cancel button or the system's way
 * back all lead to the same cancel call.
 */
import { Image, StyleSheet, View } from "react-native";
import { AppModal, AppText, Borders, Button, Colors, Radius, Shade, Spacing, Typography } from "@/ui";
import type { PlantArt } from "../../art/plantArt";

interface Props {
  visible: boolean;
  title: string;
  /**
   * Left out of the card when empty or absent.
   */
  subtitle?: string;
  /**
   * Undefined may be passed outright, so a caller can hand on the result of a lookup that found no
   * picture; the card then closes up without a gap.
   */
  art?: PlantArt | undefined;
  confirmLabel: string;
  confirmTone?: "primary" | "danger";
  /**
   * Blocks the confirm button alone, so the user can still back out while something is running.
   */
  confirmDisabled?: boolean;
  /**
   * Called on the press itself, with the popup still open.
   */
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before something leaves a bag. */
export function BagActionPopup(props: Props) {
  const { visible, title, subtitle, art, confirmLabel, confirmTone = "primary", onCancel } = props;
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onCancel} aria-label={title}>
      <View style={styles.place}>
        <Shade color="rgba(5,7,16,0.62)" onPress={onCancel} />
        <View style={styles.card}>
          {art ? (
            <Image {...art} aria-hidden resizeMode="contain" resizeMethod="resize" style={styles.picture} />
          ) : null}
          <AppText role="heading" style={styles.title}>
            {title}
          </AppText>
          {subtitle ? <AppText style={styles.subtitle}>{subtitle}</AppText> : null}
          <View style={styles.ways}>
            <Button variant="ghost" label="取消" onPress={onCancel} style={styles.way} />
            <Button
              variant={confirmTone}
              label={confirmLabel}
              disabled={props.confirmDisabled ?? false}
              onPress={props.onConfirm}
              style={styles.way}
            />
          </View>
        </View>
      </View>
    </AppModal>
  );
}

/**
 * The card fills a narrow screen up to the padding and stops growing at 320. It centres its
 * children, so the row of buttons has to stretch itself before its two halves can share the full
 * width.
 */
const styles = StyleSheet.create({
  place: { flex: 1, alignItems: "center", justifyContent: "center", padding: Spacing.lg },
  card: {
    width: "100%",
    maxWidth: 320,
    alignItems: "center",
    gap: Spacing.sm,
    padding: Spacing.xl,
    borderRadius: Radius.modal,
    ...Borders.card,
    backgroundColor: Colors.bg.card2,
  },
  picture: { width: 84, height: 84 },
  title: { ...Typography.styles.cardTitle, color: Colors.text.primary, textAlign: "center" },
  subtitle: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
  ways: { alignSelf: "stretch", flexDirection: "row", gap: Spacing.sm, marginTop: Spacing.sm },
  way: { flex: 1 },
});
