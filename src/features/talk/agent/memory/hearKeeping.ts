import { FINENESS, openTable } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { findKeeping, piecesAround, piecesAt, piecesOf, signsOf } from "./learnt/keepingPieces";
import { type KeptMatter, OTHER_MATTERS } from "./learnt/matters";
import { ASKING, ASKS, MATTERS } from "./learnt/weights";

const asks = openTable(ASKS);
const matters = openTable(MATTERS);
const asking = openTable(ASKING);

const QUOTED = /["“「『][^"”」』]+["”」』]/g;
/** '还贴个条儿："别忘了"': what somebody else said or wrote asks nothing of her. */
const withoutQuotes = (message: string): string =>
  message.replace(QUOTED, (quoted) => (quoted === message.trim() ? quoted : "这个"));

/** How plainly a message asks to keep something, whatever stands around it: "你给记着点". */
export function plainnessOfAsking(message: string): number {
  const signs = signsOf(withoutQuotes(message));
  const weights = findKeeping(signs).map((at) => (asks(piecesAround(signs, at))[0] ?? 0) / FINENESS);
  return Math.max(Number.NEGATIVE_INFINITY, ...weights);
}
/** Whether it does so outright. */
export const asksToKeep = (message: string): boolean => plainnessOfAsking(message) > 0;

/** "On guard from two to four, the day after tomorrow": nobody has slept then yet. */
const IS_TO_COME = /^(?!.*[睡昨]).*(?:[明后][天儿早晚]|下个?(?:周|星期|礼拜|月))/;

/** What is to be kept, of a message that asks for it. */
export function matterOf(message: string): KeptMatter {
  const weights = matters(piecesOf(signsOf(message)));
  const greatest = Math.max(...weights);
  const matter = (greatest > 0 && OTHER_MATTERS[weights.indexOf(greatest)]) || "remember";
  const isHere = matter === "announced" && HOLDS_NUMBER.test(plainText(message));
  return isHere || (matter === "enter_sleep" && IS_TO_COME.test(plainText(message))) ? "remember" : matter;
}

/** "My brother's number, 139…": it has come. */
const HOLDS_NUMBER = /\d{3}/;
/** "Do me a favour and note something": the matter, or the number that is meant, is yet to come. */
export const announcesMatter = (message: string): boolean => asksToKeep(message) && matterOf(message) === "announced";

/** The words that ask hang together: they begin and end between two clauses, and seldom within one. */
const CHANGE = { within: 3 * FINENESS, atPause: 0.5 * FINENESS };
/** "Remember water": behind these words the matter begins, however short it is. */
const PLAINLY = /^(?:velmo,?)?(?:帮我)?(?:记住|记下|别忘了|要记得)/;

/** For each character of a message whether it asks, and is no part of what is to be kept. */
export function findAsking(message: string): boolean[] {
  const signs = signsOf(message);
  const places = Array.from({ length: signs.length }, (_, at) => at);
  const plainly = PLAINLY.exec(signs)?.[0].length;
  let [telling, asked] = [0, 0];
  const came = places.map((at) => {
    const isPause = at === 0 || at === plainly || signs[at] === "," || signs[at - 1] === ",";
    const change = isPause ? CHANGE.atPause : CHANGE.within;
    const weight = asking(piecesAt(signs, at))[0] ?? 0;
    const from = { telling: asked - change > telling, asked: asked >= telling - change };
    [telling, asked] = [Math.max(telling, asked - change), Math.max(asked, telling - change) + weight];
    return from;
  });
  const found: boolean[] = [];
  let isAsking = asked > telling;
  for (const at of places.reverse()) {
    found[at] = isAsking;
    isAsking = came[at]?.[isAsking ? "asked" : "telling"] ?? false;
  }
  return found;
}
