import picture from "@assets/garden/garden-moonlight-scene.webp";
import { type ReactNode, useState } from "react";
import { Animated, Easing, Image, type LayoutChangeEvent, StyleSheet, useWindowDimensions, View } from "react-native";
import { pulse } from "@/platform/haptics";

export interface ViewSize {
  width: number;
  height: number;
}

/** The garden's room, whose picture is stretched: all places are fractions of it. */
export function useViewSize() {
  const window = useWindowDimensions();
  const [measured, setMeasured] = useState<ViewSize>();
  const { width, height } = measured ?? window;
  return {
    size: { width, height },
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
      if (layout.width > 0 && layout.height > 0) setMeasured({ width: layout.width, height: layout.height });
    },
  };
}

/** A breath that goes through the whole garden when it has become lighter. */
export function useGardenPulse() {
  const [scale] = useState(() => new Animated.Value(1));
  const [veil] = useState(() => new Animated.Value(0));
  const ease = Easing.out(Easing.ease);
  const to = (value: Animated.Value, toValue: number, duration: number, easing = ease) =>
    Animated.timing(value, { toValue, duration, easing, useNativeDriver: true });
  return {
    scale,
    veil,
    breathe() {
      pulse([0, 16, 40, 12]);
      Animated.parallel([
        Animated.sequence([to(scale, 1.012, 180), to(scale, 1, 420, Easing.inOut(Easing.ease))]),
        Animated.sequence([to(veil, 0.08, 220), to(veil, 0, 520)]),
      ]).start();
    },
  };
}

/** The picture's height for its width. */
const SHAPE = 2688 / 1216;
/** Nothing is sown or chased above it. */
const HORIZON = 0.327;

interface Props {
  size: ViewSize;
  pulse: Pick<ReturnType<typeof useGardenPulse>, "scale" | "veil">;
  /** What stands in the garden. */
  children: ReactNode;
}

/** The sky keeps its shape, and loses of its height what a short phone has no room for: a stretched moon is an egg. */
function Sky({ width, height }: ViewSize) {
  const whole = Math.max(height, width * SHAPE);
  return (
    <View aria-hidden style={[styles.sky, { height: HORIZON * height }]}>
      <Image
        source={picture}
        resizeMode="stretch"
        resizeMethod="resize"
        style={[styles.above, { height: whole, bottom: (HORIZON - 1) * whole }]}
      />
    </View>
  );
}

export const GardenScene = ({ size, pulse: { scale, veil }, children }: Props) => (
  <Animated.View style={[styles.fill, { transform: [{ scale }] }]}>
    <Image source={picture} resizeMode="stretch" resizeMethod="resize" aria-hidden style={styles.picture} />
    <Sky {...size} />
    {children}
    <Animated.View style={[styles.fill, styles.veil, { opacity: veil }]} />
  </Animated.View>
);

const styles = StyleSheet.create({
  fill: StyleSheet.absoluteFill,
  picture: { ...StyleSheet.absoluteFill, width: "100%", height: "100%" },
  sky: { position: "absolute", top: 0, left: 0, right: 0, overflow: "hidden" },
  above: { position: "absolute", left: 0, width: "100%" },
  veil: { zIndex: 19, backgroundColor: "#E6ECFF", pointerEvents: "none" },
});
