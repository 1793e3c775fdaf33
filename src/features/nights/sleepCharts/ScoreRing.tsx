import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Circle } from "react-native-svg";
import { Colors } from "@/ui";

interface Props {
  share: number;
  size?: number;
  width?: number;
  children: ReactNode;
}

/** As much of the circle as the score is of a hundred, around the figure itself. */
export function ScoreRing({ share, size = 104, width = 4, children }: Props) {
  const [center, radius] = [size / 2, (size - width) / 2];
  const around = 2 * Math.PI * radius;
  const circle = { cx: center, cy: center, r: radius, strokeWidth: width, fill: "none" };
  return (
    <View style={[styles.ring, { width: size, height: size }]}>
      <View aria-hidden style={StyleSheet.absoluteFill}>
        <Svg width={size} height={size}>
          <Circle {...circle} stroke={Colors.bg.card3} />
          {share > 0 ? (
            <Circle
              {...circle}
              stroke={Colors.brand.primary}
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
