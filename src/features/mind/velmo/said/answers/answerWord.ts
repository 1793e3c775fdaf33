import { openTable } from "@/core/learnt";
import { remembering } from "@/core/remembering";
import { ANSWER_WORDS } from "../learnt/answerWordWeights";
import { partsToAnswer, piecesOfAnswerWord, ROLES, type Role } from "./answerParts";

const weigh = openTable(ANSWER_WORDS, ROLES);

/** The likeliest part of a message for each role, and how likely it is by the table's own sum. */
export const findRoles = remembering(20, (message: string): Readonly<Record<Role, { words: string; sum: number }>> => {
  const nothing = { words: "", sum: Number.NEGATIVE_INFINITY };
  const best = { yes: nothing, first: nothing, last: nothing, say: nothing };
  for (const part of partsToAnswer(message)) {
    const sums = weigh(piecesOfAnswerWord(part));
    for (const [at, role] of ROLES.entries())
      if (sums[at]! > best[role].sum) best[role] = { words: part.words, sum: sums[at]! };
  }
  return best;
});
