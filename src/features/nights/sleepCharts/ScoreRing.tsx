import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Circle } from "react-native-svg";
import { Colors } from "@/ui";

const SIZE = 104;
const WIDTH = 4;

/** As much of the circle as the score is of a hundred, around the figure itself. */
export function ScoreRing({ share, children }: { share: number; children: ReactNode }) {
  const [center, radius] = [SIZE / 2, (SIZE - WIDTH) / 2];
  const around = 2 * Math.PI * radius;
  const circle = { cx: center, cy: center, r: radius, strokeWidth: WIDTH, fill: "none" };
  return (
    <View style={styles.ring}>
      <View aria-hidden style={StyleSheet.absoluteFill}>
        <Svg width={SIZE} height={SIZE}>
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
  ring: { width: SIZE, height: SIZE, alignItems: "center", justifyContent: "center" },
});
