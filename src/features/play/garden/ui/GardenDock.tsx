/*
 * Lays a strip over the bottom of the screen with the garden's state, today's yield and two
 * buttons. It keeps no state: texts, numbers and handlers come in through the props, and the
 * measured height goes out through onLayout. Both buttons are drawn by the same component, which
 * reads from a missing handler that there is nothing to do. The state line and the button labels
 * go through Phrases, so that they break at their separators.
 */
import { LinearGradient } from "expo-linear-gradient";
import { type LayoutChangeEvent, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText, Colors, Layout, LiveText, Pressable, Radius, Spacing, Typography } from "@/ui";
import { GLASS } from "./gardenStyles";
import { Phrases } from "./Phrases";

export interface DockAction {
  label: string;
  /**
   * Left out, the button rests: it is disabled, its label is muted, and it loses the main colour
   * even as the next step.
   */
  onPress?: (() => void) | undefined;
}

interface Props {
  /** How the garden stands. */
  line: string;
  /** SE */
  daysYield: number;
  visit: DockAction;
  next: DockAction;
  /**
   * The height grows with the bottom inset and with wrapped text. The shade reaches 36 above the
   * strip and isn't counted.
   */
  onLayout: (event: LayoutChangeEvent) => void;
}

function Way({ label, onPress, isMain = false }: DockAction & { isMain?: boolean }) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={!onPress}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [styles.way, isMain && onPress && styles.main, pressed && styles.pressed]}
    >
      <Phrases text={label} isCentred style={[styles.label, !onPress && styles.restingLabel]} />
    </Pressable>
  );
}

/** How the garden stands, and what comes next. */
export function GardenDock({ line, daysYield, visit, next, onLayout }: Props) {
  // An inset of 34 gives 34 of padding; a phone with no inset still gets 10.
  const { bottom } = useSafeAreaInsets();
  return (
    <View onLayout={onLayout} style={styles.place}>
      <LinearGradient colors={["rgba(8,10,24,0)", "rgba(8,10,24,0.82)"]} style={styles.shade} />
      <View style={[styles.dock, { paddingBottom: Math.max(10, bottom) }]}>
        <View style={styles.standing}>
          <View style={styles.line}>
            <Phrases text={line} style={styles.lineText} />
          </View>
          <View style={styles.yield}>
            <AppText style={styles.yieldLabel}>今日园收</AppText>
            <LiveText standing style={styles.earned}>
              {`${daysYield} SE`}
            </LiveText>
          </View>
        </View>
        <View style={styles.ways}>
          <Way {...visit} />
          <Way {...next} isMain />
        </View>
      </View>
    </View>
  );
}

/**
 * Touches that hit none of the strip's buttons fall through to the garden, since place and dock
 * are box-none and the shade takes none. Two buttons at a basis of 45% leave a tenth of the row
 * for the gap, then grow to fill it.
 */
const styles = StyleSheet.create({
  place: { position: "absolute", left: 0, right: 0, bottom: 0, zIndex: 20, pointerEvents: "box-none" },
  shade: { ...StyleSheet.absoluteFill, top: -36, pointerEvents: "none" },
  dock: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, ...Layout.column, pointerEvents: "box-none" },
  standing: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  line: { flex: 1, minWidth: 0 },
  lineText: { ...Typography.styles.secondary, color: Colors.text.primary },
  yield: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    paddingHorizontal: Spacing.md,
    paddingVertical: 4,
    borderRadius: Radius.pill,
    backgroundColor: GLASS,
  },
  yieldLabel: { ...Typography.styles.caption, color: Colors.text.secondary },
  earned: { ...Typography.styles.secondary, fontWeight: "600", color: "#FFE9B0" },
  ways: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  way: {
    flexGrow: 1,
    flexBasis: "45%",
    minHeight: 46,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: Spacing.sm,
    paddingVertical: 6,
    borderRadius: 11,
    backgroundColor: GLASS,
  },
  main: { backgroundColor: Colors.brand.primaryButton },
  pressed: { opacity: 0.8 },
  label: { ...Typography.styles.secondaryAction, textAlign: "center", color: Colors.text.primary },
  restingLabel: { color: Colors.text.muted },
});
