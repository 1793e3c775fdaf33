/*
 * Shows the heart rate, the seconds left and one line of advice while an ECG is taken. It keeps
 * nothing itself and follows `EcgState` alone. Lost contact changes three things together: the
 * heart rate turns pale, the contact title turns to the error colour, and the advice on wearing
 * the band takes the place of `status`.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Figure, LiveText, Spacing, Typography } from "@/ui";
import type { EcgState } from "./ecgState";
import { TEAL } from "./looks";

/** What the user has to see from an arm's length: both his hands are at the band. */
export function EcgLiveView({ state }: { state: EcgState }) {
  const { stage, status, hasContact, heartRate, secondsLeft } = state;
  const isMeasuring = stage === "measuring";
  // `hasContact` is null until the band has told something, so only a plain `false` counts as
  // lost. Outside the measuring stage nothing is reported as lost, whatever the last contact was.
  const isLost = isMeasuring && hasContact === false;
  return (
    <View style={styles.view}>
      <View style={styles.row}>
        <Figure label={heartRate ? `心率 ${heartRate} bpm` : "还没有心率"} style={styles.value}>
          <AppText style={[styles.rate, isLost && styles.old]}>{heartRate ?? "--"}</AppText>
          <AppText style={styles.unit}>bpm</AppText>
        </Figure>
        <View style={styles.value} role="timer">
          <AppText style={styles.seconds}>{secondsLeft}</AppText>
          <AppText style={styles.unit}>秒</AppText>
        </View>
      </View>
      <View style={styles.contact}>
        {isMeasuring && hasContact !== null ? (
          <LiveText urgent style={[styles.contactTitle, isLost && styles.lost]}>
            {isLost ? "电极接触不良" : "接触良好"}
          </LiveText>
        ) : null}
        <LiveText style={styles.advice}>{isLost ? "请戴紧手环，并用另一手手指持续轻触侧面金属片。" : status}</LiveText>
      </View>
    </View>
  );
}

/**
 * Digits of equal width, so that the numbers don't shift sideways as they change.
 */
const tabular = { fontVariant: ["tabular-nums"] } as const;
const styles = StyleSheet.create({
  view: { gap: Spacing.xs },
  row: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", alignItems: "flex-end" },
  value: { flexDirection: "row", alignItems: "baseline", gap: Spacing.xs },
  rate: { fontSize: 60, lineHeight: 66, fontWeight: "700", color: Colors.text.primary, ...tabular },
  /** A heart rate from before the contact was lost. */
  old: { color: Colors.text.muted },
  seconds: { ...Typography.styles.display, color: Colors.text.secondary, ...tabular },
  unit: { ...Typography.styles.cardTitle, color: Colors.text.secondary },
  /** The same room for either text, so that nothing jumps. */
  contact: { minHeight: 84 },
  contactTitle: { ...Typography.styles.screenTitle, color: TEAL },
  lost: { color: Colors.semantic.error },
  advice: { ...Typography.styles.body, color: Colors.text.primary },
});
