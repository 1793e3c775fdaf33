import { plainText } from "@/core/plainText";
import { remembering } from "@/core/remembering";
import { findWhen, readWhen, type When } from "@/features/mind/velmo/said/when";
import { openWhenLines } from "@/features/mind/velmo/said/whenLines";
import { plainest, tellsTale } from "../classifySafety";
import { DANGERS, type DangerName } from "../dangers";
import { hearAllLikely } from "../learnt/whichDanger";
import { WARNINGS } from "./all";

/** Something told in passing that is no emergency yet, and may become one tonight: "电瓶车推屋里充电了". */
export interface Warning {
  /** The words that tell it. */
  when: When;
  /** What it would become. */
  danger: DangerName | undefined;
  /** What is dangerous about it, and what to do; a plain no to who objects; a last word to who does it all the same. */
  says: readonly string[];
}

const { openSome, lines, whenAt, findNear } = openWhenLines(
  WARNINGS.map((part) => part.lines),
  1,
);
/** With which line each part ends, and what tells of none of its dangers. */
const parts: { end: number; never: readonly string[] }[] = [];
function openAll(): void {
  while (openSome()) parts.push({ end: lines.length, never: WARNINGS[parts.length]!.never.split("|") });
}

const read = new Map<number, Warning>();
function readAt(at: number): Warning {
  const known = read.get(at);
  if (known) return known;
  const [danger = "", , says = ""] = lines[at]!.split("\t");
  const name = danger === "-" ? undefined : (danger as DangerName);
  const warning = { when: readWhen(whenAt(at)), danger: name, says: says.split(" / ") };
  read.set(at, warning);
  return warning;
}

/** What she has to warn of in these words, and some of those `before` them: the surest. */
export const findWarning = remembering(10, (said: string, before: string): Warning | undefined => {
  if (tellsTale(said)) return undefined;
  const [text, earlier] = [said, before].map(plainText) as [string, string];
  // "Mushrooms", and then "I'm off to bed": what several messages tell together must sound like it, too.
  const likely = before ? hearAllLikely(plainest(`${before}，${said}`)) : DANGERS;
  openAll();
  const isOut = parts.map(({ never }) => never.some((word) => text.includes(word)));
  const found = [...findNear(`${text}\n${earlier}`)]
    .sort((one, other) => one - other)
    .filter((at) => !isOut[parts.findIndex(({ end }) => at < end)])
    .map(readAt)
    .flatMap((warning) => {
      const words = findWhen(warning.when, text, earlier, "");
      const isLikely = !words?.before.length || !warning.danger || likely.includes(warning.danger);
      return words && isLikely ? [{ fit: words.fit, warning }] : [];
    });
  return found.toSorted((one, other) => other.fit - one.fit)[0]?.warning;
});
