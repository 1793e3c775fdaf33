/*
 * Draws the state of a held recording above its parent: a spinner while waiting, a meter with a
 * clock while recording, the latest recognised words and one hint line. Everything but the meter
 * is derived from the `view` prop, so the bubble holds no state of its own. The meter polls the
 * recorder with a timer and keeps the reading in its own state, which confines the frequent
 * redraws to it. Turning to cancel takes the meter away and puts on the warning colours, while
 * recognised words stay visible.
 */
import { useEffect, useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, Glow, Radius, Spacing, Typography } from "@/ui";
import type { HoldView } from "./holdToSpeak";
import { getRecordingDurationMs, meteringToLevel, recordingClockLabel } from "./recordingLimits";
import { getVoiceInputMetering } from "./voiceRecorder";

const METER_MS = 120;
/**
 * Counts the ellipsis, too: a text of 31 characters becomes "…" and its last 29, which makes 30
 * again.
 */
const LIVE_CHARACTERS = 30;
/**
 * The weights repeat, so the place names serve as React keys. At level 1 the bars are 16, 20, 24,
 * 20 and 16 high; the middle one then fills the meter's height of 24. At level 0 each keeps its 6.
 */
const BAR_WEIGHTS = [
  ["outer left", 0.55],
  ["left", 0.8],
  ["middle", 1],
  ["right", 0.8],
  ["outer right", 0.55],
] as const;

const measure = (since: number) => ({
  elapsedMs: getRecordingDurationMs(since),
  level: meteringToLevel(getVoiceInputMetering()),
});

/** Redraws itself many times a second, and nothing around it. */
function Meter({ since }: { since: number }) {
  // Measuring in the initialiser gives the first frame real values instead of waiting 120 ms for
  // the first tick.
  const [{ elapsedMs, level }, setMeasured] = useState(() => measure(since));
  // The cleanup stops the timer when the meter goes, which also happens while the finger is in the
  // cancel zone. Coming back loses nothing, since the time is computed from `since` and not
  // counted up.
  useEffect(() => {
    const ticker = setInterval(() => setMeasured(measure(since)), METER_MS);
    return () => clearInterval(ticker);
  }, [since]);
  return (
    <View style={styles.row}>
      <View style={styles.meter} aria-hidden>
        {BAR_WEIGHTS.map(([place, weight]) => (
          <View key={place} style={[styles.bar, { height: 6 + Math.round(18 * level * weight) }]} />
        ))}
      </View>
      <AppText style={styles.clock}>{recordingClockLabel(elapsedMs)}</AppText>
    </View>
  );
}

/** What was said last matters; so much fits into three lines of the largest letters. */
const latestWords = (text: string) => (text.length > LIVE_CHARACTERS ? `…${text.slice(1 - LIVE_CHARACTERS)}` : text);

/**
 * The phase goes before the cancel state: a finger that has moved up during "preparing" already
 * gets the warning colours but still reads that hint.
 */
function hintFor({ phase, isCancelling }: HoldView): string {
  if (phase === "transcribing") return "正在识别…";
  if (phase === "authorizing") return "请先完成授权";
  if (phase === "preparing") return "准备中…";
  return isCancelling ? "松开手指，取消发送" : "上滑取消 · 松开发送";
}

/** Stands above the finger and tells what the recording does. */
export function HoldToSpeakBubble({ view }: { view: HoldView }) {
  const { phase, isCancelling, liveText, recordingSince } = view;
  const isBusy = phase === "authorizing" || phase === "transcribing";
  return (
    <View style={styles.place}>
      <View style={[styles.bubble, isCancelling && styles.warning]}>
        {isBusy ? <ActivityIndicator size="small" color={Colors.brand.primaryLight} /> : null}
        {phase === "recording" && !isCancelling ? <Meter since={recordingSince} /> : null}
        {liveText ? (
          <AppText style={styles.live} numberOfLines={3}>
            {latestWords(liveText)}
          </AppText>
        ) : null}
        <AppText style={[styles.hint, isCancelling && styles.warningText]}>{hintFor(view)}</AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: {
    position: "absolute",
    left: 0,
    right: 0,
    bottom: "100%",
    alignItems: "center",
    paddingBottom: Spacing.md,
    pointerEvents: "none",
  },
  bubble: {
    alignItems: "center",
    gap: Spacing.sm,
    minWidth: 176,
    maxWidth: "100%",
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card3,
    ...Borders.card,
    ...Glow.card,
  },
  warning: { backgroundColor: "#3A2233", borderColor: Colors.semantic.error },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  meter: { flexDirection: "row", alignItems: "center", gap: 4, height: 24 },
  bar: { width: 4, borderRadius: 2, backgroundColor: Colors.brand.primaryLight },
  clock: { ...Typography.styles.action, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
  live: { ...Typography.styles.secondary, color: Colors.text.primary, textAlign: "center" },
  hint: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
  warningText: { color: Colors.semantic.error },
});
