import { StyleSheet, View, type ViewStyle } from "react-native";
import { PressureSlashStage, type StageProps } from "./PressureSlashStage";
import type { Point } from "./trail";
import { type SlashTouch, useSlashTouch } from "./useSlashTouch";

interface Props extends SlashTouch, Omit<StageProps, "activeTrail"> {
  /** What a screen reader calls it. */
  label: string;
}

/** Cuts of a user who can't see where to draw them, each a little beside the last one. */
function cutAcross(size: number, count: number): Point[] {
  const lean = ((count % 5) - 2) * 0.1;
  return [0.15, 0.5, 0.85].map((part) => ({ x: size * part, y: size * (0.5 + lean + (0.5 - part) * 0.6) }));
}

/** The stage under a finger that cuts. */
export function SlashPad({ label, margin = 0, rules, isActive, onSlash, onTouching, ...stage }: Props) {
  const { size, cutCount } = stage;
  const { trail, touches } = useSlashTouch({ size, margin, rules, isActive, onSlash, onTouching });
  const cut = () => {
    if (isActive) onSlash(cutAcross(size, cutCount));
  };
  return (
    <View
      {...touches}
      accessible
      role="button"
      aria-label={label}
      aria-disabled={!isActive}
      // A double tap is a cut: Android tells it as an action, an iPhone as a tap.
      accessibilityActions={[{ name: "activate", label: "划一刀" }]}
      onAccessibilityAction={cut}
      onAccessibilityTap={cut}
      style={[{ padding: margin }, styles.pad]}
    >
      <PressureSlashStage {...stage} activeTrail={trail} />
    </View>
  );
}

const styles = StyleSheet.create({
  /** Browsers would scroll the page with the finger. */
  pad: { userSelect: "none", touchAction: "none" } as ViewStyle,
});
