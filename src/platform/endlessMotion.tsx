/*
 * Plays a plan's frames as an endless native animation. One animated value runs from 0 to 1 in
 * each turn, `moved` maps it onto opacity and transforms, and an effect starts and stops the loop.
 */
import { type ReactNode, useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, type ViewStyle } from "react-native";
import type { MotionFrame, MotionPlan } from "./endlessMotion.types";

interface Props {
  plan: MotionPlan;
  isRunning: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

function moved({ frames }: MotionPlan, turn: Animated.Value) {
  // Five frames lie at 0, 0.25, 0.5, 0.75 and 1. A plan needs two or more: a single one would
  // divide 0 by 0.
  const inputRange = frames.map((_, index) => index / (frames.length - 1));
  // The first frame decides which values move; a field that only later frames name is ignored.
  const follow = (field: keyof MotionFrame, unit = "") =>
    frames[0]?.[field] === undefined
      ? undefined
      : turn.interpolate({
          inputRange,
          outputRange: frames.map((frame) => (unit ? `${frame[field]}${unit}` : frame[field])) as number[],
        });
  const moves = { translateY: follow("translateY"), scale: follow("scale"), rotate: follow("rotate", "deg") };
  const transform = Object.entries(moves).flatMap(([name, value]) => (value ? [{ [name]: value }] : []));
  const opacity = follow("opacity");
  return { ...(transform.length && { transform }), ...(opacity && { opacity }) } as ViewStyle;
}

/** Moves what it holds without end, in the phone's own drawing: the app itself has no work with it. */
export function EndlessMotion({ plan, isRunning, style, children }: Props) {
  const [turn] = useState(() => new Animated.Value(0));
  // Plans are compared by identity, so one built anew in each render would restart the turn each
  // time.
  useEffect(() => {
    if (!isRunning) return turn.setValue(0);
    const { ms: duration } = plan;
    const motion = Animated.loop(
      Animated.timing(turn, { toValue: 1, duration, easing: Easing.linear, useNativeDriver: true }),
    );
    motion.start();
    return () => motion.stop();
  }, [turn, plan, isRunning]);
  return <Animated.View style={[style, moved(plan, turn)]}>{children}</Animated.View>;
}
