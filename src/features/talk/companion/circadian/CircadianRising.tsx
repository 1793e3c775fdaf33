/*
 * Plays Velmo's waking in two steps and then tells the parent. The face scales up and fades in;
 * when both animations have ended, isUp brings the heading and greeting, and a timer of TEXT_MS
 * leads to onRiseComplete. Leaving the screen at either step ends the sequence without that call.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, StyleSheet, useWindowDimensions, View } from "react-native";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import { moodToExpression } from "@/features/mind/velmo/persona/expressions";
import { AppText, Colors, LiveText, Spacing, Typography } from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import { PHASE_ICONS } from "./phaseIcons";

interface Props {
  state: CircadianState;
  onRiseComplete?: () => void;
}

/**
 * Counted from the end of the entrance, not from mounting: the words stand this long before the
 * parent hears of it.
 */
const TEXT_MS = 900;

/** Velmo gets up: a face that comes out of the dark, then its first words. */
export function CircadianRising({ state, onRiseComplete }: Props) {
  const { height } = useWindowDimensions();
  const [isUp, setUp] = useState(false);
  // Both values sit in one state object whose identity never changes, so the effect that depends
  // on it isn't run again by a render.
  const [entrance] = useState(() => ({ scale: new Animated.Value(0.85), opacity: new Animated.Value(0) }));
  // Reads the callback when the timer fires, so a newer onRiseComplete is used without restarting
  // the animation.
  const complete = useEffectEvent(() => onRiseComplete?.());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    // Ends when the slower of the two is done: the fade takes 700 ms, the spring until it settles.
    const rise = Animated.parallel([
      Animated.spring(entrance.scale, { toValue: 1, friction: 6, tension: 50, useNativeDriver: true }),
      Animated.timing(entrance.opacity, { toValue: 1, duration: 700, useNativeDriver: true }),
    ]);
    rise.start(({ finished }) => {
      // Stopping an animation also calls this callback, with finished false. Without the check,
      // the cleanup would set state and start a timer after its own end.
      if (!finished) return;
      setUp(true);
      timer = setTimeout(() => complete(), TEXT_MS);
    });
    // Covers both steps: stop ends a running entrance, clearTimeout a pending completion. Before
    // the entrance has finished, timer is still undefined, which clearTimeout ignores.
    return () => {
      rise.stop();
      clearTimeout(timer);
    };
  }, [entrance]);
  const PhaseIcon = PHASE_ICONS[state.phase];
  return (
    <View style={styles.screen}>
      <View style={styles.half} />
      <Animated.View style={{ opacity: entrance.opacity, transform: [{ scale: entrance.scale }] }}>
        <VelmoAnimated expression={moodToExpression(state.mood, state.phase)} size={height <= 640 ? 96 : 120} />
      </Animated.View>
      <View style={[styles.half, styles.words]}>
        {isUp ? (
          <>
            <View style={styles.heading}>
              <PhaseIcon size={20} color={Colors.brand.icon.lavender} />
              <LiveText style={styles.title}>Velmo醒了！</LiveText>
            </View>
            <AppText style={styles.greeting}>{state.greeting}</AppText>
            {state.mood === "worn_out" ? (
              <AppText style={styles.tired}>（Velmo看起来有点疲惫…你最近睡得不太好，它也跟着扛着呢）</AppText>
            ) : null}
          </>
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: "center", gap: Spacing.xl, paddingHorizontal: Spacing["3xl"] },
  /** Equal above and below the face, so that it stays where it is when the words come. */
  half: { flex: 1 },
  words: { alignItems: "center", gap: Spacing.md },
  heading: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  title: { ...Typography.styles.sectionTitle, color: Colors.text.primary },
  greeting: { ...Typography.styles.body, textAlign: "center", color: Colors.text.secondary },
  tired: { ...Typography.styles.secondary, fontStyle: "italic", textAlign: "center", color: Colors.text.muted },
});
