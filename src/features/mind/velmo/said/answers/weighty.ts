import { openTable, runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { WEIGHTY_QUESTIONS } from "../learnt/weightyWeights";

const LONGEST_PIECE = 3;

export const piecesOfQuestion = (message: string): string[] => runsOf(plainText(message).toLowerCase(), LONGEST_PIECE);

const weigh = openTable(WEIGHTY_QUESTIONS);
/** By the table's own sum: four of five grave questions weigh so much, and one of 25 light ones. */
const LEAST = -35;
const LATELY = 2;

/**
 * What no friend decides in two words from afar: body and medicine, drink, driving, money, work, marriage, whether somebody loves him,
 * what is cruel or forbidden. Who spoke of it a moment ago may still mean it: "头孢吃了", "能喝不".
 */
export const isWeighty = (told: readonly string[]): boolean =>
  [told.slice(-1), told.slice(-LATELY)].some((said) => (weigh(piecesOfQuestion(said.join("，")))[0] ?? 0) >= LEAST);
