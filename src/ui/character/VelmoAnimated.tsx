/*
 * Shows Velmo's face from two stacked pictures, eyes open and eyes shut, and fades between them to
 * blink. One animated value holds the state of the eyes, and both opacities are derived from it.
 * The breath, the rising Zzz and the sparks are endless motions that run from plans made
 * beforehand. All of it halts when the screen isn't shown or the caller turns animation off.
 */
import closedFace from "@assets/velmo/velmo-blink.png";
import openFace from "@assets/velmo/velmo-open.png";
import { useEffect, useState } from "react";
import { Animated, type ImageStyle, type StyleProp, StyleSheet, Text, View, type ViewStyle } from "react-native";
import { EndlessMotion } from "@/platform/endlessMotion";
import { type MotionPlan, planMotion, swell } from "@/platform/endlessMotion.types";
import { IconSpark } from "../icons/IconSpark";
import { useScreenShown } from "../screenShown";
import { Colors } from "../theme";
import type { CharacterExpression } from "./expression";

interface Props {
  expression?: CharacterExpression;
  size?: number;
  animated?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** How much it grows with a breath. */
const BREATH = 0.02;
const breath = planMotion(5600, (turn) => ({ scale: 1 + BREATH * swell(turn) }));
/**
 * The first and last frames are equal, so one round joins the next without a jump.
 */
const twinkle: MotionPlan = { ms: 1400, frames: [{ opacity: 0.25 }, { opacity: 1 }, { opacity: 0.25 }] };

/** In a browser each blink would scale both pictures anew. */
const ownLayer = { willChange: "opacity" } as ImageStyle;

/**
 * Plans by face size, so that rendering again with the same size hands over the same plan object
 * instead of a new one.
 */
const dozes = new Map<number, MotionPlan>();
/** A sleeper's breath that rises by a part of the face's size. */
function dozeOf(size: number): MotionPlan {
  // Fades in over the first 15 % and out over the last 15 %: at turn 0.075 the opacity is 0.5,
  // from 0.15 to 0.85 it is 1. Being invisible at both ends hides the leap back down. A face of
  // 100 lets it rise by 12.
  const rise = (turn: number) => ({
    opacity: Math.min(1, turn / 0.15, (1 - turn) / 0.15),
    translateY: -0.12 * size * turn,
  });
  const plan = dozes.get(size) ?? planMotion(2200, rise, 20);
  dozes.set(size, plan);
  return plan;
}

/** 1 while the eyes are open, 0 while they are shut; blinks now and then. */
function useEyes(isBlinking: boolean, restsShut: boolean): Animated.Value {
  const [eyes] = useState(() => new Animated.Value(restsShut ? 0 : 1));
  useEffect(() => {
    // A blink that was cut off may have left the eyes shut, so every run starts from the resting
    // value.
    eyes.setValue(restsShut ? 0 : 1);
    if (!isBlinking) return;
    // With a duration of 1 ms the eyes switch rather than fade; the delay between the two steps is
    // what keeps them shut.
    const set = (toValue: number) => Animated.timing(eyes, { toValue, duration: 1, useNativeDriver: true });
    const blink = Animated.sequence([set(0), Animated.delay(110), set(1)]);
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      // The next wait starts only after a blink that ran to its end, so there is at most one
      // timer. The pause lies between 2200 and 4600 ms; a random 0.5 gives 3400.
      timer = setTimeout(() => blink.start(({ finished }) => finished && wait()), 2200 + Math.random() * 2400);
    };
    wait();
    // Both are needed: the timer may be pending or the blink may be running. Stopping reports
    // finished as false, so the callback doesn't set a new timer.
    return () => {
      clearTimeout(timer);
      blink.stop();
    };
  }, [eyes, isBlinking, restsShut]);
  return eyes;
}

/** Velmo's face, alive: it breathes, blinks, sleeps and glitters. */
export function VelmoAnimated({ expression = "awake", size = 100, animated = true, style }: Props) {
  const isAsleep = expression === "sleeping" || expression === "blink";
  const isHappy = expression === "happy";
  // The hook stands first so that it is called on every render; behind the flag it could be
  // skipped, which breaks the order of hooks. The breath also needs a size of at least 50, where
  // 50 * 0.02 reaches 1.
  const isMoving = useScreenShown() && animated;
  // Only the awake and happy faces blink. Tired and peeking keep their eyes open, and the two
  // sleeping ones rest with them shut.
  const eyes = useEyes(isMoving && (isHappy || expression === "awake"), isAsleep);
  const box = { width: size, height: size };
  // The two opacities mirror each other and add up to 1: with the eyes at 0 only the shut picture
  // shows, at 1 only the open one.
  const shut = eyes.interpolate({ inputRange: [0, 0.001, 1], outputRange: [1, 1, 0] });
  const open = eyes.interpolate({ inputRange: [0, 0.001, 1], outputRange: [0, 0, 1] });
  return (
    // A small face would grow by less than a pixel: nobody sees that, but it would be drawn anew all night.
    <EndlessMotion plan={breath} isRunning={isMoving && size * BREATH >= 1} style={[box, style]}>
      <View style={[box, styles.frame, { borderRadius: size / 2 }]}>
        <Animated.Image
          source={openFace}
          aria-label="Velmo"
          style={[box, ownLayer, { opacity: expression === "tired" ? 0.78 : open }]}
        />
        <Animated.Image source={closedFace} aria-hidden style={[box, ownLayer, styles.closed, { opacity: shut }]} />
      </View>
      {animated && isAsleep ? (
        <EndlessMotion plan={dozeOf(size)} isRunning={isMoving} style={styles.doze}>
          <Text style={styles.zzz}>Zzz</Text>
        </EndlessMotion>
      ) : null}
      {animated && isHappy ? (
        <>
          <EndlessMotion plan={twinkle} isRunning={isMoving} style={styles.warm}>
            <IconSpark size={12} color={Colors.brand.secondary} />
          </EndlessMotion>
          <EndlessMotion plan={twinkle} isRunning={isMoving} style={styles.cool}>
            <IconSpark size={10} color={Colors.brand.primaryLight} />
          </EndlessMotion>
        </>
      ) : null}
    </EndlessMotion>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: "hidden" },
  closed: { position: "absolute", top: 0, left: 0 },
  doze: { position: "absolute", top: "8%", right: "10%" },
  zzz: { fontSize: 14, fontWeight: "700", fontStyle: "italic", color: Colors.brand.primaryLight },
  warm: { position: "absolute", top: "6%", right: "8%" },
  cool: { position: "absolute", top: "12%", left: "8%" },
});
