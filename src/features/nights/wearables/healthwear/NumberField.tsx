import { StyleSheet } from "react-native";
import { AppTextInput, BorderColor, Colors, Radius, Spacing, Typography } from "@/ui";

interface Props {
  label: string;
  value: string;
  onChange: (text: string) => void;
  onEnd?: () => void;
}

/** The whole number that the text begins with, also in wide digits; 0 without one. */
export const numberIn = (text: string): number => Number.parseInt(text.normalize("NFKC"), 10) || 0;

export const NumberField = ({ label, value, onChange, onEnd }: Props) => (
  <AppTextInput
    aria-label={label}
    placeholder={label}
    value={value}
    onChangeText={onChange}
    onBlur={onEnd}
    keyboardType="number-pad"
    inputMode="numeric"
    returnKeyType="done"
    maxLength={6}
    style={styles.field}
  />
);

const styles = StyleSheet.create({
  field: {
    ...Typography.styles.input,
    width: 104,
    minHeight: 44,
    paddingHorizontal: Spacing.md,
    borderWidth: 1,
    borderColor: BorderColor.interactive,
    borderRadius: Radius.input,
    color: Colors.text.primary,
    textAlign: "center",
  },
});
