import { Pressable, type StyleProp, StyleSheet, type TextStyle } from "react-native";
import { AppText } from "./reading/AppText";

interface Props {
  label: string;
  onPress: () => void;
  textStyle: StyleProp<TextStyle>;
}

/** The link at the end of a heading: as high as a fingertip, without making its row higher. */
export function TextLink({ label, onPress, textStyle }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.area, pressed && styles.pressed]}
    >
      <AppText style={textStyle}>{label}</AppText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { flexShrink: 1, marginVertical: -12, marginHorizontal: -8, paddingVertical: 12, paddingHorizontal: 8 },
  pressed: { opacity: 0.7 },
});
