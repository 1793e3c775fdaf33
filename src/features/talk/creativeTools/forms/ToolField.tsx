import { StyleSheet } from "react-native";
import { AppTextInput, Borders, Colors, Radius, Typography } from "@/ui";

interface Props {
  value: string;
  onChangeText: (text: string) => void;
  placeholder: string;
  /** More than one makes a text area. */
  lines?: number;
}

const PADDING = 11;
const LINE = 22;

export const ToolField = ({ lines = 1, placeholder, ...field }: Props) => (
  <AppTextInput
    {...field}
    aria-label={placeholder}
    placeholder={placeholder}
    multiline={lines > 1}
    style={[styles.field, { minHeight: lines * LINE + 2 * PADDING }]}
  />
);

const styles = StyleSheet.create({
  field: {
    ...Typography.styles.input,
    padding: PADDING,
    textAlignVertical: "top",
    borderRadius: Radius.input,
    color: Colors.text.primary,
    backgroundColor: Colors.bg.card2,
    ...Borders.card,
  },
});
