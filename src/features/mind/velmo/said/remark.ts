import { FINENESS, openTable } from "@/core/learnt";
import { pickOne } from "@/core/random";
import { type AnswerName, answerOf } from "./answers/menu";
import { findInScenes, type Remark } from "./findInScenes";
import { REMARKS } from "./learnt/remarkWeights";
import type { Listened } from "./listen";
import { shareOf } from "./moment";
import { goesAfter } from "./pickAnswer";
import { SAID_KINDS } from "./saidKinds";

const HEARD = 0.2;
const kindsIn = ({ moment: { heard } }: Listened) => SAID_KINDS.filter((_, at) => (heard.shares[at] ?? 0) > HEARD);

/**
 * All that she might say of the very things that he tells of, each with what tells whether he would like it
 * better than a `plain` answer.
 */
export function findRemarks(heard: Listened, told: readonly string[], hers: string, plain: string): Remark[] {
  const how = heard.moment.isSad ? "sad" : "well";
  const kinds = kindsIn(heard);
  return findInScenes(told, hers).map(({ text, signs }) => {
    const sort = signs.find((sign) => /^(?:mood|then):[a-z]+$/.test(sign)) ?? "";
    const ofKinds = kinds.flatMap((kind) => [`kind:${kind}`, `${sort}:${kind}`]);
    return { text, signs: [...signs, `over:${plain}`, `how:${how}`, `${sort}:${how}`, ...ofKinds] };
  });
}

const weigh = openTable(REMARKS);
const textsOf = (...names: readonly AnswerName[]): readonly string[] => names.flatMap((name) => answerOf(name).says);
/** "哎，我还真不知道。", "你心里怎么想？" */
const KNOWS_NOTHING = textsOf("dontKnowView", "dontKnowFact", "doYouWant", "stumped", "sayItSo", "theirMind");
/** "哎哟。", "然后呢？" */
const SAYS_NOTHING = textsOf("ohNo", "oh", "listen", "goOn", "onlyMm");
/** From so likely on he would like it, by what she would say else. */
const leastFor = (plain: string): number =>
  KNOWS_NOTHING.includes(plain) ? 0.45 : SAYS_NOTHING.includes(plain) ? 0.58 : 0.7;
/** Of those that are nearly as good she takes any: another evening, other words. */
const NEARLY = 0.05;

const LEAVES = 0.5;

/** Each remark that she might make, and how likely he would like it. */
export const howLikely = (...moment: Parameters<typeof findRemarks>): { text: string; likely: number }[] =>
  findRemarks(...moment).map(({ text, signs }) => ({
    text,
    likely: 1 / (1 + Math.exp(-(weigh(signs)[0] ?? 0) / FINENESS)),
  }));

/** What she says instead of a plain answer; null where that does as well. */
export function remarkOn(
  heard: Listened,
  told: readonly string[],
  said: readonly string[],
  plain: string,
): string | null {
  // Who is off to sleep is wished a good night.
  if (shareOf(heard.moment.heard, ["bye"]) >= LEAVES) return null;
  const fresh = howLikely(heard, told, said.at(-1) ?? "", plain).filter(
    ({ text }) => !said.includes(text) && goesAfter(said, text),
  );
  const most = Math.max(...fresh.map(({ likely }) => likely));
  return most >= leastFor(plain) ? pickOne(fresh.filter(({ likely }) => likely >= most - NEARLY)).text : null;
}
