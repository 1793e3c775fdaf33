/*
 * Lays a centred line of text over the scene, at a height the caller gives, without catching
 * touches.
 */
import { type LayoutChangeEvent, StyleSheet, View } from "react-native";
import { Colors, Radius, Spacing, Typography } from "@/ui";
import { GLASS } from "./gardenStyles";
import { Phrases } from "./Phrases";

interface Props {
  text: string;
  /** From the screen's upper edge. */
  top: number;
  /**
   * Measures the full-width strip, not the chip inside it; the height is that of the chip.
   */
  onLayout?: (event: LayoutChangeEvent) => void;
}

/** A line over the scene. */
export const GardenChip = ({ text, top, onLayout }: Props) => (
  <View onLayout={onLayout} style={[styles.place, { top }]}>
    <View style={styles.chip}>
      <Phrases text={text} isCentred style={styles.text} />
    </View>
  </View>
);

/**
 * The chip's maxWidth is a share of the strip: 336 at most on one 400 wide.
 */
const styles = StyleSheet.create({
  place: { position: "absolute", left: 0, right: 0, zIndex: 20, alignItems: "center", pointerEvents: "none" },
  chip: {
    maxWidth: "84%",
    paddingHorizontal: Spacing.md,
    paddingVertical: 6,
    borderRadius: Radius.card,
    backgroundColor: GLASS,
  },
  text: { ...Typography.styles.secondary, color: Colors.text.primary, textAlign: "center" },
});
