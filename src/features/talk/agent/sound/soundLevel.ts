import { NUMBER, readNumber } from "../requests/numbers";
import { whole } from "../requests/phrases";

/** Softer than this nobody hears it: who wants that wants it off. */
export const SOFTEST = 0.1;

const LEAST = "最[小低轻弱细](?!的)|刚[刚好]*[能够]+听[得的]?[见到清]|听得[见到]就[行好]";
const MOST = "最[大高响](?!的)";
const SHARE = `一半|百分之(?:${NUMBER})|(?:${NUMBER})(?:%|成)`;
const TO = "[调校开关放弄降升拧][小大低高轻响]?[到成至]";
const LOUDNESS = "(?:音量|声音?)";
const TOLD = `(?:${LEAST}|${MOST}|${SHARE}|${NUMBER}(?=[的吧就了，,\\s]|$))`;
const LEVEL = `(?:${TO}|${LOUDNESS}(?:${TO}|[到成至调])?)${TOLD}|(?:${LEAST}|${MOST})(?:${LOUDNESS})?`;

const WITHIN = new RegExp(LEVEL);
const ALONE = whole(`[你把将请给我帮那就先再]*(?:${LEVEL})(?:的|${LOUDNESS}|就[行好]|那样|[吧哈啊了])*`);

function readTold(words: string): number {
  if (words.includes("一半")) return 0.5;
  const [number] = new RegExp(`${NUMBER}`).exec(words.replace("百分之", "")) ?? [];
  if (number === undefined) return new RegExp(MOST).test(words) ? 1 : 0;
  const told = readNumber(number);
  // People count loudness to ten or to a hundred.
  const isOfTen = words.includes("成") || (told < 10 && !/%|百分/.test(words));
  return told / (isOfTen ? 10 : 100);
}

/** How loud somebody wants it who speaks of loudness, from 0 to 1; null when he only wants it softer or louder than it is. */
export function levelIn(text: string): number | null {
  const [words] = WITHIN.exec(text) ?? [];
  return words === undefined ? null : Math.min(1, Math.max(SOFTEST, readTold(words)));
}

/** "音量三十", "把声音开到一半", "最小声": the same of a clause that says nothing else. */
export const readLevel = (clause: string): number | null => (ALONE.test(clause) ? levelIn(clause) : null);
