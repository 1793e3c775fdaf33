import { openTable, runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { PARTS_SAID_BACK } from "../learnt/partWeights";

const CLAUSE = /[^\s，,。.！!？?；;：:…~～“"”「」]+/g;
/** "嘿嘿" and "emm" are no words to say back, nor "行不行", nor what speaks of him or her: "我" would be she in her mouth. */
const UNFIT = /^(.)\1+$|(.)不\2|[我你a-z]/iu;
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
        if (length < message.length - 1 && !UNFIT.test(words)) parts.push({ words, clause, at });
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
/**
 * So likely a friend would say it back, by the table's own sum: with a word of how it sounds nearly any detail is welcome, while
 * bare words soon sound like a parrot's.
 */
const LEAST = { alone: -12, withMore: -17 };
/** Now and then it shows that she listens, and often it is a parrot's. */
const LATELY = 5;
const OFTEN = 2;

const isTakenFrom = (text: string, told: readonly string[]): boolean =>
  text
    .split(/[，。]/)
    .map((words) => words.replace(/啊$/, ""))
    .some((words) => words.length >= SHORTEST && told.some((message) => message.includes(words)));

/** Whether she has just said something back to him, or does so all the time. */
function hasTakenUp(told: readonly string[], said: readonly string[]): boolean {
  const taken = said.slice(-LATELY).map((text) => isTakenFrom(text, told.slice(-LATELY)));
  return taken.at(-1) === true || taken.filter(Boolean).length >= OFTEN;
}

const HIS = "…";
const HAS_FIGURE = /[一二两三四五六七八九十百千万半几多\d]/;

/**
 * What counts in his last message, in his own words: "我跑了十八年了" gets "十八年了。" Where it is plain how it sounded, that goes with
 * them: `around` are such answers, with a place for his words.
 */
export function takeUp(
  told: readonly string[],
  said: readonly string[],
  around: readonly string[] = [],
): readonly string[] {
  const message = told.at(-1) ?? "";
  if (hasTakenUp(told.slice(0, -1), said)) return [];
  let best = { words: "", sum: around.length ? LEAST.withMore : LEAST.alone };
  for (const part of partsOf(message)) {
    const [sum = 0] = weigh(piecesOfPart(message, part));
    if (sum > best.sum) best = { words: part.words, sum };
  }
  const { words } = best;
  if (!words) return [];
  const plain = HAS_FIGURE.test(words) ? `${words}。` : `${words}啊。`;
  return around.length ? around.map((text) => text.replace(HIS, words)) : [plain];
}

const LONGEST_DOUBT = 12;
const ASKS_BACK = /[啥咩咋哪嗦?？]|什么|怎么|还没/;
/** Too common to be hers: "你我", "the", "is". */
const ANYBODYS = /[\s\p{P}你我他她的了是不就在这么呢吧啊一有也]/gu;

/** Whether he takes up a word of hers that was the wrong one: "逗死了" gets "哪里逗了", and a sigh "你叹啥气". */
export function doubtsHerWord(message: string, last: string): boolean {
  const isSigh = /^[唉哎]/.test(last) && message.includes("叹");
  const words = plainText(last).replace(ANYBODYS, "");
  const isHers = isSigh || [...words].some((sign) => message.includes(sign));
  return (
    isHers && Math.max(message.length, last.length) <= LONGEST_DOUBT && ASKS_BACK.test(message) && !/[?？]$/.test(last)
  );
}
