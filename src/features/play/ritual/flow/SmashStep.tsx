/*
 * Frames the smashing game with a header, the beats and a way to skip it. The game needs its
 * height in numbers, so the page first lays out an empty box, measures it and only then mounts the
 * game inside. The outcome goes to onComplete unchanged; what is stored and which step follows is
 * up to the caller.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { CHAPTER7_BRAND } from "@/features/play/garden/rules/constants";
import { PressureSmashMinigame } from "@/features/play/pressure/room/PressureSmashMinigame";
import type { PressureSmashOutcome } from "@/features/play/pressure/types";
import { Button, Colors, H5SecondaryHeader, Layout, Spacing } from "@/ui";
import { headingOf } from "./cues";
import { Beats } from "./RitualPage";

interface Props {
  onClose: () => void;
  onSkip: () => void;
  onComplete: (outcome: PressureSmashOutcome) => void;
}

/**
 * The game reports touches, but this page has no scrolling to halt, so there is nothing to do.
 */
const stays = () => {};

/** The game takes the height that is left, and the page never scrolls under the finger that cuts. */
export function SmashStep({ onClose, onSkip, onComplete }: Props) {
  const insets = useSafeAreaInsets();
  // Zero means not measured yet, and the game waits for more than that. Later layouts, such as
  // after a rotation, update it; rounding down keeps the game from being a fraction taller than
  // its box.
  const [height, setHeight] = useState(0);
  const { beat, kicker } = headingOf("smash");
  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom + Spacing.sm }]}>
      <H5SecondaryHeader eyebrow={kicker} title={CHAPTER7_BRAND} close onBack={onClose} />
      <View style={styles.content}>
        <Beats beat={beat} />
        <View style={styles.game} onLayout={({ nativeEvent }) => setHeight(Math.floor(nativeEvent.layout.height))}>
          {height > 0 ? (
            <PressureSmashMinigame
              intro="倒掉一点今晚的火气，再回来收口。"
              height={height}
              onTouching={stays}
              onComplete={onComplete}
            />
          ) : null}
        </View>
        <Button variant="ghost" label="跳过粉碎室，直接留下感受" onPress={onSkip} fullWidth />
      </View>
    </View>
  );
}

/**
 * flex: 1 gives the box the height that header, beats and button leave over, and minHeight: 0 lets
 * it shrink below its content.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  content: { flex: 1, gap: Spacing.sm, paddingHorizontal: Spacing.lg, ...Layout.column },
  game: { flex: 1, minHeight: 0 },
});
