import { FINENESS, openTable } from "@/core/learnt";
import { pickOne } from "@/core/random";
import { answerOf } from "./answers/menu";
import { findInScenes, type Remark } from "./findInScenes";
import { REMARKS } from "./learnt/remarkWeights";
import type { Listened } from "./listen";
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
/** "哎哟。", "然后呢？", "你心里怎么想？" */
const SAYS_NOTHING = (
  ["ohNo", "oh", "listen", "goOn", "onlyMm", "dontKnowView", "doYouWant", "stumped"] as const
).flatMap((name): readonly string[] => answerOf(name).says);
/** From so likely on he would like it, and in place of an answer that says something. */
const LIKELY = { least: 0.58, instead: 0.7 };
/** Of those that are nearly as good she takes any: another evening, other words. */
const NEARLY = 0.05;

/** What she says instead of a plain answer; null where that does as well. */
export function remarkOn(
  heard: Listened,
  told: readonly string[],
  said: readonly string[],
  plain: string,
): string | null {
  const weighed = findRemarks(heard, told, said.at(-1) ?? "", plain)
    .filter(({ text }) => !said.includes(text) && goesAfter(said, text))
    .map(({ text, signs }) => ({ text, likely: 1 / (1 + Math.exp(-(weigh(signs)[0] ?? 0) / FINENESS)) }));
  const most = Math.max(...weighed.map(({ likely }) => likely));
  return most >= LIKELY[SAYS_NOTHING.includes(plain) ? "least" : "instead"]
    ? pickOne(weighed.filter(({ likely }) => likely >= most - NEARLY)).text
    : null;
}
