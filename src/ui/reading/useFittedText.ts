import { type RefObject, useEffect, useRef, useState } from "react";
import type { TextInputProps } from "react-native";
import { wait } from "@/core/async";
import { type FittedText, fitTyped, untouched } from "@/core/fitTyped";
import { hearNote } from "@/core/noteEar";

/**
 * How long help waits for the press that ends the typing, which may send the text: help must neither go with the same
 * tap nor keep the words from being sent.
 */
const PRESS_MS = 300;

function hear(unheard: RefObject<FittedText | null>, isDream: boolean): void {
  const typed = unheard.current;
  unheard.current = null;
  if (typed) void wait(PRESS_MS).then(() => hearNote(typed.whole, { isDream, shown: typed.counted }));
}

/**
 * A phone's own `maxLength` counts pinyin before it is characters, and then takes no more of it. Here the field may hold
 * more meanwhile, and whoever asks for its text never gets too much. Where only figures are typed, the phone's will do.
 * What had no room is heard once the field is left or its text is sent: nobody else ever reads it.
 */
export function useFittedText(field: TextInputProps, isDream = false): TextInputProps {
  const [typed, setTyped] = useState<FittedText | null>(null);
  const unheard = useRef<FittedText>(null);
  const {
    value,
    maxLength = Number.POSITIVE_INFINITY,
    inputMode = "text",
    keyboardType = "default",
    onChangeText,
    onBlur,
  } = field;
  const isAsTyped = typed !== null && typed.counted === value;

  const isEmpty = !value;
  useEffect(() => (isEmpty ? undefined : () => hear(unheard, isDream)), [isEmpty, isDream]);

  if (value === undefined || inputMode !== "text" || keyboardType !== "default") return {};
  return {
    maxLength: undefined,
    value: isAsTyped ? typed.shown : value,
    onChangeText(text) {
      const fitted = fitTyped(isAsTyped ? typed : untouched(value), text, maxLength);
      setTyped(fitted);
      unheard.current = fitted.whole === fitted.counted ? null : fitted;
      onChangeText?.(fitted.counted);
    },
    onBlur(event) {
      if (isAsTyped) setTyped(untouched(typed.counted));
      hear(unheard, isDream);
      onBlur?.(event);
    },
  };
}
