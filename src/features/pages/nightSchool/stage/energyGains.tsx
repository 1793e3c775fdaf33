/*
 * Lets earned amounts float up over a page and vanish. The hook keeps a list of gains: `showGain`
 * adds one, the `floater` element draws each of them, and a gain whose animation has run to its
 * end takes itself off the list. The caller has to render `floater`, or nothing is seen.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { createId } from "@/core/ids";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";

/**
 * The id tells two gains of the same amount apart, both as a key and when one is removed.
 */
interface Gain {
  id: string;
  amount: number;
}

const RISE = 88;
/**
 * Fading in, holding and fading out take 1160 ms together, so a gain is invisible just before its
 * rise of 1200 ms ends.
 */
const [FADE_IN_MS, HELD_MS, FADE_OUT_MS, RISE_MS, SETTLE_MS] = [120, 520, 520, 1200, 200];

function FloatingGain({ amount, place, onGone }: { amount: number; place: number; onGone: () => void }) {
  const [{ opacity, rise, scale }] = useState(() => ({
    opacity: new Animated.Value(0),
    rise: new Animated.Value(0),
    scale: new Animated.Value(0.6),
  }));
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    const to = (value: Animated.Value, toValue: number, duration: number) =>
      Animated.timing(value, { toValue, duration, useNativeDriver: true });
    // The three run side by side, and the whole ends with the slowest. The spring has no fixed
    // length, so the gain may stay mounted a little after its rise.
    const flight = Animated.parallel([
      Animated.sequence([to(opacity, 1, FADE_IN_MS), Animated.delay(HELD_MS), to(opacity, 0, FADE_OUT_MS)]),
      to(rise, -RISE, RISE_MS),
      Animated.sequence([
        Animated.spring(scale, { toValue: 1.08, friction: 5, useNativeDriver: true }),
        to(scale, 1, SETTLE_MS),
      ]),
    ]);
    // An unmounted gain is stopped with `finished` false and so doesn't ask to be removed.
    flight.start(({ finished }) => finished && leave());
    return () => flight.stop();
  }, [opacity, rise, scale]);
  // Gains shown together stand below one another: places 0, 1 and 2 begin at 18%, 26% and 34% of
  // the height.
  return (
    <Animated.View
      style={[styles.gain, { top: `${18 + 8 * place}%`, opacity, transform: [{ translateY: rise }, { scale }] }]}
    >
      <AppText style={styles.amount}>{`+${amount}`}</AppText>
      <AppText style={styles.unit}>梦能量</AppText>
    </Animated.View>
  );
}

/** Shows what was earned, rising over the screen. */
export function useEnergyGainFloater(isDark = false) {
  const [gains, setGains] = useState<readonly Gain[]>([]);
  const showGain = (amount: number) => {
    // Zero, negative amounts, NaN and infinity show nothing. The list is built from its latest
    // state, so two gains in the same moment are both kept.
    if (Number.isFinite(amount) && amount > 0) setGains((others) => [...others, { id: createId("eg"), amount }]);
  };
  const floater = (
    <View style={[styles.sky, isDark && styles.dark]}>
      {gains.map(({ id, amount }, place) => (
        <FloatingGain
          key={id}
          amount={amount}
          place={place}
          onGone={() => setGains((others) => others.filter((other) => other.id !== id))}
        />
      ))}
    </View>
  );
  return { showGain, floater };
}

const styles = StyleSheet.create({
  sky: { ...StyleSheet.absoluteFill, zIndex: 40, pointerEvents: "none" },
  dark: { opacity: 0.5 },
  gain: {
    position: "absolute",
    alignSelf: "center",
    alignItems: "center",
    paddingHorizontal: Spacing.xl,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.card,
    backgroundColor: "rgba(28,34,56,0.86)",
  },
  amount: { ...Typography.styles.screenTitle, color: Colors.brand.primaryLight },
  unit: { ...Typography.styles.caption, color: Colors.text.secondary },
});
