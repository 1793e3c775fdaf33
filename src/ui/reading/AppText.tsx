import { type ComponentRef, createContext, type Ref, useContext } from "react";
import {
  Animated,
  type StyleProp,
  StyleSheet,
  Text,
  TextInput,
  type TextInputProps,
  type TextProps,
  type TextStyle,
} from "react-native";
import { Colors } from "../theme";
import { noteTyping } from "../touches";
import { useHeldTouches } from "../useSettled";
import { hasShortClauses, joinFigures, joinOnPhones, wholeStyle } from "./clauses";
import { useReadingPreferences } from "./ReadingPreferencesProvider";
import { getBodyFamily, getReadingStyle } from "./readingRules";
import type { ReadingPreferences } from "./readingStore";
import { useFittedText } from "./useFittedText";

const InsideText = createContext(false);

function readable(style: StyleProp<TextStyle>, preferences: ReadingPreferences, isNested: boolean) {
  const own = StyleSheet.flatten(style) ?? {};
  const patch = getReadingStyle(own, preferences, isNested);
  const fontFamily = getBodyFamily(patch ? { ...own, ...patch } : own, isNested);
  return patch || fontFamily ? [fontFamily && { fontFamily }, style, patch] : style;
}

export interface AppTextProps extends TextProps {
  /** No clause is torn: "…，记下来就 ↵ 好。" reads like a slip. For short sentences with room for half of one on a line. */
  keepsClauses?: boolean;
}

/** Every text of the app: follows the user's reading size and weight. */
export function AppText({ style, children, keepsClauses, ...props }: AppTextProps) {
  const preferences = useReadingPreferences();
  const isNested = useContext(InsideText);
  const isPlain = typeof children === "string" || typeof children === "number";
  const look = readable(style, preferences, isNested);
  if (keepsClauses && typeof children === "string" && hasShortClauses(children)) {
    return (
      <Text {...props} style={[look, wholeStyle]}>
        {joinOnPhones(joinFigures(children))}
      </Text>
    );
  }
  return (
    // An iPhone otherwise leaves a single character on the last line.
    <Text lineBreakStrategyIOS="push-out" {...props} style={look}>
      {isNested || isPlain ? children : <InsideText.Provider value>{children}</InsideText.Provider>}
    </Text>
  );
}

/** A field, for moving the focus to it. */
export type TextField = ComponentRef<typeof TextInput>;

interface FieldProps extends TextInputProps {
  ref?: Ref<TextField>;
  /** What is written in the field is a dream. */
  isDream?: boolean;
}

export function AppTextInput({ style, onChange, isDream, ...props }: FieldProps) {
  const heldTouches = useHeldTouches();
  return (
    <TextInput
      placeholderTextColor={Colors.text.muted}
      selectionColor={Colors.brand.primary}
      keyboardAppearance="dark"
      {...props}
      {...useFittedText(props, isDream)}
      onChange={(event) => {
        noteTyping();
        onChange?.(event);
      }}
      style={[styles.field, readable(style, useReadingPreferences(), false), heldTouches]}
    />
  );
}

const styles = StyleSheet.create({
  /** The caret shows the focus, as on a phone: no bright browser ring at night. */
  field: { outlineStyle: "solid", outlineWidth: 0 },
});

export const AnimatedAppText = Animated.createAnimatedComponent(AppText);
