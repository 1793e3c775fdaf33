import { FINENESS, openTable } from "@/core/learnt";
import { PUNCHLINES } from "./learnt/punchlineWeights";

const SHORTEST = 2;
const LONGEST = 8;
/** In a laugh she says neither "I" nor "you": it would be the other way round. */
const ENDS_PIECE = /[我你妳您咱\p{P}\p{S}\s]/u;
const ENDS_CLAUSE = /[\p{P}\p{S}\s]/u;
const MOST_AFTER = 3;

export interface Piece {
  words: string;
  /** What tells whether it is a word or phrase by itself, and what one laughs about. */
  signs: string[];
}

/** How a piece begins and ends, what stands around it and in it, and where it is in the message. */
function signsOf(text: string, from: number, to: number): string[] {
  const words = text.slice(from, to);
  const before = text[from - 1] ?? "^";
  const after = text[to] ?? "$";
  const isEdge = (sign: string) => sign === "^" || sign === "$" || ENDS_CLAUSE.test(sign);
  const [opens, closes] = [isEdge(before), isEdge(after)];
  const later = text.slice(to).split(ENDS_CLAUSE).filter(Boolean).length;
  const place = `${Number(opens)}${Number(closes)}`;
  return [
    `#${words.length}`,
    `#${place}${words.length}`,
    `#>${Math.min(MOST_AFTER, later)}${place}`,
    `<${opens ? "^" : before}${words[0]}`,
    `<${opens ? "^" : before}${words.slice(0, 2)}`,
    `>${words.at(-1)}${closes ? "$" : after}`,
    `>${words.slice(-2)}${closes ? "$" : after}`,
    `[${words.slice(0, 2)}`,
    `${words.slice(-2)}]`,
    ...Array.from(words),
    ...Array.from(words.slice(1), (letter, at) => words[at] + letter),
  ];
}

/** All that might be taken up of a message: characters that stand together in one clause. */
export function piecesIn(text: string): Piece[] {
  const found: Piece[] = [];
  for (let from = 0; from < text.length; from += 1)
    for (let to = from + 1; to <= Math.min(text.length, from + LONGEST); to += 1) {
      if (ENDS_PIECE.test(text[to - 1]!)) break;
      if (to - from >= SHORTEST) found.push({ words: text.slice(from, to), signs: signsOf(text, from, to) });
    }
  return found;
}

const weigh = openTable(PUNCHLINES);
/** From so likely on it is worth a laugh in its own words. */
const LIKELY = 0.55;

/** What is droll in a droll message, in its own words: "一头好牛"; null where none of them stands out. */
export function findPunchline(text: string): string | null {
  const weighed = piecesIn(text).map(({ words, signs }) => ({ words, sum: (weigh(signs)[0] ?? 0) / FINENESS }));
  const best = weighed.toSorted((one, other) => other.sum - one.sum)[0];
  return best && 1 / (1 + Math.exp(-best.sum)) >= LIKELY ? best.words : null;
}
