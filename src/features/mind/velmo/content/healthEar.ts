import { clausesOf, plainText } from "@/core/plainText";
import { hearMatters } from "../said/hearTalk";
import { HEALTH_MATTERS, type HealthMatter } from "./healthNames";
import { asksSomething } from "./whatIsMeant";

/**
 * So likely it must be. Of a hundred evenings hardly a message needs such a word, and many name a plaster or a pill by the way: who only
 * tells must be surer than who asks, and who asks on ("那吃一片半行吗") needn't name it.
 */
const LEAST = { asked: 0.47, told: 0.65, again: 0.1 };

/** "正常吧": who wants to hear that all is well asks, too. */
const HOPES = /(?:正常|要紧|没事|没关系|可以|行)吧$/;

/** "Can ibuprofen go with wine? I'm off to bed": the question needn't come last. */
export const asksAny = (message: string): boolean =>
  [plainText(message), ...clausesOf(message)].some((words) => asksSomething(words) || HOPES.test(words));

/** Which matter of health somebody asks about, or tells so that a friend would speak up; null for all other talk. */
export function readHealthMatter(message: string, isAgain = false): HealthMatter | null {
  const shares = hearMatters(message);
  const all = shares.reduce((sum, share) => sum + share, 0);
  const least = asksAny(message) ? (isAgain ? LEAST.again : LEAST.asked) : LEAST.told;
  return all < least ? null : (HEALTH_MATTERS[shares.indexOf(Math.max(...shares))] ?? null);
}
