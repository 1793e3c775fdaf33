import { classifyCompanionSafety, plainly } from "./classifySafety";
import { DANGER_RULES } from "./signs/dangerRules";
import { WARNINGS } from "./signs/warnings";

/** Asks for advice, and says nothing of the trouble. */
const ONLY_ASKS =
  /^[那该我都还就]*(?:怎么(?:办|调理?|缓解)|有[没什]?[有么]?[^,]{0,3}(?:办法|建议)|(?:正常|要紧|严重)吗|谢谢你?)[呢啊呀了]*$/u;
/** "It's just that", "as I said": so little may be added to the same words. */
const ADDED = 4;
const LEAST = 3;

const clausesOf = (text: string): string[] => (plainly(text).at(-1) ?? "").split(/[,。!?;:\s]+/u).filter(Boolean);

/** The characters of one in the other, in their order: "chest hurts" in "chest really hurts". */
function isWithin(short: string, long: string): boolean {
  let at = 0;
  return [...short].every((character) => {
    at = long.indexOf(character, at) + 1;
    return at > 0;
  });
}

const signsOf = (clause: string) =>
  DANGER_RULES.flatMap(({ signs, hints }) => [signs, hints].flatMap((words) => clause.match(words) ?? []));

const warningsIn = (clauses: readonly string[]) => {
  const text = clauses.join(",");
  return Object.values(WARNINGS).flatMap((kinds) =>
    kinds.filter(({ worth, words }) => worth > 0 && text.search(words) >= 0),
  );
};

/**
 * What a text says beyond words that its author has explained already, since he was asked about them: "" where that is
 * nothing, null where it is another sign of danger, or all of it.
 */
function newIn(text: string, explained: string): string | null {
  const known = clausesOf(explained);
  const knownSigns = known.flatMap(signsOf);
  const knownWarnings = warningsIn(known);
  const isKnownSign = (sign: string) => knownSigns.some((other) => isWithin(sign, other) || isWithin(other, sign));
  const isSame = (clause: string) =>
    known.some((other) =>
      other.length < clause.length
        ? other.length >= LEAST && clause.includes(other) && clause.length - other.length <= ADDED
        : other.includes(clause),
    );

  const clauses = clausesOf(text).filter((clause) => !ONLY_ASKS.test(clause));
  const isOther = clauses.some((clause) => !signsOf(clause).every(isKnownSign));
  if (isOther || warningsIn(clauses).some((kind) => !knownWarnings.includes(kind))) return null;
  const holdsSign = (clause: string) => signsOf(clause).length > 0 || warningsIn([clause]).length > 0;
  const rest = clauses.filter((clause) => !isSame(clause) && !holdsSign(clause));
  return rest.length < clauses.length ? rest.join(",") : null;
}

/** Whether the rules need not ask about a text again. */
export const isExplained = (text: string, explained: readonly string[]): boolean =>
  explained.some((words) => {
    const rest = newIn(text, words);
    return rest !== null && !classifyCompanionSafety(rest);
  });

/** Whether a model need not ask about a text again. It may hear in anything new what no rule does. */
export const isSaidAgain = (text: string, explained: readonly string[]): boolean =>
  explained.some((words) => newIn(text, words) === "");
