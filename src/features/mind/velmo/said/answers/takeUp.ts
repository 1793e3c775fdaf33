import { openTable, runsOf } from "@/core/learnt";
import { PARTS_SAID_BACK } from "../learnt/partWeights";

const CLAUSE = /[^\s，,。.！!？?；;：:…~～“"”「」]+/g;
/** "嘿嘿" and "emm" are no words to say back, nor "行不行", nor what speaks of him or her: "我" would be she in her mouth. "死就死" is nobody's to repeat, nor are thanks. */
const UNFIT = /^(.)\1+$|(.)不\2|[我你死a-z]|[谢謝]|[\p{Extended_Pictographic}\p{Cs}]|[啊呀噢哦嗷嘛呢吧哈嘞咧只]$/iu;
/** "半就卖光了" is half an hour's end, "零六天" three months less. */
const FIGURE = /[一二两三四五六七八九十百千万零半几点點\d]/;
const cutsFigure = (clause: string, at: number, end: number): boolean =>
  (FIGURE.test(clause[at - 1] ?? "") && FIGURE.test(clause[at] ?? "")) ||
  (FIGURE.test(clause[end - 1] ?? "") && FIGURE.test(clause[end] ?? ""));
const SHORTEST = 2;
const LONGEST = 8;
const LONGEST_RUN = 3;

/** A part of a message that might be said back to him, in its place: whole clauses, figures, what he did with what. */
export interface Part {
  words: string;
  clause: string;
  at: number;
}

export function partsOf(message: string): Part[] {
  const clauses = Array.from(message.matchAll(CLAUSE), ([clause]) => clause);
  return clauses.flatMap((clause) => {
    const parts: Part[] = [];
    for (let at = 0; at < clause.length; at += 1)
      for (let length = SHORTEST; length <= Math.min(LONGEST, clause.length - at); length += 1) {
        const words = clause.slice(at, at + length);
        if (length < message.length - 1 && !UNFIT.test(words) && !cutsFigure(clause, at, at + length))
          parts.push({ words, clause, at });
      }
    return parts;
  });
}

/** What tells whether a part of a message is worth saying back: its own words, and what stands around it. */
export function piecesOfPart(message: string, { words, clause, at }: Part): string[] {
  const before = `^^${clause.slice(0, at)}`;
  const after = `${clause.slice(at + words.length)}$$`;
  return [
    ...runsOf(words, LONGEST_RUN),
    `#${words.length}`,
    `#${words.length}of${Math.min(clause.length, LONGEST + 1)}`,
    `#of${Math.min(Math.floor(message.length / 5), 6)}`,
    message.endsWith(clause) ? "#last" : "#earlier",
    `<${before.slice(-1)}`,
    `<${before.slice(-2)}`,
    `<${before.slice(-1)}|${words.slice(0, 1)}`,
    `>${after.slice(0, 1)}`,
    `>${after.slice(0, 2)}`,
    `>${words.slice(-1)}|${after.slice(0, 1)}`,
  ];
}

const weigh = openTable(PARTS_SAID_BACK);
/** Two characters alone are a parrot's to one of three. */
const SHORTEST_SAID = 3;
/** Now and then it shows that she listens, and often it is a parrot's. */
const LATELY = 5;
const OFTEN = 2;

const isTakenFrom = (text: string, told: readonly string[]): boolean => {
  const words = text.replace(/啊?。$/, "");
  return words.length >= SHORTEST && told.some((message) => message.includes(words));
};

/** Whether she has just said something back to him, or does so all the time. */
export function hasTakenUp(told: readonly string[], said: readonly string[]): boolean {
  const taken = said.slice(-LATELY).map((text) => isTakenFrom(text, told.slice(-LATELY)));
  return taken.at(-1) === true || taken.filter(Boolean).length >= OFTEN;
}

const HAS_FIGURE = /[一二两三四五六七八九十百千万半几多\d]/;

export interface SaidBack {
  text: string;
  /** How likely a friend would say it back, by the table's own sum. */
  sum: number;
}

/** What counts in a message, in his own words: "我跑了十八年了" gets "十八年了。" */
export function findWhatCounts(message: string): SaidBack | null {
  let best = { words: "", sum: Number.NEGATIVE_INFINITY };
  for (const part of partsOf(message).filter(({ words }) => words.length >= SHORTEST_SAID)) {
    const [sum = 0] = weigh(piecesOfPart(message, part));
    if (sum > best.sum) best = { words: part.words, sum };
  }
  const { words, sum } = best;
  return words ? { text: HAS_FIGURE.test(words) || /了$/.test(words) ? `${words}。` : `${words}啊。`, sum } : null;
}
