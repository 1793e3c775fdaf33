/*
 * Plays a burst of five sparks and a gain label at one point of the garden. The progress of each
 * spark drives its fading, sideways drift, rise and size. The end is reported through the label
 * alone, so the caller should keep the whole effect mounted until then.
 */
import { Animated, Easing, StyleSheet, View } from "react-native";
import { GainLabel } from "../ui/GainLabel";
import { along, useFlight } from "../ui/motion";

export interface SeGainFx {
  id: string;
  /** In points of the garden. */
  x: number;
  y: number;
  earned: number;
}

const PACE = { count: 5, duration: 920, gap: 48, easing: Easing.out(Easing.ease) };
const SPARK = 11;

/** What was earned rises from where the pest stood. */
export function GardenSeGainFx({ fx: { x, y, earned }, onDone }: { fx: SeGainFx; onDone: () => void }) {
  const sparks = useFlight(PACE);
  return (
    <View style={styles.layer}>
      {sparks.map((spark, index) => {
        // Centres the burst, from -2 to 2, and so depends on the count of five. The first spark
        // starts 18 points left of x, drifts 24 further and rises 100, while the last one rises
        // 124.
        const aside = index - 2;
        return (
          <Animated.View
            key={aside}
            style={[
              styles.spark,
              { left: x + aside * 9 - SPARK / 2, top: y - SPARK / 2 },
              {
                opacity: along(spark, [0, 0.12, 0.7, 1], [0, 1, 1, 0]),
                transform: [
                  { translateX: along(spark, [0, 1], [0, aside * 12]) },
                  { translateY: along(spark, [0, 1], [0, -100 - 6 * index]) },
                  { scale: along(spark, [0, 0.3, 1], [0.4, 1.05, 0.55]) },
                ],
              },
            ]}
          />
        );
      })}
      <View style={[styles.label, { left: x - 48, top: y - 28 }]}>
        <GainLabel earned={earned} way="scene" onDone={onDone} />
      </View>
    </View>
  );
}

/**
 * The layer covers the scene but takes no touches, so the garden below stays usable.
 */
const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 30, pointerEvents: "none" },
  spark: {
    position: "absolute",
    width: SPARK,
    height: SPARK,
    borderRadius: SPARK / 2,
    backgroundColor: "#FFE9B0",
    boxShadow: "0 0 10px 3px rgba(255,220,140,0.6)",
  },
  label: { position: "absolute" },
});
