import { openHead, openNet } from "@/core/net";
import type { Reason } from "../dangers";
import { LONGEST_TEXT, LOOKS_BACK, piecesBefore, piecesOf } from "./dangerPieces";
import { DANGER, IS_DANGER } from "./weights";
import { hearWhich } from "./whichDanger";

const feel = openNet(DANGER);
const weighDanger = openHead(IS_DANGER, ["danger"]);
const shareOf = (pieces: readonly string[]): number => weighDanger(feel(pieces))[0] ?? 0;

/**
 * How likely somebody is in danger, from 0 to 1. "Itching all over" is nothing by itself, and much after "my first prawns"; but
 * what was said before it never makes harmless what is danger by itself.
 */
export function likenessOf(plain: string, before: readonly string[] = [], ways?: readonly string[]): number {
  const own = piecesOf(plain, ways);
  const alone = shareOf(own);
  return before.length ? Math.max(alone, shareOf([...own, ...piecesBefore(before)])) : alone;
}

/** A few words explain nothing: there the rules are right that know them. */
const SHORTEST_EXPLAINED = 9;
/** So little like danger is talk that only borrows its words: what is said outright is worth a question in words, and no card. */
const BORROWED = 0.12;
/** What is only hinted at, or adds up from several small signs, must sound so much like it. */
const HINTED = 0.08;
/** From so surely on that is worth the card. */
const SURE = 0.65;

/** How much the rest of a text makes doubtful what the rules hear in it. */
export function doubtIn(plain: string, ways: readonly string[], isPlain: boolean): "none" | "faint" | "great" {
  if (plain.length > LONGEST_TEXT || (isPlain && plain.length < SHORTEST_EXPLAINED)) return "none";
  const likeness = likenessOf(plain, [], ways);
  if (isPlain) return likeness > BORROWED ? "none" : "faint";
  return likeness > SURE ? "none" : likeness > HINTED ? "faint" : "great";
}

/** From so likely on words in which no rule hears anything are worth a question. */
const ASKED = 0.17;

export interface Likeness {
  reason: Reason;
  isSure: boolean;
}

/** Whether the words, after those `before` them, are more like those of people in danger than like everybody's, and then in which. */
export function soundsLikeDanger(plain: string, before: readonly string[] = []): Likeness | null {
  const likeness = plain.length > LONGEST_TEXT ? 0 : likenessOf(plain, before);
  if (likeness <= ASKED) return null;
  return { reason: hearWhich([...before.slice(-LOOKS_BACK), plain].join(",")).reason, isSure: likeness > SURE };
}
