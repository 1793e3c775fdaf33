import { type ReactNode, useDeferredValue, useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { Motion, ScreenShownContext } from "@/ui";

const HIDDEN_OFFSET = 8;
const ACTIVE = { zIndex: 1, pointerEvents: "auto" } as const;
const HIDDEN = { zIndex: 0, pointerEvents: "none" } as const;

/** One of the screens that stay mounted: fades in while it slides up, and is out of reach while another is shown. */
export function AnimatedScreen({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const [shown] = useState(() => new Animated.Value(isActive ? 1 : 0));
  /** What moves within may begin and rest a moment later: the tap is answered first. */
  const isAlive = useDeferredValue(isActive);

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
      style={[
        StyleSheet.absoluteFill,
        { opacity: shown, transform: [{ translateY }], ...(isActive ? ACTIVE : HIDDEN) },
      ]}
      aria-hidden={!isActive}
      importantForAccessibility={isActive ? "auto" : "no-hide-descendants"}
      accessibilityElementsHidden={!isActive}
    >
      <View style={styles.within}>
        <ScreenShownContext value={isAlive}>{children}</ScreenShownContext>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  /** The inner view answers touches itself: a browser would pass on the screen's answer, and style all within anew. */
  within: { flex: 1, pointerEvents: "auto" },
});
