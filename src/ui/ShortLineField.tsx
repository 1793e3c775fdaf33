import { type Ref, useState } from "react";
import type { TextInputProps } from "react-native";
import { fitTyped, untouched } from "@/core/fitTyped";
import { h5Styles } from "./h5";
import { AppTextInput, type TextField } from "./reading/AppText";

interface Props extends Pick<TextInputProps, "placeholder" | "autoFocus" | "onFocus"> {
  label: string;
  longest: number;
  /** What stood there when the field came. */
  initial: string;
  /** The line, and all that was typed with it: whoever listens for danger hears that. */
  onChange: (line: string, whole: string) => void;
  ref?: Ref<TextField>;
}

/** A line of one's own, of at most `longest` characters. What is typed belongs to the field: saving must not disturb it. */
export function ShortLineField({ label, longest, initial, onChange, ...field }: Props) {
  const [text, setText] = useState(() => untouched(initial));
  function change(typed: string) {
    const next = fitTyped(text, typed, longest);
    setText(next);
    onChange(next.counted.trim(), next.whole);
  }
  return (
    <AppTextInput
      {...field}
      aria-label={label}
      value={text.shown}
      onChangeText={change}
      onBlur={() => setText({ ...text, shown: text.counted.trim() })}
      returnKeyType="done"
      style={h5Styles.field}
    />
  );
}
