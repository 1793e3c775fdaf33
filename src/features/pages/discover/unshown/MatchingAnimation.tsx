/*
 * Draws the waiting picture of a search: an icon that turns and swells, two lines of text and
 * three pulsing dots. One hook owns an animated value and a loop over it, starts the loop after
 * mounting and stops it on unmounting. The components turn that value, which runs between 0 and 1,
 * into an angle, a scale or an opacity.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography } from "@/ui";
import { Sparkles } from "@/ui/lineIcons";

/** Runs `make` again and again for as long as its view is there. */
function useLoop(make: (value: Animated.Value) => Animated.CompositeAnimation): Animated.Value {
  const [value] = useState(() => new Animated.Value(0));
  // Built once by the state initialiser; a new `make` from a later render is ignored, so the loop
  // is not restarted by redraws.
  const [loop] = useState(() => Animated.loop(make(value)));
  useEffect(() => {
    loop.start();
    return () => loop.stop();
  }, [loop]);
  return value;
}

/**
 * Linear easing keeps the turn at an even speed, so that 360deg passes into 0deg without a halt.
 */
const run = (value: Animated.Value, toValue: number, duration: number) =>
  Animated.timing(value, { toValue, duration, easing: Easing.linear, useNativeDriver: true });

export function Dot({ delay }: { delay: number }) {
  // The delay is inside the looped sequence and counts in each round: with a delay of 400 a round
  // takes 400 + 600 + 600 = 1600 ms.
  const light = useLoop((value) => Animated.sequence([Animated.delay(delay), run(value, 1, 600), run(value, 0, 600)]));
  const opacity = light.interpolate({ inputRange: [0, 1], outputRange: [0.3, 1] });
  return <Animated.View style={[styles.dot, { opacity }]} />;
}

export function MatchingAnimation() {
  const turn = useLoop((value) => run(value, 1, 3000));
  const growth = useLoop((value) => Animated.sequence([run(value, 1, 1000), run(value, 0, 1000)]));
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "360deg"] });
  const scale = growth.interpolate({ inputRange: [0, 1], outputRange: [1, 1.2] });
  return (
    <View style={styles.centre}>
      <Animated.View style={{ transform: [{ rotate }, { scale }] }}>
        <Sparkles size={54} color={Colors.brand.secondary} />
      </Animated.View>
      <AppText style={styles.title}>正在zu中寻找同频伙伴…</AppText>
      <AppText style={styles.note}>分析睡眠类型、作息节律、梦境偏好</AppText>
      <View style={styles.dots}>
        {[0, 200, 400].map((delay) => (
          <Dot key={delay} delay={delay} />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  centre: { alignItems: "center", gap: Spacing.md, paddingVertical: Spacing["5xl"] },
  title: { ...Typography.styles.cardTitle, marginTop: Spacing.lg, textAlign: "center", color: Colors.text.primary },
  note: { ...Typography.styles.secondary, textAlign: "center", color: Colors.text.muted },
  dots: { flexDirection: "row", gap: Spacing.sm },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: Colors.brand.secondary },
});
