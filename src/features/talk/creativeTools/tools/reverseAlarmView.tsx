import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { getLazyBedThresholdMinutes, mayLyingInBringMore, tellLyingIn } from "@/features/mind/dreams/proxy/ownDreams";
import { AppText, Button, Colors, Radius, Spacing, Typography } from "@/ui";
import { ToolFrame } from "../forms/ToolFrame";
import type { ToolFormProps } from "../toolTypes";
import { lazyMessages } from "./lazyMessages";

const LINE_SECONDS = 8;

const twoDigits = (value: number) => String(value).padStart(2, "0");

/** How long the user has stayed in bed. */
const LyingClock = ({ seconds, isRunning }: { seconds: number; isRunning?: boolean }) => (
  <View style={styles.clock}>
    <AppText role="timer" style={[styles.time, isRunning && styles.running]}>
      {`${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`}
    </AppText>
    <AppText style={styles.label}>已安心赖床</AppText>
  </View>
);

const MINUTES = getLazyBedThresholdMinutes();

/** What comes of lying in: Velmo may dream on. */
const bonusLine = (left: number) =>
  left > 0
    ? `赖床加成 · 还需 ${Math.floor(left / 60)}:${twoDigits(left % 60)}`
    : "赖床加成已触发，Velmo可能在梦里多铺了一集";

/** Keeps company to somebody who stays in bed: the time that passes, and a kind word for it. */
export function Live() {
  const [seconds, setSeconds] = useState(0);
  const [hasBonus] = useState(mayLyingInBringMore);
  useEffect(() => {
    const timer = setInterval(() => setSeconds((count) => count + 1), 1000);
    return () => clearInterval(timer);
  }, []);
  const isLongEnough = seconds >= MINUTES * 60;
  useEffect(() => {
    if (isLongEnough) tellLyingIn(MINUTES);
  }, [isLongEnough]);
  return (
    <View style={styles.card}>
      <LyingClock seconds={seconds} isRunning />
      {hasBonus ? <AppText style={styles.label}>{bonusLine(MINUTES * 60 - seconds)}</AppText> : null}
      <AppText style={styles.line}>{lazyMessages[Math.floor(seconds / LINE_SECONDS) % lazyMessages.length]}</AppText>
    </View>
  );
}

export function Form({ tool, onSubmit }: ToolFormProps) {
  const [hasBonus] = useState(mayLyingInBringMore);
  return (
    <ToolFrame tool={tool} desc={tool.desc}>
      {hasBonus ? (
        <AppText style={styles.label}>{`赖床满 ${MINUTES} 分钟，Velmo可能替你在梦里多铺一集`}</AppText>
      ) : null}
      <LyingClock seconds={0} />
      <Button label="开始赖床" onPress={() => onSubmit({})} fullWidth />
    </ToolFrame>
  );
}

const styles = StyleSheet.create({
  clock: { alignItems: "center" },
  time: { ...Typography.styles.display, fontVariant: ["tabular-nums"], color: Colors.text.primary },
  running: { color: Colors.semantic.success },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  card: {
    flex: 1,
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  line: { ...Typography.styles.body, textAlign: "center", color: Colors.text.secondary },
});
