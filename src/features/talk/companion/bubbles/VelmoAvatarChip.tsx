/*
 * Draws Velmo's face in a round chip, its expression worked out from mood and phase, with one size
 * for both the face and the circle that clips it.
 */
import { StyleSheet, View } from "react-native";
import { moodToExpression } from "@/features/mind/velmo/persona/expressions";
import { Colors } from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";

interface Props {
  size?: number;
  mood?: string;
  phase?: string;
  animated?: boolean;
}

/**
 * A smaller face stands still even if animated is true: 20 is still, 24 moves.
 */
const SMALLEST_ALIVE = 24;

export const VelmoAvatarChip = ({ size = 28, mood = "normal", phase = "", animated = true }: Props) => (
  <View style={[styles.chip, { width: size, height: size, borderRadius: size / 2 }]}>
    <VelmoAnimated
      expression={moodToExpression(mood, phase)}
      size={size}
      animated={animated && size >= SMALLEST_ALIVE}
    />
  </View>
);

const styles = StyleSheet.create({ chip: { overflow: "hidden", backgroundColor: Colors.bg.card2 } });
