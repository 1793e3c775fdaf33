/*
 * Draws the stamp to be held and shows how far the hold has come. Touches and accessibility
 * actions are passed to the hold it is given, which reports back in two forms: motion animates the
 * ring without new renders, while progress is a plain number for the label and the bar. While
 * isBusy is set the control is disabled and the label says so.
 */
import { useRef } from "react";
import { Animated, Image, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { picturesOf } from "./pictures";
import type { ActScript } from "./script";
import type { useHold } from "./useHold";

interface Props {
  script: ActScript;
  hold: ReturnType<typeof useHold>;
  isBusy: boolean;
}

/**
 * Kept outside the component, so each render passes the same array.
 */
const ACTIVATE = [{ name: "activate" }];

/** The stamp that is held until the act is done. Whoever can't see it holds it by activating it. */
export function HoldControl({ script, hold, isBusy }: Props) {
  const { motion, progress, start, release } = hold;
  // Tells onPress whether onPressIn came first. Without it a finger's press would call start() a
  // second time when it ends.
  const wasTouched = useRef(false);
  // Acts without a stamp of their own show their seed in a ring of the accent colour instead.
  const { stamp, seed } = picturesOf(script);
  const percent = Math.round(progress * 100);
  // Busy goes before the percentage, so a full hold doesn't keep showing 100% while the act is
  // being completed. A progress of 0.437 reads as 44%, and below 0.005 the idle text stays.
  const label = isBusy ? script.holdBusy : percent > 0 ? `${script.doing} ${percent}%` : script.holdIdle;
  // Halfway through the hold the ring has an opacity of 0.625 and a scale of 0.985.
  const ring = {
    borderColor: script.accent,
    opacity: motion.interpolate({ inputRange: [0, 1], outputRange: [0.25, 1] }),
    transform: [{ scale: motion.interpolate({ inputRange: [0, 1], outputRange: [0.85, 1.12] }) }],
  };
  return (
    <View style={styles.block}>
      <Pressable
        role="button"
        aria-label={script.holdIdle}
        aria-busy={isBusy}
        aria-disabled={isBusy}
        disabled={isBusy}
        // A tired thumb slides, and may leave the stamp by so much.
        pressRetentionOffset={80}
        hitSlop={12}
        onPressIn={() => {
          wasTouched.current = true;
          start();
        }}
        onPressOut={release}
        // A press that no finger began is a screen reader's.
        onPress={() => {
          if (!wasTouched.current) start();
          // Cleared after each press, so that a later press by a screen reader isn't taken for a
          // finger's.
          wasTouched.current = false;
        }}
        accessibilityActions={ACTIVATE}
        onAccessibilityAction={start}
        style={({ pressed }) => [styles.control, (pressed || percent > 0) && styles.pressed, isBusy && styles.busy]}
      >
        <Animated.View style={[styles.ring, ring]} />
        {stamp ? (
          <Image {...stamp} resizeMode="contain" style={styles.stamp} />
        ) : (
          <View style={[styles.orb, { borderColor: script.accent }]}>
            <Image {...seed} resizeMode="contain" style={styles.orbSeed} />
          </View>
        )}
      </Pressable>
      <AppText style={styles.label}>{label}</AppText>
      <View style={[h5Styles.track, styles.track]}>
        <View style={[h5Styles.fill, { width: `${percent}%`, backgroundColor: script.accent }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  block: { alignItems: "center", gap: Spacing.sm },
  control: { width: 96, height: 96, alignItems: "center", justifyContent: "center", userSelect: "none" },
  pressed: { transform: [{ scale: 0.96 }] },
  busy: { opacity: 0.4 },
  ring: { ...StyleSheet.absoluteFill, borderWidth: 3, borderRadius: 48, pointerEvents: "none" },
  stamp: { width: 88, height: 88 },
  orb: { width: 72, height: 72, alignItems: "center", justifyContent: "center", borderWidth: 2, borderRadius: 36 },
  orbSeed: { width: 64, height: 64 },
  label: { ...Typography.styles.action, color: Colors.text.primary, textAlign: "center" },
  track: { width: "70%" },
});
