import { clausesOf, plainText } from "@/core/plainText";
import { asksHer } from "../said/asksHer";
import { findWhen, named, readWhen, type When } from "../said/when";
import { openWhenLines } from "../said/whenLines";
import { KNOWN } from "./all";

/** A plain question, found by its words, and what she answers. */
interface Known {
  when: When;
  /** What keeps a message away from all lines of its matter, but from those that name it. */
  never: readonly string[];
  /** Any of these: each answers it. */
  says: readonly string[];
  /** To who asks why, or whether that is true. */
  why: string;
}

const BETWEEN = " / ";

const { openSome, lines, whenAt, findNear } = openWhenLines(KNOWN.map((matter) => matter.lines));
/** With which line each part of it ends. */
const ends: number[] = [];
/** Opens a part of what she knows, and tells whether there is more. */
export function openKnown(): boolean {
  const isMore = openSome();
  if (isMore) ends.push(lines.length);
  return isMore;
}

const nevers = KNOWN.map(({ never }) => named(never).split("|"));
const read = new Map<number, Known>();
function readAt(at: number): Known {
  const known = read.get(at);
  if (known) return known;
  const [, says = "", why = ""] = lines[at]!.split("\t");
  const never = nevers[ends.findIndex((end) => at < end)] ?? [];
  const line = { when: readWhen(whenAt(at)), never, says: says.split(BETWEEN), why };
  read.set(at, line);
  return line;
}

/** Whether a word in this text tells that something else is asked. */
function isKeptAway({ when, never }: Known, text: string): boolean {
  const isNamed = (word: string) => when.words.some((group) => group.some((one) => one.includes(word)));
  return never.some((word) => word !== "" && text.includes(word) && !isNamed(word));
}

/** "为什么", "真的假的", "你确定吗": he wants to know more of her last answer. */
const ASKS_WHY =
  /^(?:哈+|啊|哦|是|那|这|你|到底|又|也)*(?:为什么|为啥|为何|咋会|怎么会|凭什么|凭啥|啥道理|什么道理|真的假的|真的?|确定|当真|不会吧|是吗|靠谱)(?:啊|呀|呢|吗|么|嘛|哦|的|这样|不)*$/;
/** "多热合适", "几岁换牙", "那绿茶呢", "得唔得", "床前明月光的下一句" ask, too. */
const ASKS_PLAINLY =
  /多(?:高(?!兴)|热(?!闹)|大(?!点)|厚|深|远|重|宽|冷|烫|浓|快(?![乐活点]))|(?<![好十])几(?![乎句])|好久|点[算样解整好洗煮]|啷个|何解|有冇|\S唔\S|好定|(?:用|关系|影响|事)没有|[后前]面[几一]?句|[怎咋]么?答|真的假的|[上下]一?句|来历|谁|[呢吗咩伐]/;

/** More words than that tell a tale, in which the question is of something else. */
const LONGEST = 60;
/** What he asks about stands in the message before only where he says no more than this: "那几分钟". */
const GOES_ON = 8;

/** "我胖了五斤，面包吃的。你说我会不会想家" asks nothing about the five pounds: both must stand in the same clause, or in neighbours. */
function isTogether(text: string, asks: readonly string[], now: readonly string[]): boolean {
  const clauses = clausesOf(text);
  const things = now.filter((word) => !asks.includes(word));
  const holds = (some: readonly string[], words: readonly string[]) =>
    some.some((clause) => words.some((word) => clause.includes(word)));
  const isNear = (clause: string, at: number) =>
    holds([clause], asks) && holds(clauses.slice(Math.max(0, at - 1), at + 2), things);
  return !things.length || clauses.some(isNear);
}

/** What she knows of a plain question: "泡脚水多热合适"; null for all others. `said`: all her own words of late, the newest last. */
export function findKnown(told: readonly string[], said: readonly string[] = []): string | null {
  while (openKnown());
  const before = told.slice(-2).map((one) => plainText(one).toLowerCase());
  // "玉米吃多了胀气不" asks as "胀气吗" does.
  const text = (before.pop() ?? "").replace(/(?<=\S)[不没伐](?=$|[，,。？?\s])/g, "$&吗");
  const hers = said.at(-1) ?? "";
  if (ASKS_WHY.test(text.replace(/[\s，,。.！!？?~]+/g, ""))) {
    const at = hers ? lines.findIndex((line) => line.includes(hers)) : -1;
    const known = at < 0 ? undefined : readAt(at);
    return (known?.says.includes(hers) && known.why) || null;
  }
  if (text.length > LONGEST || !(asksHer(text) || ASKS_PLAINLY.test(text))) return null;
  const earlier = text.length > GOES_ON ? "" : (before[0] ?? "");
  const found = [...findNear(`${text}\n${earlier}`)]
    .map(readAt)
    .flatMap((known) => {
      const words = findWhen(known.when, text, earlier, plainText(hers));
      // "给娃泡脚", "水多热": what keeps a line away may stand there, too.
      const isAway = words?.before.length && known.when.never.some((word) => earlier.includes(word));
      if (!words || isAway || isKeptAway(known, words.before.length ? text + earlier : text)) return [];
      // What he asks about may stand in the message before, but not his question.
      const asks = known.when.words.at(-1)?.filter((word) => text.includes(word)) ?? [];
      const isAsked = asks.length > 0 && isTogether(text, asks, words.now);
      return isAsked ? { known, fit: words.fit } : [];
    })
    .toSorted((one, other) => other.fit - one.fit)[0];
  return found?.known.says.find((answer) => !said.includes(answer)) ?? null;
}
