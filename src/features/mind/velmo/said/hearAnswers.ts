import { type LearntTable, readWeight } from "@/core/learnt";
import { ANSWER_NAMES, type AnswerName } from "./answers/menu";
import { ANSWERS_TO_TALK, PIECES_OF_TALK } from "./learnt/answerWeights";

/** Each piece of text, or answer, with its place in the room: a row of numbers, of which one is written as one character. */
const readPlaces = ({ pieces, weights }: LearntTable): Map<string, number[]> => {
  const rows = weights.split(" ");
  return new Map(
    pieces.split(" ").map((name, at) => {
      const row = rows[at] ?? "";
      return [name, Array.from(row, (_, place) => readWeight(row, place - 1))];
    }),
  );
};

const PIECES = readPlaces(PIECES_OF_TALK);
const ANSWERS = [...readPlaces(ANSWERS_TO_TALK)];
/** What one is worth in each dimension, and what each answer weighs before a word is said. */
const UNITS = PIECES_OF_TALK.bases.split(" ").map(Number);
const BASES = ANSWERS_TO_TALK.bases.split(" ").map(Number);

if (ANSWERS_TO_TALK.pieces !== ANSWER_NAMES.join(" "))
  throw new Error("Other answers were learnt than there are: run scripts/weigh answers");

/** How likely each answer is one that a friend would give, from 0 to 1. */
export function hearAnswers(said: readonly string[]): Map<AnswerName, number> {
  const point = UNITS.map(() => 0);
  for (const piece of new Set(said)) for (const [at, by] of (PIECES.get(piece) ?? []).entries()) point[at]! += by;
  const parts = ANSWERS.map(([, place], answer) =>
    Math.exp(place.reduce((sum, by, at) => sum + by * point[at]! * UNITS[at]!, BASES[answer]!)),
  );
  const all = parts.reduce((sum, part) => sum + part, 1);
  return new Map(ANSWER_NAMES.map((name, at) => [name, parts[at]! / all]));
}
