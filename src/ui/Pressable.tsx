import { isValidElement, type ReactNode } from "react";
// biome-ignore lint/style/noRestrictedImports: here alone
import { Pressable as PhonePressable, type PressableProps } from "react-native";
import { useTakesPress } from "./pressing";

/** The words on a button. A count among them changes, and it is the same button. */
function wordsIn(content: ReactNode): string {
  if (typeof content === "string") return content.replace(/\d+/g, "");
  if (Array.isArray(content)) return content.map(wordsIn).join("");
  return isValidElement<{ children?: ReactNode }>(content) ? wordsIn(content.props.children) : "";
}

/** What a press does: whoever ticks a box twice in a moment doesn't mean to untick it. */
function meaningOf({ children, ...props }: PressableProps): string {
  const words = wordsIn(props["aria-label"] ?? (typeof children === "function" ? "" : children));
  return [words, props["aria-checked"], props["aria-selected"], props["aria-expanded"]].join();
}

/** Whatever is pressed in the app: the second half of a double tap presses nothing new. */
export function Pressable({ onPress, ...props }: PressableProps) {
  const takesPress = useTakesPress(meaningOf(props));
  return (
    <PhonePressable
      {...props}
      onPress={
        onPress &&
        ((event) => {
          if (takesPress(event)) onPress(event);
        })
      }
    />
  );
}
