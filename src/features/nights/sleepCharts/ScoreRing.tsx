import { type ReactNode, useId } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Circle, Defs, LinearGradient, Stop } from "react-native-svg";
import { Colors } from "@/ui";

interface Props {
  share: number;
  size?: number;
  width?: number;
  /** The colour towards which the ring lightens, from its top left on. */
  lightensTo?: string;
  children: ReactNode;
}

/** As much of the circle as the score is of a hundred, around the figure itself. */
export function ScoreRing({ share, size = 104, width = 4, lightensTo = Colors.brand.primary, children }: Props) {
  const light = useId();
  const [center, radius] = [size / 2, (size - width) / 2];
  const around = 2 * Math.PI * radius;
  const circle = { cx: center, cy: center, r: radius, strokeWidth: width, fill: "none" };
  return (
    <View style={[styles.ring, { width: size, height: size }]}>
      <View aria-hidden style={StyleSheet.absoluteFill}>
        <Svg width={size} height={size}>
          <Defs>
            {/* The arc is turned to begin at the top, and its light with it. */}
            <LinearGradient id={light} x1="1" y1="0" x2="0" y2="1">
              <Stop offset={0} stopColor={Colors.brand.primary} />
              <Stop offset={1} stopColor={lightensTo} />
            </LinearGradient>
          </Defs>
          <Circle {...circle} stroke={Colors.bg.card3} />
          {share > 0 ? (
            <Circle
              {...circle}
              stroke={`url(#${light})`}
              strokeLinecap="round"
              strokeDasharray={[share * around, around]}
              transform={`rotate(-90 ${center} ${center})`}
            />
          ) : null}
        </Svg>
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  ring: { alignItems: "center", justifyContent: "center" },
});
