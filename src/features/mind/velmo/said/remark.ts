import { FINENESS, openTable } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { pickOne } from "@/core/random";
import { ANSWER_NAMES, answerOf } from "./answers/menu";
import { asksHer } from "./asksHer";
import { findInScenes, type Remark } from "./findInScenes";
import { REMARKS } from "./learnt/remarkWeights";
import type { Listened } from "./listen";
import { shareOf } from "./moment";
import { goesAfter, wornBy } from "./pickAnswer";
import { SAID_KINDS } from "./saidKinds";
import { weighAll } from "./worth";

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
/** A choice named in his own words is what he asked for. */
const OWN_WORDS = 1.5;
/**
 * How likely he must be to like a remark: the likelier, the more the plain answer is worth. To a question hardly any plain answer is
 * worth anything.
 */
function leastOver(plain: string, heard: Listened, said: readonly string[], isAsked: boolean): number {
  const name = ANSWER_NAMES.find((some) => answerOf(some).says.includes(plain));
  const worth = name ? weighAll(heard)(name, plain) - wornBy(said, name) : OWN_WORDS;
  return (isAsked ? 0.2 : 0.3) + 0.3 * Math.max(0, worth);
}
/** Of those that are nearly as good she takes any: another evening, other words. */
const NEARLY = 0.05;

const LEAVES = 0.5;
/** Who is off to sleep is wished a good night, in whatever words. */
const SENDS_OFF = /晚安|明[天早]见|好梦|梦里|灯|枕头|被[子窝]|[数只]羊/;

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
  const leaves = shareOf(heard.moment.heard, ["bye"]) >= LEAVES;
  const fresh = howLikely(heard, told, said.at(-1) ?? "", plain).filter(
    ({ text }) => !said.includes(text) && goesAfter(said, text) && (!leaves || SENDS_OFF.test(text)),
  );
  const most = Math.max(...fresh.map(({ likely }) => likely));
  const isAsked = asksHer(plainText(told.at(-1) ?? ""));
  return most >= leastOver(plain, heard, said, isAsked)
    ? pickOne(fresh.filter(({ likely }) => likely >= most - NEARLY)).text
    : null;
}
