import { StyleSheet, View } from "react-native";
import Svg, { Circle, Defs, RadialGradient, Stop } from "react-native-svg";

const DISC = 240;
const HALO = DISC * 2;

type Light = readonly [offset: number, color: string, opacity: number];

/** Offsets reach to the halo's rim; the disc ends at the half. */
const LIGHTS: readonly Light[] = [
  [0, "#FFF5F0", 0.98],
  [0.08, "#FBEDF2", 0.95],
  [0.17, "#EBDDF8", 0.87],
  [0.26, "#D3CAFB", 0.75],
  [0.35, "#BDB8F5", 0.6],
  [0.43, "#A0A4EF", 0.43],
  [0.5, "#8792E8", 0.27],
  [0.58, "#7582DE", 0.155],
  [0.68, "#6676D2", 0.078],
  [0.8, "#5B6AC6", 0.03],
  [0.91, "#5563BC", 0.008],
  [1, "#5563BC", 0],
];

/** The lamp at full breath: warm white in its heart, lavender, and a blue glow that is lost in the dark. */
export function LampLight() {
  return (
    <View aria-hidden style={styles.disc}>
      <Svg width={HALO} height={HALO} viewBox="-1 -1 2 2" style={styles.halo}>
        <Defs>
          <RadialGradient id="lamp" gradientUnits="userSpaceOnUse" cx={0} cy={0} r={1}>
            {LIGHTS.map(([offset, color, opacity]) => (
              <Stop key={offset} offset={offset} stopColor={color} stopOpacity={opacity} />
            ))}
          </RadialGradient>
        </Defs>
        <Circle r={1} fill="url(#lamp)" />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  disc: { width: DISC, height: DISC, pointerEvents: "none" },
  halo: { position: "absolute", left: (DISC - HALO) / 2, top: (DISC - HALO) / 2 },
});
