import closedFace from "@assets/velmo/velmo-blink.png";
import openFace from "@assets/velmo/velmo-open.png";
import { useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useScreenShown } from "../screenShown";
import { Colors } from "../theme";
import type { CharacterExpression } from "./expression";

interface Props {
  expression?: CharacterExpression;
  size?: number;
  animated?: boolean;
  style?: StyleProp<ViewStyle>;
}

const BREATH_MS = 2800;
/** How much it grows with a breath. */
const BREATH = 0.02;
const ZZZ_MS = 2200;
const SPARKLE_MS = 1400;

/** Runs a value from 0 to 1 again and again while it is wanted. */
function useCycle(isRunning: boolean, ms: number, thereAndBack: boolean, easing = Easing.linear): Animated.Value {
  const [value] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (!isRunning) return value.setValue(0);
    const move = (toValue: number) => Animated.timing(value, { toValue, duration: ms, easing, useNativeDriver: true });
    const cycle = Animated.loop(thereAndBack ? Animated.sequence([move(1), move(0)]) : move(1));
    cycle.start();
    return () => cycle.stop();
  }, [value, isRunning, ms, thereAndBack, easing]);
  return value;
}

/** 1 while the eyes are open, 0 while they are shut; blinks now and then. */
function useEyes(isBlinking: boolean, restsShut: boolean): Animated.Value {
  const [eyes] = useState(() => new Animated.Value(restsShut ? 0 : 1));
  useEffect(() => {
    eyes.setValue(restsShut ? 0 : 1);
    if (!isBlinking) return;
    const set = (toValue: number) => Animated.timing(eyes, { toValue, duration: 1, useNativeDriver: true });
    const blink = Animated.sequence([set(0), Animated.delay(110), set(1)]);
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      timer = setTimeout(() => blink.start(({ finished }) => finished && wait()), 2200 + Math.random() * 2400);
    };
    wait();
    return () => {
      clearTimeout(timer);
      blink.stop();
    };
  }, [eyes, isBlinking, restsShut]);
  return eyes;
}

const sine = Easing.inOut(Easing.sin);

/** Velmo's face, alive: it breathes, blinks, sleeps and glitters. */
export function VelmoAnimated({ expression = "awake", size = 100, animated = true, style }: Props) {
  const isAsleep = expression === "sleeping" || expression === "blink";
  const isHappy = expression === "happy";
  const isMoving = useScreenShown() && animated;
  const eyes = useEyes(isMoving && (isHappy || expression === "awake"), isAsleep);
  // A small face would grow by less than a pixel: nobody sees that, but it would be drawn anew all night.
  const breath = useCycle(isMoving && size * BREATH >= 1, BREATH_MS, true, sine);
  const doze = useCycle(isMoving && isAsleep, ZZZ_MS, false);
  const sparkle = useCycle(isMoving && isHappy, SPARKLE_MS / 2, true);

  const scale = breath.interpolate({ inputRange: [0, 1], outputRange: [1, 1 + BREATH] });
  const twinkle = sparkle.interpolate({ inputRange: [0, 1], outputRange: [0.25, 1] });
  const dozeStyle = {
    opacity: doze.interpolate({ inputRange: [0, 0.15, 0.85, 1], outputRange: [0, 1, 1, 0] }),
    transform: [{ translateY: doze.interpolate({ inputRange: [0, 1], outputRange: [0, -size * 0.12] }) }],
  };
  const box = { width: size, height: size };
  const shut = eyes.interpolate({ inputRange: [0, 0.001, 1], outputRange: [1, 1, 0] });
  const open = eyes.interpolate({ inputRange: [0, 0.001, 1], outputRange: [0, 0, 1] });
  return (
    <Animated.View style={[box, { transform: [{ scale }] }, style]}>
      <View style={[box, styles.frame, { borderRadius: size / 2 }]}>
        <Animated.Image
          source={openFace}
          aria-label="Velmo"
          style={[box, { opacity: expression === "tired" ? 0.78 : open }]}
        />
        <Animated.Image source={closedFace} aria-hidden style={[box, styles.closed, { opacity: shut }]} />
      </View>
      {animated && isAsleep ? <Animated.Text style={[styles.zzz, dozeStyle]}>Zzz</Animated.Text> : null}
      {animated && isHappy ? (
        <>
          <Animated.Text style={[styles.warmSpark, { opacity: twinkle }]}>✦</Animated.Text>
          <Animated.Text style={[styles.coolSpark, { opacity: twinkle }]}>✦</Animated.Text>
        </>
      ) : null}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: "hidden" },
  closed: { position: "absolute", top: 0, left: 0 },
  zzz: {
    position: "absolute",
    top: "8%",
    right: "10%",
    fontSize: 14,
    fontWeight: "700",
    fontStyle: "italic",
    color: Colors.brand.primaryLight,
  },
  warmSpark: { position: "absolute", top: "6%", right: "8%", fontSize: 12, color: Colors.brand.secondary },
  coolSpark: { position: "absolute", top: "12%", left: "8%", fontSize: 10, color: Colors.brand.primaryLight },
});
