import type { CharacterExpression } from "@/ui/character/expression";

export type PetState = "sleeping" | "peeking" | "awake" | "drowsy" | "dragging";
export type PetMood = "sleeping" | "curious" | "happy" | "concerned" | "drowsy";

const BAD_SCORE = 60;
const GOOD_SCORE = 85;
const BY_STATE: Record<PetState, CharacterExpression> = {
  sleeping: "sleeping",
  peeking: "peeking",
  dragging: "happy",
  drowsy: "tired",
  awake: "awake",
};

/** The face of the floating pet: a blink before everything, then its mood, then what it does. */
export function petStateToExpression(
  state: PetState,
  isBlinking: boolean,
  context: { mood?: PetMood; lastSleepScore?: number } = {},
): CharacterExpression {
  const { mood, lastSleepScore: score } = context;
  const isAwake = state === "awake" && score !== undefined;
  if (isBlinking) return "blink";
  if (mood === "drowsy" || state === "drowsy") return "tired";
  if (mood === "concerned" || (isAwake && score <= BAD_SCORE)) return "tired";
  if (mood === "happy" || (isAwake && score >= GOOD_SCORE)) return "happy";
  return BY_STATE[state];
}

/** The face for a mood of the day; "curled" and "stretched" are poses of their own. */
export function moodToExpression(mood: string, phase: string): CharacterExpression {
  if (phase === "curled") return "sleeping";
  if (mood === "energetic") return "happy";
  return phase !== "stretched" && (mood === "tired" || mood === "worn_out") ? "tired" : "awake";
}
