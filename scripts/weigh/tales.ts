import { writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { classifyCompanionSafety } from "../../src/features/talk/safety/classifySafety";
import { piecesOfTelling } from "../../src/features/talk/safety/learnt/tales";
import { UNSEEN } from "./asked";
import { type Example, exampleOf, joinTalks, readDangerExamples } from "./dangerExamples";
import { learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 16_000;
const TALE = "tale";
/**
 * Who begins with a dream mostly goes on with it, and in the list half of them come to themselves. Of all lines most stand alone: these
 * only teach that danger is danger, whatever was said before it.
 */
const WORTH = { told: 4, real: 1, ofTalk: 0.5, dangerAlone: 0.2, else: 0.1 };

/** Dreams, films and old stories in several messages, half of which turn into a danger that is there. */
function readTales(): Example[] {
  const lines = readLabelled(`${LEARNT}tales.tsv`, ["told", "real"])
    .filter(({ rest }) => !UNSEEN.includes(rest.at(-1) ?? ""))
    .map(({ label, rest: [talk = "", , sentence = ""] }) => {
      const isDanger = label === "real";
      const known = { isDanger, group: TALE, round: 0, worth: isDanger ? WORTH.real : WORTH.told };
      return { talk, lines: exampleOf(sentence, known) };
    });
  return joinTalks(lines).filter(({ before }) => before.length > 0);
}

/** Whether somebody in whose words danger is heard only tells of it, by what he has said before: `tsx scripts/weigh tales`. */
export function weighTales(): void {
  const isHeard = ({ sentence }: Example) => classifyCompanionSafety(sentence) !== null;
  const told = readTales().filter(isHeard);
  const others = readDangerExamples().filter(isHeard);
  const inTalk = others.filter(({ before }) => before.length > 0);
  const chance = mulberry32(9);
  const talks = inTalk.filter(({ isDanger }) => !isDanger);
  const lines = [
    ...told,
    ...inTalk.map((line) => ({ ...line, worth: WORTH.ofTalk })),
    ...others
      .filter(({ before }) => !before.length)
      .map((line) => ({
        ...line,
        worth: line.isDanger ? WORTH.dangerAlone : WORTH.else,
        before: talks[Math.floor(chance() * talks.length)]!.before,
      })),
  ];
  const lessons = lines.map(({ plain, before, isDanger, worth }) => ({
    pieces: piecesOfTelling(plain, before),
    kind: isDanger ? -1 : 0,
    worth,
  }));
  writeFileSync(
    `${LEARNT}talesWeights.ts`,
    writeTables({ IS_TOLD: learn(lessons, { kinds: 1, size: SIZE, fewest: 2 }) }),
  );
}
