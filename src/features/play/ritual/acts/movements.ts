import type { Animated } from "react-native";

/** How an object answers the hand that holds it. */
type Movement = "sink" | "dim" | "glow" | "press" | "turn";

const MOVEMENTS: Readonly<Record<Movement, readonly string[]>> = {
  sink: ["E07", "E13", "E20", "E26", "E28"],
  dim: ["E04", "E05", "E09", "E11", "E18", "E24"],
  glow: ["E12", "E15", "E21", "E25", "E27"],
  press: ["E06", "E16", "E19", "E22", "E23", "E30"],
  turn: ["E03", "E08", "E10", "E14", "E17", "E29"],
};

const movementOf = (eventId: string) =>
  (Object.keys(MOVEMENTS) as Movement[]).find((movement) => MOVEMENTS[movement].includes(eventId));

/** The styles of the object, of the light behind it and of the card on it, while the hold goes from 0 to 1. */
export function moveBy(motion: Animated.Value, eventId: string) {
  const movement = movementOf(eventId);
  const to = (end: number, begin = 1) => motion.interpolate({ inputRange: [0, 1], outputRange: [begin, end] });
  const turned = motion.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "-9deg"] });
  return {
    object: {
      opacity: to(movement === "dim" ? 0.4 : 1),
      transform: [{ scale: to(movement === "press" ? 0.92 : 1) }, { rotate: movement === "turn" ? turned : "0deg" }],
    },
    light: { opacity: to(movement === "glow" ? 0.6 : 0.2, 0), transform: [{ scale: to(1.1, 0.7) }] },
    card: {
      opacity: to(movement === "sink" ? 0.15 : 1),
      transform: [{ translateY: to(movement === "sink" ? 34 : 0, 0) }],
    },
  };
}
