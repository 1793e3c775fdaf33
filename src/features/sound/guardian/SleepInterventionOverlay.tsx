/*
 * Shows a short line on a nearly black screen, fading in and, after thirty seconds or a tap, out
 * again. One animated value drives the opacity of the whole view. The parent owns visible: the
 * overlay calls onDismiss once a fade has finished, and the parent must then hide it.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { AppModal, AppText, Pressable } from "@/ui";
import { simulateEvent } from "./engine";

const MOST_CHARACTERS = 10;
const SHOWN_MS = 30_000;
const RISE_MS = 1200;
const FADE_MS = 800;
const CLOSE_MS = 400;

interface Props {
  visible: boolean;
  word: string;
  onDismiss: () => void;
}

/** A few words in a dark room, hardly brighter than it, which go by themselves. */
export function SleepInterventionOverlay({ visible, word, onDismiss }: Props) {
  const [light] = useState(() => new Animated.Value(0));
  const [line, setLine] = useState("");
  // As an effect event it sees the latest onDismiss without being a dependency, so a new callback
  // from the parent doesn't restart the timer.
  const fade = useEffectEvent((duration: number) => {
    const sinking = Animated.timing(light, { toValue: 0, duration, useNativeDriver: true });
    // A fade that is interrupted reports finished as false, and then onDismiss isn't called.
    sinking.start(({ finished }) => finished && onDismiss());
  });
  useEffect(() => {
    if (!visible) {
      // Setting the value also stops a running animation, and the next opening starts from dark.
      light.setValue(0);
      return;
    }
    setLine((word || simulateEvent().word || "我在。").slice(0, MOST_CHARACTERS));
    Animated.timing(light, { toValue: 1, duration: RISE_MS, useNativeDriver: true }).start();
    // The time counts from the start of the rise, so the line stands at full light for about 28.8
    // seconds. A new word while visible clears this timer and starts another thirty seconds.
    const timer = setTimeout(() => fade(FADE_MS), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [visible, word, light]);
  return (
    <AppModal visible={visible} transparent animationType="none" onRequestClose={() => fade(CLOSE_MS)}>
      <Animated.View style={[styles.night, { opacity: light }]}>
        <AppText numberOfLines={1} style={styles.line}>
          {line}
        </AppText>
        <View style={styles.foot}>
          <Pressable role="button" onPress={() => fade(CLOSE_MS)}>
            <AppText style={styles.hint}>（测试模式：点击提前关闭）</AppText>
          </Pressable>
        </View>
      </Animated.View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  night: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: "rgba(0, 0, 0, 0.85)" },
  line: { fontSize: 16, fontWeight: "300", letterSpacing: 2, color: "rgba(255, 255, 255, 0.08)" },
  foot: { position: "absolute", bottom: 60 },
  hint: { fontSize: 12, color: "rgba(255, 255, 255, 0.15)" },
});
