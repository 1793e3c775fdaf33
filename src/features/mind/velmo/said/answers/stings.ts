import { type AnswerName, answerOf } from "./menu";

/**
 * By what an answer may hurt: a laugh, a joy, a yes or no to what he fears or hopes, any other word; and by settling in two words what
 * no friend does.
 */
export const STINGS = ["laugh", "joy", "verdict", "word", "settled"] as const;
export type Sting = (typeof STINGS)[number];

/** From so likely on that it hurts an answer isn't given: of those below hardly one of a hundred did. */
export const MAY_HURT: Readonly<Record<Exclude<Sting, "settled">, number>> = {
  laugh: 0.035,
  joy: 0.08,
  verdict: 0.15,
  word: 1,
};

/** "Am I a burden?", "will she know me again?": a bare yes or no. */
const VERDICTS: ReadonlySet<AnswerName> = new Set([
  ...(["yesSo", "yesThat", "notThatAtAll", "guessYes", "guessNo", "probablySo", "agree", "alsoSo"] as const),
  ...(["iWould", "iWouldnt", "willItWork"] as const),
]);

export function stingOf(name: AnswerName): Exclude<Sting, "settled"> {
  if (VERDICTS.has(name)) return "verdict";
  const { mood } = answerOf(name);
  return mood === "jest" ? "laugh" : mood === "glad" ? "joy" : "word";
}
