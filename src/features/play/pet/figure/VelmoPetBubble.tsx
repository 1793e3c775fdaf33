/*
 * Draws a round button with a sleeping Velmo that pulses while its screen is shown; the caller
 * decides where a press leads.
 */
import { StyleSheet } from "react-native";
import { EndlessMotion } from "@/platform/endlessMotion";
import { planMotion, swell } from "@/platform/endlessMotion.types";
import { Borders, Colors, Pressable, useScreenShown } from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";

/**
 * Made once for the module, so renders share one plan. The scale is 1 where swell gives 0 and 1.1
 * where it gives 1.
 */
const pulse = planMotion(2800, (turn) => ({ scale: 1 + 0.1 * swell(turn) }));

/** A small way to Velmo, for screens that have room for no more. */
export const VelmoPetBubble = ({ onPress }: { onPress: () => void }) => (
  <EndlessMotion plan={pulse} isRunning={useScreenShown()}>
    <Pressable role="button" aria-label="Velmo" onPress={onPress} style={styles.button}>
      <VelmoAnimated expression="sleeping" size={36} />
    </Pressable>
  </EndlessMotion>
);

/**
 * A radius of half the 44-point side makes the button round.
 */
const styles = StyleSheet.create({
  button: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: Colors.bg.card,
    ...Borders.cardAccent,
  },
});
