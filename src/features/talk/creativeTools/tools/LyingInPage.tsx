/*
 * Shows how long the user has been lying in, with a line that changes as time passes, until the
 * button, a back gesture or an alarm closes it. The page passes `startedAt` down, and the inner
 * part works out the seconds from it on each tick. Once they reach the threshold, tellLyingIn is
 * called. The inner part is keyed by `startedAt`, so a new start begins with fresh state.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { subscribeAlarms } from "@/core/quiet";
import { twoDigits } from "@/core/time";
import { getLazyBedThresholdMinutes, mayLyingInBringMore, tellLyingIn } from "@/features/mind/dreams/proxy/ownDreams";
import { AppModal, AppText, Button, Colors, PageFrame, Spacing, Typography } from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import { DrawnText } from "@/ui/DrawnText";
import type { PageProps } from "@/ui/pages";
import { LyingClock } from "./LyingClock";
import { lazyMessages } from "./lazyMessages";

/**
 * Each line stays for 8 seconds and the list then starts over: at 20 seconds the index is 2.
 */
const LINE_SECONDS = 8;
const MINUTES = getLazyBedThresholdMinutes();

/** What comes of lying in: Velmo may dream on. */
const bonusLine = (left: number) =>
  left > 0
    ? `赖床加成 · 还需 ${Math.floor(left / 60)}:${twoDigits(left % 60)}`
    : "赖床加成已触发，Velmo可能在梦里多铺了一集";

/** The time that passes, and a kind word for it. A locked phone counts no seconds: they are read from the clock. */
function LyingIn({ startedAt, isRunning }: { startedAt: number; isRunning: boolean }) {
  const [seconds, setSeconds] = useState(0);
  // Asked once, when the clock is first drawn, so the bonus line doesn't come or go halfway.
  const [hasBonus] = useState(mayLyingInBringMore);
  useEffect(() => {
    // A hidden page runs no timer. Shown again with the same start, it jumps to the right time on
    // the first tick.
    if (!isRunning) return;
    // Taken from the start each time instead of adding one, so late or missed ticks lose nothing.
    // The lower bound keeps a clock that was set back from showing negative time.
    const timer = setInterval(() => setSeconds(Math.max(0, Math.floor((Date.now() - startedAt) / 1000))), 1000);
    return () => clearInterval(timer);
  }, [startedAt, isRunning]);
  // Turns true at the same second at which nothing is left for bonusLine, so the line and the
  // message to tellLyingIn agree.
  const isLongEnough = seconds >= MINUTES * 60;
  // Depends on the boolean and not on the seconds; otherwise tellLyingIn would be called again on
  // each tick past the threshold.
  useEffect(() => {
    if (isLongEnough) tellLyingIn(MINUTES);
  }, [isLongEnough]);
  return (
    <View style={styles.content}>
      <VelmoAnimated size={120} />
      <LyingClock seconds={seconds} isRunning />
      {hasBonus ? <AppText style={styles.label}>{bonusLine(MINUTES * 60 - seconds)}</AppText> : null}
      <DrawnText style={styles.line}>
        {lazyMessages[Math.floor(seconds / LINE_SECONDS) % lazyMessages.length] ?? ""}
      </DrawnText>
    </View>
  );
}

/** Keeps company to somebody who stays in bed. Lies above the conversation, so that Velmo's hour doesn't end it. */
export default function LyingInPage({ visible, onClose, startedAt }: PageProps<"lyingIn">) {
  // Lets the single subscription below call the newest onClose without subscribing again on each
  // render.
  const end = useEffectEvent(onClose);
  useEffect(() => subscribeAlarms(() => end()), []);
  return (
    <AppModal
      visible={visible}
      animationType="fade"
      statusBarTranslucent
      onRequestClose={onClose}
      aria-label="反向闹钟"
    >
      <PageFrame
        close
        title="反向闹钟"
        onBack={onClose}
        footer={<Button label="我起来了" variant="secondary" onPress={onClose} fullWidth />}
      >
        <LyingIn key={startedAt} startedAt={startedAt} isRunning={visible} />
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  content: { alignItems: "center", gap: Spacing["2xl"], paddingVertical: Spacing["3xl"] },
  label: { ...Typography.styles.secondary, textAlign: "center", color: Colors.text.muted },
  line: { ...Typography.styles.body, textAlign: "center", color: Colors.text.secondary },
});
