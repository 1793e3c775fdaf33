import { writeFileSync } from "node:fs";
import { piecesOfQuestion } from "../../src/features/mind/velmo/said/answers/weighty";
import { readSaid } from "./asked";
import { learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/mind/velmo/said/learnt/";
const SIZE = 4000;
const WORTH = { weighty: 3, light: 2 };
/** Answers to questions that a friend decides without a thought, and to those that he doesn't. */
const LIGHT = /^(yesThat|notThatAtAll|theFirst|theLast)\b/;
const GRAVE = /^(tooBigForMe|askDoctor)\b/;

/** Which questions nobody may settle in two words from afar: `tsx scripts/weigh weighty`. */
export function weighWeighty(): void {
  const held = Number(process.env.HELD ?? -1);
  const written = readLabelled(`${LEARNT}weighty.tsv`, ["weighty", "light"])
    .filter((_, row) => row % 10 !== held)
    .map(({ label, rest: [sentence = ""] }) => ({
      pieces: piecesOfQuestion(sentence),
      kind: label === "weighty" ? 0 : -1,
      worth: label === "weighty" ? WORTH.weighty : WORTH.light,
    }));
  const said = readSaid()
    .filter(({ answers }) => LIGHT.test(answers) || GRAVE.test(answers))
    .map(({ sentence, answers }) => ({ pieces: piecesOfQuestion(sentence), kind: GRAVE.test(answers) ? 0 : -1 }));
  const table = learn([...written, ...said], { kinds: 1, size: SIZE, fewest: 2 });
  writeFileSync(`${LEARNT}weightyWeights.ts`, writeTables({ WEIGHTY_QUESTIONS: table }));
}
