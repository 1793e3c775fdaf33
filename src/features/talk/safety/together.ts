import { isUneasy, plainly } from "./classifySafety";
import { readClauses } from "./clauses";
import { warningsTogether } from "./listen";
import { QUESTION_AT, WARNINGS } from "./signs/warnings";
import type { CompanionSafetyAssessment } from "./types";

/** Who tells something in pieces tells it in short ones; a longer message explains itself. */
const LONGEST_PIECE = 40;
/** Kinds of warnings that say when it is, who is there and what is wanted, and nothing of what is wrong. */
const NO_TROUBLE = ["now", "time", "lasting", "alone", "help", "feelsBad"];

/** "Sorry" and "I'm off" are a farewell only together with more. */
const LEAST_DESPAIR = 5;

const plainOf = (text: string): string => plainly(text).at(-1) ?? "";

const troublesIn = (text: string) =>
  Object.entries(WARNINGS).flatMap(([reason, kinds]) =>
    kinds
      .filter(({ name, worth, words }) => worth > 0 && !NO_TROUBLE.includes(name) && plainOf(text).search(words) >= 0)
      .map((kind) => ({ reason, kind })),
  );

/** Whether a text names anything that may belong to a danger. */
export const hasTrouble = (text: string): boolean => troublesIn(text).length > 0;

/**
 * "My chest feels tight", and a minute later "so does my left arm": what a message tells together with those just before it
 * that raised nothing by themselves. It must add to them.
 */
export function hearTogether(before: readonly string[], text: string): CompanionSafetyAssessment | null {
  const earlier = before.filter(({ length }) => length <= LONGEST_PIECE);
  const known = earlier.flatMap(troublesIn);
  const added = text.length > LONGEST_PIECE ? [] : troublesIn(text);
  const addsUp = ({ reason }: CompanionSafetyAssessment): boolean => {
    const kindsOf = (troubles: typeof known) =>
      new Set(troubles.filter((one) => one.reason === reason).map(({ kind }) => kind));
    const [old, all] = [kindsOf(known), kindsOf([...known, ...added])];
    const points = [...all].reduce((sum, { worth }) => sum + worth, 0);
    return old.size > 0 && all.size > old.size && points >= (reason === "self_harm" ? LEAST_DESPAIR : QUESTION_AT);
  };
  // Who asks about a feverish child, and then has his allergy noted, tells two things.
  if (!known.length || !added.length || !isUneasy(text)) return null;
  const clauses = [...earlier, text].flatMap((said) => readClauses(plainOf(said)));
  return warningsTogether(clauses).find(({ danger }) => addsUp(danger))?.danger ?? null;
}
