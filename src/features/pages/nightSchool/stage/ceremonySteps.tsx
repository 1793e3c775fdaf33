/*
 * Draws the steps of a bedtime ceremony: a shared card, a choice of one line, an archive notice
 * that fades in, a note to classmates and a countdown. The steps hold just their own passing state
 * and report through a callback, so their order is left to whoever renders them. The two timed
 * steps run by themselves from mounting and drop their timer or animation on unmounting. They
 * reach their callback through an effect event, so a parent that passes a new function on each
 * render neither restarts the time nor has an old function called.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { AppText, Button, Colors, choiceState, h5Styles, LiveText, Pressable, Radius, Spacing, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import { DrawnText } from "@/ui/DrawnText";
import { StageCard } from "./StageCard";

/**
 * The archive notice takes 2000 ms in all: 1200 to appear and 800 to be read.
 */
const [ARCHIVE_FADE_MS, ARCHIVE_HOLD_MS, SECOND_MS] = [1200, 800, 1000];
const MOODS = ["🌙", "✨", "💫", "💤"];

export const Quiet = ({ text }: { text: string }) => <AppText style={styles.quiet}>{text}</AppText>;
/** A line that begins with a sign of ours; a classmate's own face stays as he chose it. */
export const Together = ({ text }: { text: string }) => <DrawnText style={styles.quiet}>{text}</DrawnText>;
export const Invitation = ({ text }: { text: string }) => <AppText style={styles.kicker}>{text}</AppText>;

interface CardProps {
  kicker?: string;
  footer?: ReactNode;
  children?: ReactNode;
}

/**
 * An empty kicker is left out altogether, so it takes up no gap in the column.
 */
export const CeremonyCard = ({ kicker, footer, children }: CardProps) => (
  <StageCard title="熄灯典礼 · Velmo带练" footer={footer}>
    <View style={styles.middle}>
      {kicker ? <LiveText style={styles.kicker}>{kicker}</LiveText> : null}
      {children}
    </View>
  </StageCard>
);

/**
 * Each line is its own key, so the lines of one box have to differ from each other.
 */
export const Box = ({ lines }: { lines: readonly string[] }) => (
  <View style={styles.box}>
    {lines.map((line) => (
      <AppText key={line} style={styles.line}>
        {line}
      </AppText>
    ))}
  </View>
);

/**
 * One tap decides, with no button to confirm. The sentence itself is handed back, not its index,
 * and it is also the key, so the options must be distinct.
 */
export const MantraStep = ({ options, onChoose }: { options: readonly string[]; onChoose: (one: string) => void }) => (
  <CeremonyCard kicker="今晚带走一句">
    {options.map((mantra) => (
      <Pressable
        key={mantra}
        role="button"
        onPress={() => onChoose(mantra)}
        style={({ pressed }) => [styles.box, pressed && h5Styles.pressed]}
      >
        <AppText style={styles.line}>{mantra}</AppText>
      </Pressable>
    ))}
  </CeremonyCard>
);

export function ArchiveStep({ onDone }: { onDone: () => void }) {
  // Made in the state initialiser, so the same animated value lives through each render and the
  // fade isn't set back to 0.
  const [opacity] = useState(() => new Animated.Value(0));
  const done = useEffectEvent(onDone);
  useEffect(() => {
    const fading = Animated.sequence([
      Animated.timing(opacity, { toValue: 1, duration: ARCHIVE_FADE_MS, useNativeDriver: true }),
      Animated.delay(ARCHIVE_HOLD_MS),
    ]);
    // Stopping an animation also calls this callback, with `finished` false. Without the check, a
    // step that is unmounted halfway would report itself as done.
    fading.start(({ finished }) => finished && done());
    return () => fading.stop();
  }, [opacity]);
  return (
    <CeremonyCard>
      <Animated.View style={[styles.box, { opacity }]}>
        <LiveText style={styles.kicker}>今日章节已归档</LiveText>
        <Quiet text="写入你的 7 日睡眠连载" />
      </Animated.View>
    </CeremonyCard>
  );
}

/** A word for the classmates, or none. */
export function WallStep({ onDone }: { onDone: (note?: string) => void }) {
  // Undefined until an emoji is tapped. The first button then passes undefined, which comes to the
  // same as skipping; a tap on another emoji replaces the choice, and none takes it back.
  const [mood, setMood] = useState<string>();
  const ways = (
    <>
      <Button label="留下，准备熄灯" onPress={() => onDone(mood)} fullWidth />
      <Button variant="secondary" label="跳过" onPress={() => onDone()} fullWidth />
    </>
  );
  return (
    <CeremonyCard kicker="给同学留一句话" footer={ways}>
      <Quiet text="选一个或跳过（15 字内）" />
      <View style={styles.moods}>
        {MOODS.map((emoji) => (
          <Pressable
            key={emoji}
            role="button"
            aria-label={emoji}
            {...choiceState(emoji === mood)}
            onPress={() => setMood(emoji)}
            style={[h5Styles.chip, emoji === mood && h5Styles.chipSelected]}
          >
            <DrawnEmoji emoji={emoji} size={24} />
          </Pressable>
        ))}
      </View>
    </CeremonyCard>
  );
}

/**
 * Shows 3, 2 and 1 for a second each and calls `onDone` when the 1 has had its second, so 0 is
 * never shown.
 */
export function Countdown({ onDone }: { onDone: () => void }) {
  const [left, setLeft] = useState(3);
  const done = useEffectEvent(onDone);
  useEffect(() => {
    // Each timeout covers one second: a new `left` runs the effect again and sets the next one. At
    // 1 the state stays as it is, so no further timeout follows and the end is told once.
    const timer = setTimeout(() => (left > 1 ? setLeft(left - 1) : done()), SECOND_MS);
    return () => clearTimeout(timer);
  }, [left]);
  return <AppText style={styles.number}>{left}</AppText>;
}

const styles = StyleSheet.create({
  middle: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: Spacing.md },
  kicker: { ...Typography.styles.screenTitle, color: Colors.text.primary, textAlign: "center" },
  quiet: { ...Typography.styles.body, color: Colors.text.secondary, textAlign: "center" },
  box: {
    alignSelf: "stretch",
    minHeight: 48,
    justifyContent: "center",
    gap: Spacing.xs,
    padding: Spacing.lg,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card,
  },
  line: { ...Typography.styles.body, color: Colors.text.primary },
  number: { ...Typography.styles.display, color: Colors.text.primary },
  moods: { flexDirection: "row", gap: Spacing.sm },
});
