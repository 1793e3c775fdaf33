import { LinearGradient } from "expo-linear-gradient";
import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { Colors } from "@/ui";

interface Props {
  picture: ReactNode;
  /** What the picture sinks into, so that the small figures stand in the dark. */
  ground?: string;
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  children: ReactNode;
}

/** The night itself behind what is told of it: so dark that texts stand on it. */
export function HomeCardAtmosphere(props: Props) {
  const { picture, ground = Colors.bg.deep, accessibilityLabel } = props;
  return (
    <View role="group" aria-label={accessibilityLabel} style={[styles.frame, { backgroundColor: ground }, props.style]}>
      <View aria-hidden style={styles.picture}>
        {picture}
      </View>
      <LinearGradient colors={[`${ground}00`, `${ground}99`, ground]} locations={[0.52, 0.8, 1]} style={styles.veil} />
      <View style={props.contentStyle}>{props.children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: "hidden" },
  picture: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
  veil: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
});
