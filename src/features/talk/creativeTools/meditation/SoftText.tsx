/*
 * Fades a line of text in from nothing each time its string differs from the one before. The
 * string serves as the React key, so a change mounts a fresh Rising with its own opacity at 0,
 * while the same string again causes no new fade.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, type TextStyle } from "react-native";
import { AnimatedAppText } from "@/ui";

const RISE_MS = 700;

function Rising({ text, style }: { text: string; style: StyleProp<TextStyle> }) {
  const [opacity] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const rise = Animated.timing(opacity, {
      toValue: 1,
      duration: RISE_MS,
      easing: Easing.out(Easing.quad),
      useNativeDriver: true,
    });
    rise.start();
    // Ends a fade that is still running when its line is replaced or unmounted.
    return () => rise.stop();
  }, [opacity]);
  return <AnimatedAppText style={[style, { opacity }]}>{text}</AnimatedAppText>;
}

/** A text that comes up out of the dark whenever it changes. */
export function SoftText({ children, style }: { children: string; style: StyleProp<TextStyle> }) {
  return <Rising key={children} text={children} style={style} />;
}
