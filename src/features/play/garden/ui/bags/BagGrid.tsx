/*
 * Lays out the places of a bag in rows of four and draws a single place. Grid and cell work out
 * the side from the window's width through the same hook, so they agree without passing it along,
 * and both follow when the window changes. A cell becomes a button when it has something to press,
 * otherwise it is a plain box.
 */
import type { ReactNode } from "react";
import { Image, StyleSheet, useWindowDimensions, View } from "react-native";
import { AppText, Colors, choiceState, Pressable, Radius, Spacing, Typography } from "@/ui";
import type { PlantArt } from "../../art/plantArt";

/**
 * Exported so that a panel can fill up its last row with empty cells.
 */
export const COLUMNS = 4;
/**
 * Used in the arithmetic and in the grid's style; the two must match or the rows break elsewhere.
 */
const GAP = 8;
const WIDEST = 420;

const useCellSide = (): number => {
  const { width } = useWindowDimensions();
  // Takes the margins, the paddings and three gaps off the width and splits the rest in four. From
  // a window of 444 on, the cap of 420 holds and cells stop growing. Rounding down keeps whole
  // sizes that still fit.
  return Math.floor((Math.min(width - 24, WIDEST) - 2 * Spacing.lg - (COLUMNS - 1) * GAP) / COLUMNS);
};

/** Four in a row; what is left over begins the next one. */
export function BagGrid({ children }: { children: ReactNode }) {
  // Exactly four cells and three gaps: a side of 80 gives 4 × 80 + 3 × 8 = 344, so the fifth cell
  // has to wrap.
  const width = COLUMNS * useCellSide() + (COLUMNS - 1) * GAP;
  return <View style={[styles.grid, { width }]}>{children}</View>;
}

interface Props {
  /** Nothing lies there. */
  isEmpty?: boolean;
  art?: PlantArt | undefined;
  name?: string;
  /**
   * Being defined, even as a dash, makes the cell 18 taller and lets a missing picture show the
   * word for empty.
   */
  note?: string;
  /**
   * A zero still gets its badge but is dropped from the spoken label.
   */
  count?: number;
  isSelected?: boolean;
  onPress?: () => void;
}

/** One place in a bag. */
export function BagCell({ isEmpty = false, art, name, note, count, isSelected = false, onPress }: Props) {
  const side = useCellSide();
  const size = { width: side, minHeight: note === undefined ? side : side + 18 };
  const content = (
    <>
      {art ? (
        <Image {...art} aria-hidden resizeMode="contain" resizeMethod="resize" style={styles.picture} />
      ) : note === undefined ? null : (
        <AppText style={styles.none}>空</AppText>
      )}
      {name ? (
        <AppText numberOfLines={1} style={styles.name}>
          {name}
        </AppText>
      ) : null}
      {note === undefined ? null : <AppText style={styles.note}>{note}</AppText>}
      {count === undefined ? null : (
        <View style={styles.badge}>
          <AppText style={styles.count}>{count}</AppText>
        </View>
      )}
    </>
  );
  // Emptiness wins over a press handler, so an empty place is neither pressable nor announced as a
  // button.
  if (isEmpty || !onPress) return <View style={[styles.cell, size]}>{content}</View>;
  return (
    <Pressable
      role="button"
      aria-label={[name, note, count && `${count} 颗`].filter(Boolean).join("，")}
      {...choiceState(isSelected)}
      onPress={onPress}
      style={({ pressed }) => [
        styles.cell,
        styles.filled,
        size,
        isSelected && styles.selected,
        pressed && styles.pressed,
      ]}
    >
      {content}
    </Pressable>
  );
}

/**
 * The transparent border keeps its width in an unselected cell, so selecting one changes a colour
 * and moves nothing. The word for empty has a line height of 44, like the picture, which keeps
 * both kinds of cell aligned.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: GAP, alignSelf: "center" },
  cell: {
    alignItems: "center",
    justifyContent: "center",
    paddingVertical: 4,
    borderRadius: Radius.input,
    borderWidth: 1,
    borderColor: "transparent",
    backgroundColor: "rgba(11,14,26,0.22)",
  },
  filled: { backgroundColor: "#14192B" },
  selected: { borderColor: Colors.brand.primaryLight },
  pressed: { opacity: 0.8 },
  picture: { width: 44, height: 44 },
  none: { ...Typography.styles.secondary, lineHeight: 44, color: Colors.text.muted },
  name: { ...Typography.styles.caption, maxWidth: "100%", paddingHorizontal: 2, color: Colors.text.primary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  badge: {
    position: "absolute",
    top: 4,
    right: 4,
    minWidth: 18,
    alignItems: "center",
    paddingHorizontal: 4,
    borderRadius: 9,
    backgroundColor: Colors.brand.primaryButton,
  },
  count: { fontSize: 11, lineHeight: 18, fontWeight: "600", color: Colors.text.onPrimary },
});
