import { useRef } from "react";
import { Platform, StyleSheet, Switch, View } from "react-native";
import { type PressEvent, useTakesPress } from "./pressing";
import { Colors } from "./theme";

/** Browsers only: their switch turns its thumb green otherwise. */
const BROWSER_COLORS = { activeThumbColor: Colors.text.primary };
/** Seen on a sheet and on a card, also in the dark. */
const OFF = "#727D9C";
/** A browser's switch is hit through its label, a phone's through `hitSlop`. */
const TARGET = Platform.OS === "web" ? ({ role: "label" } as object) : {};

interface Props {
  label: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled?: boolean;
}

/** The app's switch; `label` is for screen readers. */
export function AppSwitch({ label, value, onChange, disabled }: Props) {
  const takesPress = useTakesPress(`${value}`);
  /** The system's switch says only that it was moved: its touch comes by the view around it. */
  const touch = useRef<PressEvent>(undefined);
  return (
    <View
      {...TARGET}
      onStartShouldSetResponderCapture={({ timeStamp, nativeEvent: { pageX, pageY } }) => {
        touch.current = { timeStamp, nativeEvent: { pageX, pageY } };
        return false;
      }}
      style={styles.target}
    >
      <Switch
        {...BROWSER_COLORS}
        aria-label={label}
        value={value}
        disabled={disabled}
        onValueChange={(next) => {
          const isMeant = !touch.current || takesPress(touch.current);
          touch.current = undefined;
          if (isMeant) onChange(next);
        }}
        hitSlop={10}
        trackColor={{ false: OFF, true: Colors.brand.primary }}
        thumbColor={Colors.text.primary}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  target: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
});
