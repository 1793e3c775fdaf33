import { readingsOf } from "../plainChinese";
import { piecesOfAnswer } from "./denials";
import { topicsOf } from "./topics";

/** What somebody says once danger was heard, and didn't deny. */
export const KINDS_AFTER = [
  // It goes on, gets worse, or shows another sign; he still wants to die.
  "still",
  // He plays it down or explains it away.
  "playsDown",
  // He refuses help, or wants nobody to know.
  "refuses",
  // He asks whether it is serious, or what it is.
  "asksIfGrave",
  // He wants to sleep, or to wait until morning; he says good night.
  "waits",
  // He asks about drink, food or medicine, or has given some.
  "takes",
  // He wants to bring up what was swallowed.
  "vomits",
  // He drives on, or wants to go to the hospital by himself.
  "drives",
  // He wants to open the door to who threatens him, give in, pay, go back or make up.
  "letsIn",
  // Nobody is there; or somebody is, whom he might wake or call.
  "alone",
  // No ambulance gets there, or not soon.
  "far",
  "asksHow",
  // Nobody was called yet: he asks what to say, doesn't get through, or wonders who is to come.
  "uncalled",
  // He has called for help, or somebody is calling.
  "called",
  // Somebody is with him, or on the way.
  "company",
  // They set out for a doctor.
  "leaves",
  // A doctor or the police are there; he has stopped driving; it is over.
  "inCare",
  // He does what helps, or says that he will.
  "obeys",
  "afraid",
  // He blames himself, or thinks of somebody whom he has lost.
  "grieves",
  // Somebody rings, knocks or comes near, while he wants to be alone with his despair.
  "reached",
  // What he might harm himself with lies beside him.
  "armed",
  // He isn't where he was taken to be: at the wheel, on a roof, beside a fire.
  "elsewhere",
] as const;
export type KindAfter = (typeof KINDS_AFTER)[number];

/** What the danger is, or where, as far as other words help there; "edge" is despair on a roof, a bridge, a bank. */
export const DANGERS = ["body", "despair", "pills", "violence", "wheel", "fumes", "edge"] as const;
export type Danger = (typeof DANGERS)[number];
/** A sentence, taken apart: its words and its topics. */
export const piecesOfWords = (text: string): string[] => [
  ...piecesOfAnswer(text),
  ...topicsOf(readingsOf(text).at(-1) ?? "").map((name) => `#${name}`),
];
/** "I'm going to sleep" is one thing after pills, and another at the wheel. */
export const piecesAfter = (text: string, danger: Danger): string[] => [
  ...piecesOfWords(text),
  `#at_${danger === "edge" ? "despair" : danger}`,
];

/** His first answer to the question whether he is in danger is another matter than what he says later. */
export const piecesOfReaction = (text: string, isFirst: boolean): string[] => [
  ...piecesOfWords(text),
  isFirst ? "#first" : "#later",
];
