/*
 * Shows the reward of a finished act: the seed's picture springs up above its name, the stage it
 * will grow into and a line with the gains. The reward comes in ready-made and is only put into
 * words here; the button hands control back to the owner.
 */
import { useEffect, useState } from "react";
import { Animated, ScrollView, StyleSheet } from "react-native";
import type { NightActReward } from "@/features/mind/seeds/bag";
import { AppText, Button, Colors, LiveText, Spacing, Typography } from "@/ui";
import { picturesOf } from "./pictures";
import type { ActScript } from "./script";

interface Props {
  script: ActScript;
  reward: NightActReward;
  onDone: () => void;
}

/**
 * With 3 earned and 12 in the drawer it reads "种子 +1 · SE +3 · 抽屉共 12 颗". Once claimed, both gains
 * give way to the notice, and the total stays.
 */
const resultOf = ({ alreadyClaimed, seEarned, seedCount }: NightActReward) =>
  `${alreadyClaimed ? "今晚 SE 已领过" : `种子 +1 · SE +${seEarned}`} · 抽屉共 ${seedCount} 颗`;

/** What came of the act. */
export function ActDone({ script, reward, onDone }: Props) {
  // Held in state so that a new render doesn't set the seed back to nothing.
  const [scale] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const growing = Animated.spring(scale, { toValue: 1, friction: 5, useNativeDriver: true });
    growing.start();
    return () => growing.stop();
  }, [scale]);
  const { seed } = picturesOf(script);
  return (
    <>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.view}>
        <Animated.Image {...seed} resizeMode="contain" style={[styles.seed, { transform: [{ scale }] }]} />
        <AppText style={styles.name}>{script.seedName}</AppText>
        <AppText style={styles.line}>{`种胚 · 将长成「${script.seedStageReady}」`}</AppText>
        <LiveText style={styles.result}>{resultOf(reward)}</LiveText>
      </ScrollView>
      <Button label="完成" onPress={onDone} fullWidth />
    </>
  );
}

/**
 * With flexGrow, short content is centred in the free height, and tall content still scrolls.
 */
const styles = StyleSheet.create({
  view: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: Spacing.sm },
  seed: { width: 200, height: 200 },
  name: { ...Typography.styles.screenTitle, color: Colors.text.primary },
  line: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
  result: { ...Typography.styles.body, color: Colors.text.primary, textAlign: "center" },
});
