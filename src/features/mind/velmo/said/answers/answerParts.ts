import { runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";

/**
 * What a part of a message may be: the word that says yes to his question, one of the two things between which it leaves the choice, or
 * the words that he wants to hear from her.
 */
export const ROLES = ["yes", "first", "last", "say"] as const;
export type Role = (typeof ROLES)[number];

const CLAUSE = /[^\s，,。.！!？?；;：:…~～“"”「」]+/g;
const LONGEST = 8;
/** Nobody says half of a 🌹, nor one of two 《. */
const SAYABLE = /^[\p{L}\p{N}]+$/u;

/** A part of a message, in its place. */
export interface Part {
  words: string;
  clause: string;
  at: number;
  /** Which clause of the message holds it, and those around that one. */
  index: number;
  previous: string;
  next: string;
}

export function partsToAnswer(message: string): Part[] {
  const clauses = plainText(message).match(CLAUSE) ?? [];
  const parts = clauses.flatMap((clause, index) =>
    Array.from(clause, (_, at) => at).flatMap((at) =>
      Array.from({ length: Math.min(LONGEST, clause.length - at) }, (_, more) => ({
        words: clause.slice(at, at + more + 1),
        clause,
        at,
        index,
        previous: clauses[index - 1] ?? "",
        next: clauses[index + 1] ?? "",
      })),
    ),
  );
  return parts.filter(({ words }) => SAYABLE.test(words));
}

const NOT = /^[不没唔勿冇]/;
/** "留着看，还是吃了": the other thing may stand in the next clause. */
const OR = /^[的了呢啊呀吧嘛咧]?，?(?:还是|定系|定|还|或者)/;
const OR_BEFORE = /(?:还是|定系|定|或者)，?$/;
const FAR = 5;
/** What stands behind "or". */
const OTHER_THING = /(?:还是|定系|定|或者)，?([^，]*)/;
/** "配黑的还是配驼色的": two things between which he leaves the choice are mostly alike. */
function likeOther(words: string, after: string): string[] {
  const other = OTHER_THING.exec(after)?.[1];
  if (!other) return [];
  const longer = Math.max(-FAR, Math.min(FAR, words.length - other.length));
  return [`*${words[0] === other[0]}`, `*${words.at(-1) === other.at(-1)}`, `*${longer}`];
}

/** What tells which part of a question answers it: itself, what stands around it, and how the question ends. */
export function piecesOfAnswerWord({ words, clause, at, previous, next }: Part): string[] {
  const before = clause.slice(0, at);
  const after = clause.slice(at + words.length);
  const start = `^^${before}`;
  const end = `${after}$$`;
  const isTwice = NOT.test(after) && after[1] === words[0];
  const isAgain = before.endsWith(`${words[0]}不`) || before.endsWith(`${words[0]}没`);
  const shape = `${isTwice ? "twice" : isAgain ? "again" : ""}${OR.test(`${after}，${next}`) ? "or" : ""}${OR_BEFORE.test(`${previous}，${before}`) ? "else" : ""}`;
  return [
    ...runsOf(words, 2).map((run) => `~${run}`),
    `=${words}`,
    `=${words}${shape}`,
    `#${words.length}${shape}`,
    `#${words.length}${!next}`,
    `<${start.slice(-1)}`,
    `<${start.slice(-2)}`,
    `<${start.slice(-1)}${words[0]}`,
    `>${end.slice(0, 1)}`,
    `>${end.slice(0, 2)}`,
    `>${end.slice(0, 3)}`,
    `>${words.slice(-1)}${end.slice(0, 1)}`,
    // "划不划算" asks for two characters, "会不会忘" for one.
    ...(isTwice
      ? [
          `2${words}${after[2] ?? ""}`,
          `2${after[2] ?? "$"}${words.length}`,
          `2${Math.min(FAR, after.length)}${words.length}`,
        ]
      : []),
    ...(isAgain ? [`3${words.length}${Math.min(FAR, after.length)}`, `3${words}`] : []),
    `$${clause.slice(-1)}${shape}${words.length}`,
    `$${words}${clause.slice(-1)}`,
    `|${Math.min(FAR, after.length)}${shape}`,
    `|${Math.min(FAR, after.length)}${clause.slice(-1)}`,
    `^${Math.min(FAR, at)}${shape}`,
    ...likeOther(words, `${after}，${next}`),
    ...(after.includes("还是") ? ["@or"] : []),
    ...(before.includes("还是") ? ["@else"] : []),
    ...(before.includes(words) ? ["@second"] : []),
  ];
}
