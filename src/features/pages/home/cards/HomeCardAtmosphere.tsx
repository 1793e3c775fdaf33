import { LinearGradient } from "expo-linear-gradient";
import type { ComponentType, ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { NightHills, QuietRoom } from "../art/atmospheres";

/** What lies behind each card. */
export const HOME_CARD_ATMOSPHERES = { overview: NightHills, deepAnalysis: NightHills, advice: QuietRoom } as const;

const VEIL = ["rgba(17,24,45,0.68)", "rgba(17,24,45,0.84)", "rgba(17,24,45,0.93)"] as const;

interface Props {
  asset: ComponentType;
  fallbackColor: string;
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  children: ReactNode;
}

/** A dimmed picture under a dark veil, so quiet that texts stand on it. */
export function HomeCardAtmosphere(props: Props) {
  const { asset: Picture, fallbackColor, style, contentStyle, accessibilityLabel, children } = props;
  return (
    <View
      role="group"
      aria-label={accessibilityLabel}
      style={[styles.frame, { backgroundColor: fallbackColor }, style]}
    >
      <View aria-hidden style={styles.picture}>
        <Picture />
      </View>
      <LinearGradient colors={VEIL} style={styles.veil} />
      <View style={contentStyle}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: "hidden", borderWidth: StyleSheet.hairlineWidth, borderColor: "rgba(255,255,255,0.12)" },
  picture: { ...StyleSheet.absoluteFill, opacity: 0.38, pointerEvents: "none" },
  veil: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
});
