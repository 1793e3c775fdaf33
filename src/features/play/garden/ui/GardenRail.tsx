/*
 * Draws a column of buttons at the right edge and hands the chosen panel's name to the caller. The
 * buttons come from one list, built on each render because two entries carry live counts. Which
 * panel is open isn't known here; the caller keeps that.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Pressable, Spacing, Typography } from "@/ui";
import { GLASS } from "./gardenStyles";

/**
 * Wider than the rail: "visit" has no button here, and GardenView opens it from the dock.
 */
export type GardenPanel = "visit" | "seeds" | "crops" | "atlas" | "howTo";

interface Props {
  /**
   * From the parent's upper edge; the caller has already added the safe area.
   */
  top: number;
  seedTotal: number;
  plantTotal: number;
  onOpen: (panel: GardenPanel) => void;
}

/** What belongs to the garden and doesn't stand in it. */
export function GardenRail({ top, seedTotal, plantTotal, onOpen }: Props) {
  // A missing count and a count of zero differ. With no seeds the button reads "我的种子 0" aloud but
  // shows no badge; with three, both show 3. An entry without a count reads its name alone.
  const ways: { panel: GardenPanel; above: string; below: string; count?: number }[] = [
    { panel: "seeds", above: "我的", below: "种子", count: seedTotal },
    { panel: "crops", above: "我的", below: "作物", count: plantTotal },
    { panel: "atlas", above: "深睡", below: "图鉴" },
    { panel: "howTo", above: "玩法", below: "说明" },
  ];
  return (
    <View style={[styles.rail, { top }]}>
      {ways.map(({ panel, above, below, count }) => (
        <Pressable
          key={panel}
          role="button"
          aria-label={count === undefined ? above + below : `${above}${below} ${count}`}
          onPress={() => onOpen(panel)}
          style={({ pressed }) => [styles.button, pressed && styles.pressed]}
        >
          <AppText style={styles.above}>{above}</AppText>
          <AppText style={styles.below}>{below}</AppText>
          {count ? (
            <View style={styles.badge}>
              <AppText style={styles.count}>{count}</AppText>
            </View>
          ) : null}
        </Pressable>
      ))}
    </View>
  );
}

/**
 * The badge hangs 5 points outside the button's corner. Its width of 19 is a minimum, so longer
 * numbers widen it into a pill.
 */
const styles = StyleSheet.create({
  rail: { position: "absolute", right: Spacing.sm, zIndex: 20, gap: Spacing.sm },
  button: {
    minWidth: 50,
    minHeight: 50,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 6,
    paddingVertical: 6,
    borderRadius: 16,
    backgroundColor: GLASS,
  },
  pressed: { opacity: 0.8 },
  above: { fontSize: 11, lineHeight: 14, color: Colors.text.secondary },
  below: { ...Typography.styles.secondary, fontWeight: "600", lineHeight: 18, color: Colors.text.primary },
  badge: {
    position: "absolute",
    top: -5,
    left: -5,
    minWidth: 19,
    height: 19,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 4,
    borderRadius: 10,
    backgroundColor: Colors.brand.primaryButton,
  },
  count: { fontSize: 11, lineHeight: 14, fontWeight: "600", color: Colors.text.onPrimary },
});
