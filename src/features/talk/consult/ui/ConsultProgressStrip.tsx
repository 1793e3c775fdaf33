/*
 * Draws the steps of a consultation as labelled dots joined by lines, beside a button that opens
 * the saved summaries. How a dot, label or line looks follows from comparing its position with
 * activeStep. The steps form one figure with a single name that puts the progress into words.
 */
import { Fragment } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Figure, openPage, Pressable, Spacing, Typography } from "@/ui";
import { History } from "@/ui/lineIcons";
import { CONSULT_PROGRESS_LABELS } from "../consultCopy";
import type { ConsultStep } from "../phases";

/** Where the running case stands, above the conversation. */
export function ConsultProgressStrip({ activeStep }: { activeStep: ConsultStep }) {
  // activeStep counts from 1 and the labels from 0, so step 2 reads the label at index 1. The
  // total of 4 is written out and has to change along with the labels.
  const name = `咨询进度：第 ${activeStep} 步，共 4 步，${CONSULT_PROGRESS_LABELS[activeStep - 1]}`;
  return (
    <View style={styles.row}>
      <Figure label={name} style={styles.track}>
        {CONSULT_PROGRESS_LABELS.map((label, index) => {
          // With activeStep 3, indexes 0 and 1 are done, index 2 is active and index 3 is neither.
          const isActive = index + 1 === activeStep;
          // The line that leads to a step uses the looser test index < activeStep, so the one into
          // the active step is lit too. With activeStep 3 those are the lines before indexes 1 and
          // 2.
          const isDone = index + 1 < activeStep;
          return (
            <Fragment key={label}>
              {index > 0 ? <View style={[styles.line, index < activeStep && styles.lineDone]} /> : null}
              <View style={styles.step}>
                <View style={[styles.dot, isDone && styles.dotDone, isActive && styles.dotActive]} />
                <AppText style={[styles.label, isDone && styles.labelDone, isActive && styles.labelActive]}>
                  {label}
                </AppText>
              </View>
            </Fragment>
          );
        })}
      </Figure>
      <Pressable
        role="button"
        aria-label="咨询历史"
        onPress={() => openPage("consultHistory")}
        style={({ pressed }) => [styles.history, pressed && styles.pressed]}
      >
        <History size={18} color={Colors.text.secondary} />
        <AppText style={styles.label}>历史</AppText>
      </Pressable>
    </View>
  );
}

const DOT = 8;

/**
 * The active dot grows from 8 to 10 by a transform, which takes no part in layout, so labels and
 * lines stay where they are.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.xs,
  },
  track: { flex: 1, flexDirection: "row", alignItems: "flex-start" },
  step: { alignItems: "center", gap: 6, paddingTop: 2 },
  dot: { width: DOT, height: DOT, borderRadius: DOT / 2, opacity: 0.4, backgroundColor: Colors.text.muted },
  dotDone: { opacity: 0.6, backgroundColor: Colors.brand.primary },
  dotActive: { opacity: 1, backgroundColor: Colors.brand.primary, transform: [{ scale: 1.25 }] },
  line: { flex: 1, height: 1, marginTop: 2 + DOT / 2, marginHorizontal: 2, backgroundColor: Colors.border },
  lineDone: { backgroundColor: Colors.brand.primaryGlowStrong },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  labelDone: { color: Colors.text.secondary },
  labelActive: { fontWeight: "600", color: Colors.brand.primaryLight },
  history: { alignItems: "center", justifyContent: "center", gap: 2, minWidth: 44, minHeight: 44 },
  pressed: { opacity: 0.7 },
});
