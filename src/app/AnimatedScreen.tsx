import { type ReactNode, useEffect, useState } from "react";
import { Animated, StyleSheet } from "react-native";
import { Motion, ScreenShownContext } from "@/ui";

const HIDDEN_OFFSET = 8;

/** One of the screens that stay mounted: fades in while it slides up, and is out of reach while another is shown. */
export function AnimatedScreen({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const [shown] = useState(() => new Animated.Value(isActive ? 1 : 0));

  useEffect(() => {
    const transition = Animated.timing(shown, {
      toValue: isActive ? 1 : 0,
      duration: Motion.duration.fast,
      useNativeDriver: true,
    });
    transition.start();
    return () => transition.stop();
  }, [shown, isActive]);

  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [HIDDEN_OFFSET, 0] });
  return (
    <Animated.View
      style={[StyleSheet.absoluteFill, { opacity: shown, transform: [{ translateY }], zIndex: isActive ? 1 : 0 }]}
      pointerEvents={isActive ? "auto" : "none"}
      aria-hidden={!isActive}
      importantForAccessibility={isActive ? "auto" : "no-hide-descendants"}
      accessibilityElementsHidden={!isActive}
    >
      <ScreenShownContext value={isActive}>{children}</ScreenShownContext>
    </Animated.View>
  );
}
