import { FINENESS, openTable, runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { PARTS_SAID_BACK } from "../learnt/partWeights";

const CLAUSE = /[^\s，,。.！!？?；;：:…~～“”"「」]+/g;
const FIGURE = /[第]?[一二两三四五六七八九十百千万半几多\d]+(?:个半?(?:小时|钟头|月)|分钟|\p{L})/gu;
/** "嘿嘿" is no word to say back. */
const IS_SOUND = /^(.)\1+$/u;
const SHORTEST = 2;
const LONGEST = 8;
/** Of a longer clause its end may be what counts: "他头一句问的是吃了没有". */
const LONGEST_END = 6;
const LONGEST_RUN = 3;

type Sort = "clause" | "figure" | "end";

/** The parts of a message that might be said back to him: whole clauses, figures, and how a clause ends. */
export function partsOf(message: string): Map<string, Sort> {
  const parts = new Map<string, Sort>();
  const add = (part: string, sort: Sort) => {
    if (
      part.length >= SHORTEST &&
      part.length <= LONGEST &&
      part.length < message.length - 1 &&
      !parts.has(part) &&
      !IS_SOUND.test(part)
    )
      parts.set(part, sort);
  };
  for (const [clause] of message.matchAll(CLAUSE)) {
    add(clause, "clause");
    for (const [figure] of clause.matchAll(FIGURE)) add(figure, "figure");
    for (let length = SHORTEST; length <= LONGEST_END && length < clause.length - 1; length += 1)
      add(clause.slice(-length), "end");
  }
  return parts;
}

/** What tells whether a part of a message is worth saying back: its own words, and what stands around it. */
export function piecesOfPart(message: string, part: string, sort: Sort): string[] {
  const at = message.indexOf(part);
  const before = message.slice(0, at).replace(/\s/g, "_");
  const after = message.slice(at + part.length).replace(/\s/g, "_");
  return [
    ...runsOf(part, LONGEST_RUN),
    `#${sort}`,
    `#${sort}${part.length}`,
    `#of${Math.min(Math.floor(message.length / 5), 6)}`,
    `#left${Math.floor(Math.min(message.length - part.length, 20) / 4)}`,
    after.length ? "#within" : "#last",
    `<${before.slice(-1)}`,
    `<${before.slice(-2)}`,
    `>${after.slice(0, 1)}`,
  ];
}

const weigh = openTable(PARTS_SAID_BACK);
/** So likely a friend would say it back. Judged by people who talked with her, nearly all such words were welcome. */
const LIKELY = 0.1;
const LATELY = 3;

/** Whether she has just said something back to him: now and then it shows that she listens, and often it is a parrot's. */
const hasTakenUp = (told: readonly string[], said: readonly string[]): boolean =>
  said.slice(-LATELY).some((text) => {
    const taken = text.replace(/啊?。$/, "");
    return taken.length >= SHORTEST && told.slice(-LATELY).some((message) => message.includes(taken));
  });

/** What counts in his last message, in his own words: "我跑了十八年了" gets "十八年。" */
export function takeUp(told: readonly string[], said: readonly string[]): string | null {
  const message = told.at(-1) ?? "";
  if (hasTakenUp(told.slice(0, -1), said)) return null;
  let best = { part: "", sum: Math.log(LIKELY / (1 - LIKELY)) * FINENESS };
  for (const [part, sort] of partsOf(message)) {
    const [sum = 0] = weigh(piecesOfPart(message, part, sort));
    if (sum > best.sum) best = { part, sum };
  }
  if (!best.part) return null;
  return /[一二两三四五六七八九十百千万半几多\d]/.test(best.part) ? `${best.part}。` : `${best.part}啊。`;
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
