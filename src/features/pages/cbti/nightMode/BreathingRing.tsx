/*
 * Draws a light that guides the breath and names the step to take: in, hold, out. One animated
 * value from 0 to 1 drives the size and strength of the disc, while the phase and the count of
 * breaths are React state and change only between steps. The loop runs while `autoPlay` is set and
 * the screen is shown, and stops with either.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import Svg, { Circle, Defs, LinearGradient, Stop } from "react-native-svg";
import { AppText, Colors, Motion, Typography, useScreenShown } from "@/ui";

type Phase = "inhale" | "hold" | "exhale";

const WORDS: Readonly<Record<Phase, string>> = { inhale: "吸气", hold: "屏息", exhale: "呼气" };
const HOLD_MS = 7000;
/**
 * Room around the light, both sides together: a size of 200 with a stroke of 8 gives a side of 208
 * and a box of 248, so 20 on each side.
 */
const MARGIN = 40;

interface Props {
  size?: number;
  strokeWidth?: number;
  autoPlay?: boolean;
  color?: string;
  /** The colour of the words, where the light itself is too dim to be read. */
  wordColor?: string;
  showLabel?: boolean;
  /** The style of the light; the words in it stay as they are. */
  style?: StyleProp<ViewStyle>;
}

/** Breath after breath until `isRunning` ends; the light swells with `breath`, from 0 to 1. */
function useBreathing(breath: Animated.Value, isRunning: boolean) {
  const [phase, setPhase] = useState<Phase>("inhale");
  const [count, setCount] = useState(0);
  useEffect(() => {
    // Nothing is set back here: a pause keeps the count, and the next start swells from wherever
    // the light stood.
    if (!isRunning) return;
    let step: Animated.CompositeAnimation | undefined;
    const run = (next: Animated.CompositeAnimation) =>
      new Promise<boolean>((resolve) => {
        step = next;
        next.start(({ finished }) => resolve(finished));
      });
    const swell = (toValue: number, duration: number) =>
      run(Animated.timing(breath, { toValue, duration, easing: Easing.inOut(Easing.sin), useNativeDriver: true }));
    async function breathe() {
      const { breatheIn, breatheOut } = Motion.duration;
      setPhase("inhale");
      // Each step is awaited before the next is named. A false answer leaves the loop at once, so
      // a stopped ring sets no further phase.
      while (await swell(1, breatheIn)) {
        setPhase("hold");
        if (!(await run(Animated.delay(HOLD_MS)))) return;
        setPhase("exhale");
        if (!(await swell(0, breatheOut))) return;
        setPhase("inhale");
        // Counted once the breath is out: the label says "准备开始" through the first round and "第1轮"
        // from the second.
        setCount((done) => done + 1);
      }
    }
    void breathe();
    // Stopping the current step is enough to end the loop, since its promise then gives false.
    return () => step?.stop();
  }, [breath, isRunning]);
  return { phase, count };
}

/** A light to breathe with, running by itself. */
export function BreathingRing({
  size = 200,
  strokeWidth = 8,
  autoPlay = true,
  color = Colors.brand.primary,
  wordColor = color,
  showLabel = true,
  style,
}: Props) {
  const [breath] = useState(() => new Animated.Value(0));
  const isShown = useScreenShown();
  const { phase, count } = useBreathing(breath, autoPlay && isShown);
  const side = size + strokeWidth;
  // Halfway through a breath, at 0.5, the disc stands at 0.925 of its size with an opacity of
  // 0.12. Scale and opacity can both run on the native driver; width or height could not.
  const scale = breath.interpolate({ inputRange: [0, 1], outputRange: [0.85, 1] });
  const opacity = breath.interpolate({ inputRange: [0, 1], outputRange: [0.06, 0.18] });
  // With a size of 200 and a stroke of 8 the radius is 96 around a centre at 104, so the outer
  // edge of the line lies at 100, inside the drawing.
  const circle = { cx: side / 2, cy: side / 2, r: (size - strokeWidth) / 2, strokeWidth, fill: "none" };
  // The words are siblings of the styled layer, not its children, or an opacity in `style` would
  // dim them as well.
  return (
    <View style={[styles.box, { width: side + MARGIN, height: side + MARGIN }]}>
      <View style={[StyleSheet.absoluteFill, styles.box, style]} aria-hidden>
        <Animated.View
          style={[
            styles.disc,
            {
              width: side,
              height: side,
              borderRadius: side / 2,
              backgroundColor: color,
              opacity,
              transform: [{ scale }],
            },
          ]}
        />
        <Svg width={side} height={side}>
          <Defs>
            <LinearGradient id="breath" x1="0" y1="0" x2="1" y2="1">
              <Stop offset={0} stopColor={color} />
              <Stop offset={1} stopColor={Colors.brand.primaryLight} stopOpacity={0.6} />
            </LinearGradient>
          </Defs>
          <Circle {...circle} stroke="rgba(255,255,255,0.06)" />
          {phase === "hold" ? <Circle {...circle} stroke="url(#breath)" /> : null}
        </Svg>
      </View>
      <AppText style={[styles.word, { color: wordColor }]}>{WORDS[phase]}</AppText>
      {showLabel ? (
        <AppText style={[styles.count, { color: wordColor }]}>{count ? `第${count}轮` : "准备开始"}</AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: "center", justifyContent: "center" },
  disc: { position: "absolute" },
  word: { ...Typography.styles.sectionTitle, textAlign: "center" },
  count: { ...Typography.styles.secondary, textAlign: "center" },
});
