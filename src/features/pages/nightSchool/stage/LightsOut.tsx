/*
 * Covers the app in black, dims the screen and then shows the good-night words with a button. One
 * effect runs the sequence while the modal is visible: dim, fade the cover in, tell the parent
 * that it is dark, fade the words in. Its cleanup takes this back by stopping the animations,
 * ending the app state subscription and restoring the brightness.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, StyleSheet } from "react-native";
import { subscribeAppState } from "@/platform/appState";
import { AppModal, AppText, LiveText, Pressable, Spacing, Typography } from "@/ui";
import { Moon } from "@/ui/lineIcons";
import { dimToLightsOut, restoreBrightness } from "./brightness";

/**
 * They run one after the other, so the words stand in full 1600 + 1400 = 3000 ms after the start.
 */
const [COVER_MS, WORDS_MS] = [1600, 1400];

interface Props {
  visible: boolean;
  cohortCount: number;
  label: string;
  /** The dark has come: nothing else is seen any more. */
  onDark: () => void;
  onPress: () => void;
  /** The user leaves by the back button. */
  onLeave: () => void;
}

/** Black over everything, on a screen that hardly shines. */
export function LightsOut({ visible, cohortCount, label, onDark, onPress, onLeave }: Props) {
  // Both values are made once and stay the same objects, so listing them as dependencies does not
  // run the effect again.
  const [{ cover, words }] = useState(() => ({ cover: new Animated.Value(0), words: new Animated.Value(0) }));
  // Lets the parent pass a new onDark without restarting the effect, which would brighten the
  // screen and dim it again.
  const tellDark = useEffectEvent(onDark);
  useEffect(() => {
    if (!visible) return;
    // Comes at once and not after the cover, so the light sinks while the black is still fading
    // in.
    dimToLightsOut();
    // An iPhone would stay dark in other apps, too.
    const unfollow = subscribeAppState((isActive) => (isActive ? dimToLightsOut() : restoreBrightness()));
    const fadeIn = (value: Animated.Value, duration: number) =>
      Animated.timing(value, { toValue: 1, duration, useNativeDriver: true });
    const covering = fadeIn(cover, COVER_MS);
    const speaking = fadeIn(words, WORDS_MS);
    // The words wait for the full cover. If the fade is stopped early, finished is false, and
    // neither the parent is told nor the words begin.
    covering.start(({ finished }) => {
      if (!finished) return;
      tellDark();
      speaking.start();
    });
    // Runs on hiding as well as on unmounting. The subscription ends before the brightness is
    // restored, so a later return to the app cannot dim the screen again.
    return () => {
      covering.stop();
      speaking.stop();
      unfollow();
      restoreBrightness();
    };
  }, [visible, cover, words]);
  // The spoken label drops a closing arrow, so "晚安 ›" is read as "晚安", while the drawn text keeps
  // it.
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onLeave} aria-label="熄灯">
      <Animated.View style={[styles.cover, { opacity: cover }]}>
        <Animated.View style={[styles.words, { opacity: words }]}>
          <Moon size={34} strokeWidth={1.4} color={grey(0.4)} />
          <LiveText style={styles.title}>已熄灯 · 晚安</LiveText>
          {cohortCount > 0 ? <AppText style={styles.quiet}>{`${cohortCount} 位同学也睡了`}</AppText> : null}
          <Pressable role="button" aria-label={label.replace(/ ›$/, "")} onPress={onPress} style={styles.way}>
            <AppText style={styles.faint}>{label}</AppText>
          </Pressable>
        </Animated.View>
      </Animated.View>
    </AppModal>
  );
}

/**
 * Has to stand above the styles, which call it while the module loads. The component further up
 * may use it because it runs later.
 */
const grey = (strength: number) => `rgba(178,184,212,${strength})`;

const styles = StyleSheet.create({
  cover: { flex: 1, justifyContent: "center", backgroundColor: "#000000" },
  words: { alignItems: "center", gap: Spacing.md, padding: Spacing.xl },
  title: { ...Typography.styles.sectionTitle, color: grey(0.7), textAlign: "center" },
  quiet: { ...Typography.styles.secondary, color: grey(0.5), textAlign: "center" },
  way: { minHeight: 44, justifyContent: "center", marginTop: Spacing["3xl"], padding: Spacing.lg },
  faint: { ...Typography.styles.secondary, color: grey(0.5), textAlign: "center" },
});
