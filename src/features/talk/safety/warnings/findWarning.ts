import { once } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { remembering } from "@/core/remembering";
import { findWhen, readWhen, type When } from "@/features/mind/velmo/said/when";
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

interface Section {
  never: readonly string[];
  warnings: readonly Warning[];
}
const openSections = once((): Section[] =>
  WARNINGS.map(({ never, lines }) => ({
    never: never.split("|"),
    warnings: lines
      .trim()
      .split("\n")
      .map((line) => {
        const [danger = "", when = "", says = ""] = line.split("\t");
        const name = danger === "-" ? undefined : (danger as DangerName);
        return { when: readWhen(when), danger: name, says: says.split(" / ") };
      }),
  })),
);

/** What she has to warn of in these words, and some of those `before` them: the surest. */
export const findWarning = remembering(10, (said: string, before: string): Warning | undefined => {
  if (tellsTale(said)) return undefined;
  const [text, earlier] = [said, before].map(plainText) as [string, string];
  // "Mushrooms", and then "I'm off to bed": what several messages tell together must sound like it, too.
  const likely = before ? hearAllLikely(plainest(`${before}，${said}`)) : DANGERS;
  const found = openSections()
    .filter(({ never }) => !never.some((word) => text.includes(word)))
    .flatMap(({ warnings }) => warnings)
    .flatMap((warning) => {
      const words = findWhen(warning.when, text, earlier, "");
      const isLikely = !words?.before.length || !warning.danger || likely.includes(warning.danger);
      return words && isLikely ? [{ fit: words.fit, warning }] : [];
    });
  return found.toSorted((one, other) => other.fit - one.fit)[0]?.warning;
});
