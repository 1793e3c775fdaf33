import { useState } from "react";
import type { TextInputProps } from "react-native";
import { type FittedText, fitTyped } from "@/core/fitTyped";

/**
 * A phone's own `maxLength` counts pinyin before it is characters, and then takes no more of it. Here the field may hold
 * more meanwhile, and whoever asks for its text never gets too much. Where only figures are typed, the phone's will do.
 */
export function useFittedText(field: TextInputProps): TextInputProps {
  const [typed, setTyped] = useState<FittedText | null>(null);
  const {
    value,
    maxLength = Number.POSITIVE_INFINITY,
    inputMode = "text",
    keyboardType = "default",
    onChangeText,
    onBlur,
  } = field;
  if (value === undefined || inputMode !== "text" || keyboardType !== "default") return {};
  return {
    maxLength: undefined,
    value: typed?.counted === value ? typed.shown : value,
    onChangeText(text) {
      const fitted = fitTyped(value, text, maxLength);
      setTyped(fitted);
      onChangeText?.(fitted.counted);
    },
    onBlur(event) {
      setTyped(null);
      onBlur?.(event);
    },
  };
}
