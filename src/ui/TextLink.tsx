import { StyleSheet } from "react-native";
import { h5Styles } from "./h5/styles";
import { Pressable } from "./Pressable";
import { AppText } from "./reading/AppText";

interface Props {
  label: string;
  accessibilityLabel?: string;
  onPress: () => void;
}

/** The link at the end of a heading: as high as a fingertip, without making its row higher. */
export function TextLink({ label, accessibilityLabel = label, onPress }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      onPress={onPress}
      style={({ pressed }) => [styles.area, pressed && styles.pressed]}
    >
      <AppText style={h5Styles.sectionAction}>{label}</AppText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: {
    flexShrink: 1,
    minWidth: 44,
    alignItems: "center",
    marginVertical: -12,
    marginHorizontal: -8,
    paddingVertical: 12,
    paddingHorizontal: 8,
  },
  pressed: { opacity: 0.7 },
});
