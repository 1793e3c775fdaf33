/*
 * Draws the steps of linking a device as numbered dots with lines between them. Each step carries
 * its own `done` and `active` flags, and the look of its dot, number and label is worked out from
 * them at each render. The same flags are also put into words, which label the figure as a whole.
 */
import { Fragment } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, BorderColor, Colors, Figure, Spacing, Typography, useStackedLayout } from "@/ui";
import { Check } from "@/ui/lineIcons";
import type { LinkStep } from "./types";

const DOT = 22;
/**
 * Counts the dot alone; in the stacked layout the labels stand below the dots and the bar is
 * higher.
 */
export const LINK_STEPS_HEIGHT = DOT;

/**
 * `done` wins over `active`: a step with both flags is told as 已完成, just as it is drawn with a
 * check mark.
 */
function stateOf({ done, active }: LinkStep): string {
  if (done) return "已完成";
  return active ? "进行中" : "未开始";
}

/** How far the way to a linked device has been gone. */
export function DeviceLinkStepBar({ steps }: { steps: readonly LinkStep[] }) {
  const isStacked = useStackedLayout();
  // A done step 搜索 followed by an active step 连接 reads "搜索已完成，连接进行中".
  const told = steps.map((step) => `${step.label}${stateOf(step)}`).join("，");
  return (
    <Figure label={told} style={styles.bar}>
      {steps.map((step, index) => {
        const isActive = step.active && !step.done;
        // The fragment holds the key, as a step brings its line along. That line takes its colour
        // from the step before: with only the first of three done, the line from 1 to 2 is
        // coloured and the one from 2 to 3 is not.
        return (
          <Fragment key={step.key}>
            {index > 0 ? (
              <View style={[styles.line, isStacked && styles.lineStacked, steps[index - 1]?.done && styles.lineDone]} />
            ) : null}
            <View style={[styles.step, isStacked && styles.stepStacked]}>
              <View style={[styles.dot, step.done && styles.dotDone, isActive && styles.dotActive]}>
                {step.done ? (
                  <Check size={13} strokeWidth={2.4} color={Colors.text.onPrimary} />
                ) : (
                  <AppText style={[styles.number, isActive && styles.numberActive]}>{index + 1}</AppText>
                )}
              </View>
              <AppText style={[styles.label, step.done && styles.labelDone, isActive && styles.labelActive]}>
                {step.label}
              </AppText>
            </View>
          </Fragment>
        );
      })}
    </Figure>
  );
}

/**
 * The lines share out the width that the steps leave. In the stacked layout a line hangs 22 / 2 =
 * 11 points down, half the height of a dot.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  step: { flexDirection: "row", alignItems: "center", gap: 6 },
  stepStacked: { flexDirection: "column", gap: Spacing.xs },
  line: { flex: 1, height: 1, minWidth: Spacing.sm, backgroundColor: BorderColor.interactive },
  /** Level with the dots, not with the labels below them. */
  lineStacked: { alignSelf: "flex-start", marginTop: DOT / 2 },
  lineDone: { backgroundColor: Colors.brand.primary },
  dot: {
    minWidth: DOT,
    minHeight: DOT,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: DOT,
    borderWidth: 1,
    borderColor: BorderColor.interactive,
  },
  dotDone: { borderColor: Colors.brand.primaryButton, backgroundColor: Colors.brand.primaryButton },
  dotActive: { borderColor: Colors.brand.primaryLight, backgroundColor: Colors.brand.primaryGlow },
  number: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  numberActive: { color: Colors.brand.primaryLight },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  labelDone: { color: Colors.text.secondary },
  labelActive: { color: Colors.text.primary, fontWeight: "500" },
});
