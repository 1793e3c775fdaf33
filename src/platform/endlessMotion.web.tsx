import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import type { MotionFrame, MotionPlan } from "./endlessMotion.types";

interface Props {
  plan: MotionPlan;
  isRunning: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Keyframes know transforms only as texts. */
function drawn({ opacity, translateY, scale, rotate }: MotionFrame): ViewStyle {
  const moves = [
    translateY !== undefined && `translateY(${translateY}px)`,
    scale !== undefined && `scale(${scale})`,
    rotate !== undefined && `rotate(${rotate}deg)`,
  ].filter(Boolean);
  return { ...(moves.length && { transform: moves.join(" ") }), ...(opacity !== undefined && { opacity }) };
}

/** The browser's own animation: each step of one from the app would draw the whole page anew. */
function stylesOf(plan: MotionPlan) {
  const { ms, frames } = plan;
  const share = (index: number) => `${((100 * index) / (frames.length - 1)).toFixed(2)}%`;
  const moving = {
    animationKeyframes: Object.fromEntries(frames.map((frame, index) => [share(index), drawn(frame)])),
    animationDuration: `${ms}ms`,
    animationTimingFunction: "linear",
    animationIterationCount: "infinite",
  } as ViewStyle;
  // With a layer of its own nothing beneath is drawn anew, neither now nor when what it holds changes.
  const still = { willChange: "transform, opacity", ...drawn(frames[0] ?? {}) } as ViewStyle;
  return StyleSheet.create({ still, moving });
}

const known = new WeakMap<MotionPlan, ReturnType<typeof stylesOf>>();

export function EndlessMotion({ plan, isRunning, style, children }: Props) {
  const { still, moving } = known.get(plan) ?? stylesOf(plan);
  known.set(plan, { still, moving });
  return <View style={[style, still, isRunning && moving]}>{children}</View>;
}
