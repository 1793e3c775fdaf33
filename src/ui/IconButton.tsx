/*
 * Draws a line icon, looked up by its string name, in the middle of a square press area. The
 * square's size, the dimming when pressed or disabled, and the caller's `style` are layered in
 * that order, so `style` can override all the others.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { getLineIcon } from "./icons/getLineIcon";
import { Pressable } from "./Pressable";
import { Colors, Radius } from "./theme";

interface Props {
  icon: string;
  onPress?: () => void;
  /**
   * The icon brings no words of its own, so this is the only name the button has.
   */
  accessibilityLabel?: string;
  size?: number;
  color?: string;
  active?: boolean;
  disabled?: boolean;
  /**
   * Side of the square that takes the press: by default an icon of 20 sits in a square of 44, with
   * 12 free on each side.
   */
  hitSize?: number;
  style?: StyleProp<ViewStyle>;
}

export function IconButton(props: Props) {
  const { icon, size = 20, color = Colors.text.secondary, active, disabled, hitSize = 44 } = props;
  const Icon = getLineIcon(icon);
  return (
    <Pressable
      role="button"
      aria-label={props.accessibilityLabel}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={props.onPress}
      style={({ pressed }) => [
        styles.button,
        { width: hitSize, height: hitSize },
        pressed && styles.pressed,
        disabled && styles.disabled,
        props.style,
      ]}
    >
      <Icon size={size} color={color} active={active} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { alignItems: "center", justifyContent: "center", borderRadius: Radius.pill },
  pressed: { opacity: 0.7 },
  disabled: { opacity: 0.4 },
});
