/*
 * Sends five drops from the harvested plant to the day's yield in the dock. Each has its own
 * progress from 0 to 1, from which its fade, path and size are read; useFlight is given the pace
 * and onDone.
 */
import { Animated, Easing, StyleSheet } from "react-native";
import { GARDEN_PLOT_LAYOUT } from "../rules/places";
import { along, useFlight } from "./motion";

const PACE = { count: 5, duration: 680, gap: 45, easing: Easing.inOut(Easing.ease) };
const DROP = 9;

interface Props {
  plotIndex: number;
  width: number;
  height: number;
  /** How far above the lower edge the day's yield stands. */
  yieldAt: number;
  onDone: () => void;
}

/** The dew flies from the plant into the day's yield. */
export function HarvestFlight({ plotIndex, width, height, yieldAt, onDone }: Props) {
  const drops = useFlight(PACE, onDone);
  // A plot without a place lets the drops start from the middle.
  const { x = 0.5, y = 0.5 } = GARDEN_PLOT_LAYOUT[plotIndex] ?? {};
  return drops.map((drop, index) => {
    // Runs from -2 to 2. The first drop starts 10 to the left and 6 lower than the middle one,
    // which makes an arch.
    const aside = index - 2;
    const start = { left: x * width + aside * 5 - DROP / 2, top: y * height - 24 + Math.abs(aside) * 3 - DROP / 2 };
    // Translation counts from the drop's own start, so taking that off makes all five meet in one
    // point. At width 400 and x 0.5 the middle drop starts at 195.5 and travels 104.
    const across = width * 0.76 - DROP / 2 - start.left;
    const down = height - yieldAt - DROP / 2 - start.top;
    return (
      <Animated.View
        key={aside}
        style={[
          styles.drop,
          start,
          {
            opacity: along(drop, [0, 0.08, 0.82, 1], [0, 1, 1, 0]),
            transform: [
              { translateX: along(drop, [0, 1], [0, across]) },
              { translateY: along(drop, [0, 0.45, 1], [0, -54 - 4 * index, down]) },
              { scale: along(drop, [0, 0.25, 1], [0.55, 1, 0.5]) },
            ],
          },
        ]}
      />
    );
  });
}

const styles = StyleSheet.create({
  drop: {
    position: "absolute",
    width: DROP,
    height: DROP,
    borderRadius: DROP / 2,
    backgroundColor: "#DDE6FF",
    boxShadow: "0 0 8px 2px rgba(150,175,255,0.7)",
    pointerEvents: "none",
  },
});
