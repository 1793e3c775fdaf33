import { LinearGradient } from "expo-linear-gradient";
import { useRef, useState } from "react";
import { type AccessibilityActionEvent, type GestureResponderEvent, StyleSheet, View } from "react-native";
import { Colors, useTakesPress } from "@/ui";

/** The length of the upright fader's way, in points. */
export const SOUND_FADER_HEIGHT = 176;
const STEP = 0.05;
const { primary, primaryLight } = Colors.brand;

interface FaderProps {
  /** For screen readers. */
  label: string;
  /** 0 to 1, like what is reported. */
  value: number;
  onChange: (value: number) => void;
  onDragStart?: () => void;
  onDragEnd?: () => void;
}

const unit = (value: number): number => Math.min(1, Math.max(0, value));

/** One finger on a track. `place` turns its distance from the upper left corner into a value. */
function useFader(props: FaderProps & { disabled?: boolean }, place: (x: number, y: number) => number | undefined) {
  const { label, onChange, onDragStart, onDragEnd, disabled = false } = props;
  const takesPress = useTakesPress();
  const corner = useRef({ x: 0, y: 0 });
  const value = disabled ? 0 : unit(props.value);
  const report = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    const at = place(pageX - corner.current.x, pageY - corner.current.y);
    if (at !== undefined) onChange(unit(at));
  };
  const track = {
    accessible: true,
    role: "slider",
    "aria-label": label,
    "aria-disabled": disabled,
    "aria-valuemin": 0,
    "aria-valuemax": 100,
    "aria-valuenow": Math.round(value * 100),
    accessibilityActions: [{ name: "increment" }, { name: "decrement" }],
    onAccessibilityAction({ nativeEvent: { actionName } }: AccessibilityActionEvent) {
      if (!disabled) onChange(unit(value + (actionName === "increment" ? STEP : -STEP)));
    },
    onStartShouldSetResponder: (event: GestureResponderEvent) => !disabled && takesPress(event),
    onMoveShouldSetResponder: () => !disabled,
    // The page around it would like to scroll instead.
    onResponderTerminationRequest: () => false,
    onResponderGrant(event: GestureResponderEvent) {
      const { pageX, pageY, locationX, locationY } = event.nativeEvent;
      corner.current = { x: pageX - locationX, y: pageY - locationY };
      onDragStart?.();
      report(event);
      return true;
    },
    onResponderMove: report,
    onResponderRelease: () => onDragEnd?.(),
    onResponderTerminate: () => onDragEnd?.(),
  } as const;
  return { value, track };
}

interface VerticalProps extends FaderProps {
  disabled?: boolean;
  /** Whether the fader has no light, while there is nothing to hear. */
  isUnlit?: boolean;
}

export function VerticalFader({ isUnlit = false, ...props }: VerticalProps) {
  const { value, track } = useFader(props, (_x, y) => 1 - y / SOUND_FADER_HEIGHT);
  return (
    <View {...track} style={styles.upright}>
      <View style={styles.shaft}>
        <View style={[styles.risen, { height: `${value * 100}%` }]}>
          <LinearGradient colors={isUnlit ? [UNLIT, UNLIT] : [primaryLight, primary]} style={styles.upColors} />
        </View>
      </View>
      <View style={[styles.knob, isUnlit && styles.unlitKnob, { bottom: value * SOUND_FADER_HEIGHT - 14 }]}>
        <View style={[styles.disc, isUnlit && styles.unlitDisc]} />
      </View>
    </View>
  );
}

export function HorizontalFader(props: FaderProps) {
  const [width, setWidth] = useState(0);
  const { value, track } = useFader(props, (x) => (width ? x / width : undefined));
  return (
    <View {...track} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={styles.lying}>
      <View style={styles.rail}>
        <View style={[styles.run, { width: `${value * 100}%` }]}>
          <LinearGradient
            colors={[primary, primaryLight]}
            start={{ x: 0, y: 0 }}
            end={{ x: 1, y: 0 }}
            style={[styles.runColors, { width }]}
          />
        </View>
      </View>
      <View style={[styles.knob, styles.smallKnob, { left: value * width - 12 }]}>
        <View style={[styles.disc, styles.smallDisc]} />
      </View>
    </View>
  );
}

const RAIL = "rgba(255,255,255,0.09)";
const UNLIT = "rgba(255,255,255,0.12)";
const styles = StyleSheet.create({
  upright: { width: 44, height: SOUND_FADER_HEIGHT, alignItems: "center" },
  shaft: {
    width: 7,
    height: "100%",
    justifyContent: "flex-end",
    borderRadius: 4,
    overflow: "hidden",
    backgroundColor: RAIL,
    pointerEvents: "none",
  },
  risen: { width: "100%", justifyContent: "flex-end", overflow: "hidden" },
  /** The colours are as long as the whole way, whatever of it shows. */
  upColors: { height: SOUND_FADER_HEIGHT },
  lying: { flex: 1, height: 44, justifyContent: "center" },
  rail: { height: 5, borderRadius: 3, overflow: "hidden", backgroundColor: RAIL, pointerEvents: "none" },
  run: { height: "100%", overflow: "hidden" },
  runColors: { height: "100%" },
  knob: {
    position: "absolute",
    width: 28,
    height: 28,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 14,
    backgroundColor: Colors.brand.primaryGlowStrong,
    pointerEvents: "none",
  },
  disc: { width: 22, height: 22, borderRadius: 11, backgroundColor: "#AEB9F2" },
  unlitKnob: { backgroundColor: "transparent" },
  unlitDisc: { backgroundColor: "#4B5470" },
  smallKnob: { width: 24, height: 24, borderRadius: 12 },
  smallDisc: { width: 18, height: 18, borderRadius: 9 },
});
