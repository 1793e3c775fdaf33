import { type Ref, useState } from "react";
import type { TextInputProps } from "react-native";
import { AppTextInput, h5Styles, type TextField } from "@/ui";
import { fittingText, lineOf } from "./acts/shortLine";

interface Props extends Pick<TextInputProps, "placeholder" | "autoFocus" | "onFocus"> {
  label: string;
  /** What stood there when the field came. */
  initial: string;
  onChange: (line: string) => void;
  ref?: Ref<TextField>;
}

/** A line of one's own, of at most sixteen characters. What is typed belongs to the field: saving must not disturb it. */
export function ShortLineField({ label, initial, onChange, ...field }: Props) {
  const [typed, setTyped] = useState(initial);
  function change(text: string) {
    const fitting = fittingText(text);
    setTyped(fitting);
    onChange(lineOf(fitting));
  }
  return (
    <AppTextInput
      {...field}
      aria-label={label}
      value={typed}
      onChangeText={change}
      onBlur={() => setTyped(lineOf(typed))}
      returnKeyType="done"
      style={h5Styles.field}
    />
  );
}
