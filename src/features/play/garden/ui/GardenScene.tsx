import picture from "@assets/garden/garden-moonlight-scene.webp";
import { type ReactNode, useState } from "react";
import { Animated, Easing, Image, type LayoutChangeEvent, StyleSheet, useWindowDimensions } from "react-native";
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

interface Props {
  pulse: Pick<ReturnType<typeof useGardenPulse>, "scale" | "veil">;
  /** What stands in it. */
  children: ReactNode;
}

export const GardenScene = ({ pulse: { scale, veil }, children }: Props) => (
  <Animated.View style={[styles.fill, { transform: [{ scale }] }]}>
    <Image source={picture} resizeMode="stretch" resizeMethod="resize" aria-hidden style={styles.picture} />
    {children}
    <Animated.View style={[styles.fill, styles.veil, { opacity: veil }]} />
  </Animated.View>
);

const styles = StyleSheet.create({
  fill: StyleSheet.absoluteFill,
  picture: { ...StyleSheet.absoluteFill, width: "100%", height: "100%" },
  veil: { zIndex: 19, backgroundColor: "#E6ECFF", pointerEvents: "none" },
});
