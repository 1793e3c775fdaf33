/*
 * A text input in the app's field style that uses its placeholder as its accessible name too,
 * because it draws no separate label.
 */
import { AppTextInput, h5Styles } from "@/ui";

interface Props {
  value: string;
  onChangeText: (text: string) => void;
  placeholder: string;
  /** More than one makes a text area. */
  lines?: number;
  editable?: boolean;
}

const LINE = 22;

/**
 * The three lines that StandardForm asks for give a least height of 3 * 22 + 26 = 92.
 */
export const ToolField = ({ lines = 1, placeholder, ...field }: Props) => (
  <AppTextInput
    {...field}
    aria-label={placeholder}
    placeholder={placeholder}
    multiline={lines > 1}
    style={[h5Styles.field, lines > 1 && { minHeight: lines * LINE + 26, textAlignVertical: "top" }]}
  />
);
