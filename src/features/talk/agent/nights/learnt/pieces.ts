import { runsOf } from "@/core/learnt";
import { readingsOf } from "@/features/talk/safety/plainChinese";
import { OTHER } from "@/features/talk/safety/words/vocabulary";
import { findNamedNights } from "../namedNights";

/** Any day from which each date is found: which night it is doesn't matter here. */
export const ANY_DAY = "2026-12-31";
/** "几" alone asks: "woke how often", beside "woke three times". */
const FIGURES = /[\d一两二三四五六七八九十百]+几?|几[十百]/gu;
/** Whose mother it was matters little, and that it was somebody else's night a lot. */
const OTHERS = new RegExp(`(?:${OTHER}|[娃囡]|室友|上铺|同桌|月嫂|隔壁)+`, "gu");
/** In the table, a space ends a piece. Of all marks only that of a question says something. */
const NO_WORDS = /[^\p{L}\p{N}?]+/gu;
const LONGEST_PIECE = 3;

/** What people call sleep and its length wherever they come from, with the word that most of them use. */
const SAID_OTHERWISE: readonly (readonly [heard: RegExp, meant: string])[] = [
  [/[个粒]钟头?|钟头|个点儿?|小时(?!候)/gu, "个小时"],
  [/个个小时/gu, "个小时"],
  [/几多|好多(?=[个点次分])/gu, "多少"],
  [/[几偌]耐|[偌几]久|多少?辰光|多长时间/gu, "多久"],
  [/几时|嘛时候|什么辰光/gu, "什么时候"],
  [/边(?=[晚日个度位])|佗(?=一)/gu, "哪"],
  [/(?<![犯发好很真太又])困(?=[着觉到得几多])|目困/gu, "睡"],
  [/起身/gu, "起床"],
  [/(?:没有|[未无])(?=$|,)/gu, "没"],
  [/伐(?=$|[,?])/gu, "吗"],
  [/[打扯]?噗?鼻?鼾|打?呼噜|打昏涂/gu, "打呼"],
  [/返(?=[到来去屋])/gu, "回"],
];

/** What a question about nights is made of. Rules read which nights it names, and its numbers: here one is as good as another. */
export function piecesOf(question: string): string[] {
  const [joined = "", paused = joined] = readingsOf(question);
  const text = SAID_OTHERWISE.reduce((rest, [heard, meant]) => rest.replace(heard, meant), paused);
  const named = findNamedNights(text, ANY_DAY);
  const unnamed = named.reduceRight(
    (rest, { from, to, periodName }) => rest.slice(0, from) + (periodName ? "旬" : "夕") + rest.slice(to),
    text,
  );
  const plain = unnamed.replace(OTHERS, "人").replace(NO_WORDS, ",").replace(/^,|,$/gu, "").replace(FIGURES, "数");
  return [...runsOf(plain, LONGEST_PIECE), `#${Math.min(2, named.length)}`];
}

/** The same beside the figure that is asked for: the fastest pulse is the highest, and the fastest sleeper waits the least. */
export const piecesBeside = (pieces: readonly string[], figure: string): string[] => [
  ...pieces,
  ...pieces.filter(({ length }) => length === 1).map((piece) => `${figure}:${piece}`),
];
