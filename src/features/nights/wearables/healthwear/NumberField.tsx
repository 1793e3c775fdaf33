/*
 * A centred field for at most six characters that opens the number keypad; it keeps no text
 * itself, so `value` has to follow what `onChange` reports.
 */
import { StyleSheet } from "react-native";
import { AppTextInput, h5Styles } from "@/ui";

interface Props {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /**
   * Runs when the field loses focus, whether or not the text has changed.
   */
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
    style={[h5Styles.field, styles.number]}
  />
);

const styles = StyleSheet.create({
  number: { width: 104, textAlign: "center" },
});
