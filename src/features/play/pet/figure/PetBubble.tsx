/*
 * Draws the speech bubble next to the floating pet and fades it in. The row spans the field
 * between its margins, and rowStyle sets its height above or below her. Inside it, two growing
 * spacers share the free width and so push the bubble towards her. Touches pass through the empty
 * parts of the row, and the bubble itself takes them only once it has settled.
 */
import { useEffect, useState } from "react";
import { Animated, StyleSheet, View, type ViewStyle } from "react-native";
import type { PeekCorner } from "@/features/mind/velmo/persona/petConfig";
import {
  AppText,
  Borders,
  Colors,
  LiveText,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useReadingWindow,
  useSettled,
} from "@/ui";
import { type Field, HALF, PET, type Place } from "./places";

/** Between the bubble and the window's sides. */
const MARGIN = 12;
const GAP = 6;
const TAIL = 5;

interface Props {
  text: string;
  hint: string;
  /** Where Velmo is. */
  place: Place;
  corner: PeekCorner | null;
  field: Field;
  onPress: () => void;
}

/**
 * A peek from the top or bottom settles the side. Otherwise the bubble goes below her only in the
 * upper 30% of the usable height. With a height of 800 and insets of 50, the limit is 0.3 * 700 =
 * 210: at y 300 she is 250 down, so it goes above.
 */
const isAbove = ({ place: { y }, corner, field }: Props): boolean =>
  corner === "bottom" || (corner !== "top" && y - field.top > 0.3 * (field.height - field.top - field.bottom));

/** Beside her face and never over it, on the side that has room for a long line in large print. */
function rowStyle(props: Props): ViewStyle {
  const { place, corner, field } = props;
  const isAtSide = corner === "left" || corner === "right";
  const sides = { left: MARGIN, right: corner === "right" ? HALF + 6 + GAP : MARGIN };
  // "bottom" counts from the field's lower edge, so height minus y is the level of her top, and
  // GAP lifts the bubble off it.
  if (isAbove(props)) return { ...sides, bottom: field.height - place.y + (isAtSide ? -PET + MARGIN : GAP) };
  return { ...sides, top: place.y + (corner === "top" ? HALF : PET) + GAP };
}

/** What she says. It leans towards her as far as the window lets it, and stays whole inside. */
export function PetBubble(props: Props) {
  const { text, hint, place, corner, field, onPress } = props;
  const { readingScale } = useReadingWindow();
  const [shown] = useState(() => new Animated.Value(0));
  /** Until then a tap is for what she covers. */
  const isSettled = useSettled();
  // The value is made once and kept in state, so the fade runs on mount and not again when the
  // text changes.
  useEffect(() => {
    Animated.timing(shown, { toValue: 1, duration: 200, useNativeDriver: true }).start();
  }, [shown]);

  const room = field.width - 2 * MARGIN;
  // Her middle as a fraction of the room. In a field 400 wide the room is 376; a middle at 200
  // gives 188 / 376 = 0.5, and the spacers grow alike.
  const middle = (place.x + PET / 2 - MARGIN) / room;
  // She can stand closer to the edge than the margin, which would give a share below 0 or above 1
  // and a negative flexGrow.
  const share = corner === "left" ? 0 : corner === "right" ? 1 : Math.max(0, Math.min(1, middle));
  // Stays between 10% and 90% of the bubble's width, away from its rounded corners.
  const tail = { left: `${100 * Math.max(0.1, Math.min(0.9, share))}%` } as const;
  return (
    <Animated.View style={[styles.row, rowStyle(props), { opacity: shown }]}>
      <View style={{ flexGrow: share }} />
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={onPress}
        style={[
          styles.bubble,
          corner ? styles.peek : styles.normal,
          { maxWidth: 220 * Math.max(1, readingScale) },
          !isSettled && styles.untouched,
        ]}
      >
        <AppText style={styles.text}>
          <LiveText keepsClauses>{text}</LiveText>
          <AppText style={styles.hint}>{`\n${hint}`}</AppText>
        </AppText>
        {corner ? null : <View style={[styles.tail, isAbove(props) ? styles.below : styles.above, tail]} />}
      </Pressable>
      <View style={{ flexGrow: 1 - share }} />
    </Animated.View>
  );
}

/**
 * The tail is a triangle made of borders: the sides are transparent and one edge has the card's
 * colour. Its negative margin centres the base on the percentage given.
 */
const styles = StyleSheet.create({
  row: { position: "absolute", flexDirection: "row", pointerEvents: "box-none" },
  bubble: {
    flexShrink: 1,
    minWidth: 120,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.input,
    ...Borders.cardAccent,
  },
  normal: { backgroundColor: Colors.bg.card },
  peek: { backgroundColor: "rgba(20,25,43,0.92)" },
  untouched: { pointerEvents: "none" },
  text: { ...Typography.styles.caption, textAlign: "center", color: Colors.text.secondary },
  hint: { color: Colors.brand.primaryLight },
  tail: {
    position: "absolute",
    marginLeft: -TAIL,
    borderLeftWidth: TAIL,
    borderRightWidth: TAIL,
    borderLeftColor: "transparent",
    borderRightColor: "transparent",
  },
  below: { top: "100%", borderTopWidth: TAIL, borderTopColor: Colors.bg.card },
  above: { bottom: "100%", borderBottomWidth: TAIL, borderBottomColor: Colors.bg.card },
});
