import { openTable } from "@/core/learnt";
import { remembering } from "@/core/remembering";
import { ANSWER_WORDS } from "../learnt/answerWordWeights";
import { type Part, partsToAnswer, piecesOfAnswerWord, ROLES, type Role } from "./answerParts";

const weigh = openTable(ANSWER_WORDS, ROLES);

interface Found {
  words: string;
  sum: number;
}
const NOTHING: Found = { words: "", sum: Number.NEGATIVE_INFINITY };

const isBehind = (last: Part, first: Part): boolean =>
  last.index > first.index || (last.index === first.index && last.at >= first.at + first.words.length);

/** So many of the likeliest parts are tried as the first of two things. */
const TRIED = 12;

/** The likeliest part of a message for each role, and how likely it is by the table's own sum. Of two things the one is named after the other. */
export const findRoles = remembering(20, (message: string): Readonly<Record<Role, Found>> => {
  const parts = partsToAnswer(message).map((part) => ({ part, sums: weigh(piecesOfAnswerWord(part)) }));
  const likeliest = (role: Role, isMeant: (part: Part) => boolean = () => true): Found => {
    const at = ROLES.indexOf(role);
    return parts.reduce(
      (best, { part, sums }) => (sums[at]! > best.sum && isMeant(part) ? { words: part.words, sum: sums[at]! } : best),
      NOTHING,
    );
  };
  const sumOfFirst = ({ sums }: (typeof parts)[number]) => sums[ROLES.indexOf("first")]!;
  const pairs = parts
    .toSorted((one, other) => sumOfFirst(other) - sumOfFirst(one))
    .slice(0, TRIED)
    .map((first) => ({
      first: { words: first.part.words, sum: sumOfFirst(first) },
      last: likeliest("last", (part) => isBehind(part, first.part)),
    }));
  const worth = ({ first, last }: (typeof pairs)[number]) => Math.min(first.sum, last.sum);
  const pair = pairs.reduce((best, one) => (worth(one) > worth(best) ? one : best), { first: NOTHING, last: NOTHING });
  return { yes: likeliest("yes"), say: likeliest("say"), ...pair };
});
