import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Button, Colors, Radius, Spacing, Typography } from "@/ui";
import { ToolFrame } from "../forms/ToolFrame";
import type { ToolFormProps } from "../toolTypes";
import { lazyMessages } from "./lazyMessages";

const LINE_SECONDS = 8;

const twoDigits = (value: number) => String(value).padStart(2, "0");

/** How long the user has stayed in bed. */
const LyingClock = ({ seconds }: { seconds: number }) => (
  <View style={styles.clock}>
    <AppText role="timer" style={styles.time}>
      {`${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`}
    </AppText>
    <AppText style={styles.label}>已安心赖床</AppText>
  </View>
);

/** Keeps company to somebody who stays in bed: the time that passes, and a kind word for it. */
// TODO(dreams): after eight minutes Velmo may add an episode to its dream
export function Live() {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setSeconds((count) => count + 1), 1000);
    return () => clearInterval(timer);
  }, []);
  return (
    <View style={styles.card}>
      <LyingClock seconds={seconds} />
      <AppText style={styles.line}>{lazyMessages[Math.floor(seconds / LINE_SECONDS) % lazyMessages.length]}</AppText>
    </View>
  );
}

// TODO(dreams): the hint at the episode that Velmo adds after some minutes
export const Form = ({ tool, onSubmit }: ToolFormProps) => (
  <ToolFrame tool={tool} desc={tool.desc}>
    <LyingClock seconds={0} />
    <Button label="开始赖床" onPress={() => onSubmit({})} fullWidth />
  </ToolFrame>
);

const styles = StyleSheet.create({
  clock: { alignItems: "center" },
  time: { ...Typography.styles.display, fontVariant: ["tabular-nums"], color: Colors.text.primary },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  card: {
    flex: 1,
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
    ...Borders.card,
  },
  line: { ...Typography.styles.body, textAlign: "center", color: Colors.text.secondary },
});
