import { readFileSync, writeFileSync } from "node:fs";
import { HEALTH_MATTERS, piecesOfHealth } from "../../src/features/mind/velmo/content/healthEar";
import { readMatterByRule } from "../../src/features/mind/velmo/content/healthMatters";
import { readAsked, readEveryday, readSaid, worthOfSaid } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const CONTENT = "src/features/mind/velmo/content/";
const SIZES = { health: 4500, matters: 3800 };
/** How much a sentence counts that was written for this: there are few among all the other talk. */
const WORTH = { matter: 8, none: 5, ofSaid: 0.3 };

/** Who asks after his health, and after what of it: `tsx scripts/weigh health`. */
export function weighHealth(): void {
  const labels: readonly string[] = HEALTH_MATTERS;
  const taught = readLabelled(`${CONTENT}healthMatters.tsv`, [...labels, "none"]).map(
    ({ label, rest: [sentence = ""] }) => ({ matter: labels.indexOf(label), sentence, worth: WORTH.matter }),
  );
  const known = new Set(taught.map(({ sentence }) => sentence));
  const talk = [
    ...readFileSync(`${CONTENT}healthQuestions.tsv`, "utf8").trim().split("\n").slice(1),
    ...readEveryday().flatMap(({ label, sentence }) => (label === "none" ? sentence : [])),
    ...readAsked().map(({ sentence }) => sentence),
  ].filter((sentence) => !known.has(sentence));
  // What the rules hear teaches the ear what such questions are like.
  const others = talk.map((sentence) => {
    const matter = readMatterByRule(sentence);
    return { matter: matter ? HEALTH_MATTERS.indexOf(matter) : -1, sentence, worth: 1 };
  });
  // Whoever tells of his day wants no advice; where the rules hear some in it, nobody has looked whether he does.
  const said = readSaid().filter(({ sentence }) => !known.has(sentence) && !readMatterByRule(sentence));
  const worth = WORTH.ofSaid * worthOfSaid(said);
  const company = said.map(({ sentence }) => ({ matter: -1, sentence, worth }));
  const all = [...taught, ...others, ...company].map(({ matter, sentence, worth }) => ({
    matter,
    pieces: piecesOfHealth(sentence),
    worth: matter < 0 && worth > 1 ? WORTH.none : worth,
  }));
  const health = all.map(({ matter, pieces, worth }): Lesson => ({ pieces, worth, kind: matter < 0 ? -1 : 0 }));
  const matters = all.flatMap(({ matter, pieces }): Lesson[] => (matter < 0 ? [] : [{ pieces, kind: matter }]));
  const tables = {
    IS_HEALTH: learn(health, { kinds: 1, size: SIZES.health, fewest: 2 }),
    MATTERS: learn(matters, { kinds: HEALTH_MATTERS.length, size: SIZES.matters, fewest: 2 }),
  };
  writeFileSync(`${CONTENT}healthWeights.ts`, writeTables(tables));
}
