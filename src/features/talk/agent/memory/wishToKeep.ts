import { plainText } from "@/core/plainText";
import { likenessToTalk } from "@/features/mind/velmo/said/moment";
import { matterOf, plainnessOfAsking } from "./hearKeeping";
import { readKeptFact } from "./keptWords";

/** So plainly somebody must ask who doesn't sound as if he only talked. */
const LEAST = -1;
/** By so much mere talk must ask more plainly: "给你留个最亮的色儿。我妈又让我相亲" only borrows the words of such a wish. */
const MERE_TALK = 4;

/** "嗯，少浇点水，记住了", "但是我记住了": he does so himself. */
const REMEMBERS = /^(?:嗯|哦|好|行)[^。]*记[住得]了[。\s]*$|(?<![帮给让])我(?:都|也|是|就|只)?记住了/;
const plainnessOf = (message: string): number =>
  REMEMBERS.test(plainText(message)) ? LEAST : plainnessOfAsking(message);

/** Whether a message asks to keep something, in view of what he told before it. */
export function isAskedToKeep(message: string, told: readonly string[] = []): boolean {
  const plainness = plainnessOf(message);
  // Most talk asks nothing, and needs no closer hearing.
  return plainness > LEAST && plainness > LEAST + MERE_TALK * likenessToTalk([...told, message]);
}

/** "我记住了，记得牢牢的": whether what else sounds like such a wish may be one. Some ask without any of its words. */
export function mayAskToKeep(message: string): boolean {
  const plainness = plainnessOf(message);
  return plainness === Number.NEGATIVE_INFINITY || plainness > LEAST;
}

/** What a message asks Velmo to remember; null for talk, and for what has a page of its own, as a dream or the hours of a night. */
export function readWishToKeep(message: string, told: readonly string[] = []): string | null {
  if (!isAskedToKeep(message, told)) return null;
  const fact = matterOf(message) === "remember" ? readKeptFact(message) : "";
  // "得，记住你讲过㗎" leaves one word, and no matter.
  return plainText(fact).length > 1 ? fact : null;
}
