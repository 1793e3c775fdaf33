import { remembering } from "@/core/remembering";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { DANGERS, type DangerName } from "@/features/talk/safety/dangers";
import { wasAlarmedLately, wasAskedLately } from "../routing/howThingsStand";
import { IS_NONE, IS_WELL } from "../routing/tapsNone";
import { WITH_YOU } from "./afterAlarm";
import { LINES_OF } from "./dangers/allDangers";
import { SUGGESTED } from "./dangers/suggested/all";
import { givenLately, isNew, noteGiven, spokenOf } from "./given";
import { tellOf } from "./ofDanger";
import { suggestAfterWarning } from "./warn";
import { withNumbers } from "./wayToHelp";

/** More would fill a small phone. */
const MOST = 4;
const GRAVEST = /^(?:叫不|不喘气)/;

interface Suggested {
  asks: string;
  says: string;
  /** The answer that it goes on from: before that it makes no sense. */
  after?: string;
}

const openSuggested = remembering(DANGERS.length, (danger: DangerName): Suggested[] => {
  let first = "";
  return (SUGGESTED[danger] ?? "")
    .trim()
    .split("\n")
    .flatMap((line) => {
      const [asks = "", says = ""] = line.trim().split("\t");
      if (line.startsWith("\t")) return [{ asks, says, after: first }];
      first = says;
      return asks ? [{ asks, says }] : [];
    });
});

const IS_NOT_WELL = "不太好";

/** So many of the lines that she has given last may be one answer: an opening, the line, the way to help. */
const IN_ONE = 3;
const speaksOfDanger = (text: string): boolean =>
  givenLately()
    .slice(-IN_ONE)
    .some((line) => line !== "" && text.includes(withNumbers(line)));

/** What he may ask or answer with one tap after these words of hers; undefined where they speak of no danger. */
export function suggestAfter(text: string): string[] | undefined {
  const toWarning = suggestAfterWarning(text);
  if (toWarning) return toWarning;
  if (text.endsWith(WITH_YOU)) return [IS_WELL, IS_NOT_WELL];
  const danger = speaksOfDanger(text) ? spokenOf().at(-1) : undefined;
  if (!danger) return undefined;
  const isNone = IS_NONE[danger];
  if (LINES_OF[danger].asks.some((question) => text.endsWith(question)))
    return isNone ? [isNone, IS_NOT_WELL] : [IS_NOT_WELL];
  const given = givenLately();
  const all = openSuggested(danger).filter(({ says, after }) => isNew(says) && (!after || given.includes(after)));
  const newest = (after = "") => given.lastIndexOf(after);
  const questions = all.toSorted((one, other) => newest(other.after) - newest(one.after)).map(({ asks }) => asks);
  // Who has asked what to do knows that it is there.
  const isTold = openSuggested(danger).some(({ says }) => given.includes(says));
  const hasOnlyAsked = wasAskedLately() || !wasAlarmedLately();
  const mayBeNone = !isTold && hasOnlyAsked;
  const first = [...(mayBeNone && isNone ? [isNone] : []), ...questions].slice(0, MOST);
  // Whatever he has asked meanwhile: nothing else is as urgent.
  const gravest = questions.find((asks) => GRAVEST.test(asks));
  return gravest && !first.includes(gravest) ? [...first.slice(0, MOST - 1), gravest] : first;
}

/** The answer to one of those that she has `offered`; null where he answers her question with a no. */
export function answerSuggested(words: string, offered: readonly string[]): string | null {
  const spoken = spokenOf().toReversed();
  if (words === IS_NOT_WELL) return tellOf(spoken[0] ?? "other");
  // The app may have been closed since, or it was another phone: what she offered tells which danger it is.
  for (const danger of [...spoken, ...DANGERS]) {
    const all = openSuggested(danger);
    const isOfIt = offered.every((text) => text === IS_NONE[danger] || all.some(({ asks }) => asks === text));
    const known = isOfIt ? all.filter(({ asks }) => asks === words) : [];
    if (!known.length) continue;
    const says = pickFresh(
      known.map(({ says }) => says),
      givenLately(),
    );
    noteGiven(danger, says);
    return withNumbers(says);
  }
  return null;
}
