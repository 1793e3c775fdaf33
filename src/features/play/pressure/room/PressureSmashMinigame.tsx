import { StyleSheet, View } from "react-native";
import { Radius } from "@/ui";
import type { PressureSmashOutcome } from "../types";
import { PressureSmashCore } from "./PressureSmashCore";

const FULL_HEIGHT = 520;

interface Props {
  intro?: string;
  onComplete: (outcome: PressureSmashOutcome) => void;
  /** The game's height, where the page has less room, or more. */
  height?: number;
  /** The page must not scroll while a finger cuts. */
  onTouching: (isTouching: boolean) => void;
}

/** The game as a panel of another page. */
export const PressureSmashMinigame = ({ height = FULL_HEIGHT, ...game }: Props) => (
  <View style={[styles.panel, { height }]}>
    <PressureSmashCore {...game} embedded />
  </View>
);

const styles = StyleSheet.create({ panel: { borderRadius: Radius.card, overflow: "hidden" } });
