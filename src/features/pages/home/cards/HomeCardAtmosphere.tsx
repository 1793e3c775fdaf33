import { LinearGradient } from "expo-linear-gradient";
import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { Colors } from "@/ui";
import { NightHills } from "../art/NightHills";

/** The hills sink into the page, and the small figures stand in the dark. */
const VEIL = [`${Colors.bg.deep}00`, `${Colors.bg.deep}99`, Colors.bg.deep] as const;

interface Props {
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  children: ReactNode;
}

/** The night itself behind what is told of it: so dark that texts stand on it. */
export const HomeCardAtmosphere = ({ style, contentStyle, accessibilityLabel, children }: Props) => (
  <View role="group" aria-label={accessibilityLabel} style={[styles.frame, style]}>
    <View aria-hidden style={styles.picture}>
      <NightHills />
    </View>
    <LinearGradient colors={VEIL} locations={[0.52, 0.8, 1]} style={styles.veil} />
    <View style={contentStyle}>{children}</View>
  </View>
);

const styles = StyleSheet.create({
  frame: { overflow: "hidden", backgroundColor: Colors.bg.deep },
  picture: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
  veil: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
});
