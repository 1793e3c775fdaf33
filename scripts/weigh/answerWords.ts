import { writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { plainText } from "../../src/core/plainText";
import {
  type Part,
  partsToAnswer,
  piecesOfAnswerWord,
  ROLES,
} from "../../src/features/mind/velmo/said/answers/answerParts";
import { readSaid } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/mind/velmo/said/learnt/";
const SIZE = 6000;
/** Of the many parts of a question that answer nothing, so many teach, for all of them. */
const OTHERS = 14;
/** Few ask her to say something. */
const WORTH_OF_SAY = 4;

/** So many things that ask nothing teach as well: "他还是带我去了" leaves her no choice. */
const TOLD = 1500;
const ASKS = ["opinion", "aboutyou", "knowledge", "scolds"];
/** Answers to who asks how, what or how many: no word of the question would do. */
const OPEN =
  /^(sayItSo|whatRiddle|easyIdea|nameIdea|readItToMe|guessMany|whatToReply|giftIdea|whatToWear|noHousework|lifeView)\b/;

const readOthers = (chance: () => number): { label: string; rest: string[] }[] => {
  const said = readSaid();
  const told = said.filter(({ kind }) => !ASKS.includes(kind));
  const some = Array.from({ length: TOLD }, () => told[Math.floor(chance() * told.length)]!);
  return [...some, ...said.filter(({ answers }) => OPEN.test(answers))].map(({ sentence }) => ({
    label: "none",
    rest: [sentence],
  }));
};

/** Which part of a question answers it: `npm run weigh answerWords`. */
export function weighAnswerWords(): void {
  const chance = mulberry32(7);
  const held = Number(process.env.HELD ?? -1);
  const rows = [...readLabelled(`${LEARNT}answerWords.tsv`, ["yes", "either", "say", "none"]), ...readOthers(chance)];
  const lessons = rows.flatMap(({ label, rest: [sentence = "", first = "", second = ""] }, row): Lesson[] => {
    if (row % 10 === held) return [];
    const words = { yes: [first], either: ["", first, second], say: ["", "", "", first] }[label] ?? [];
    const wanted = words.map(plainText);
    const roleOf = ({ words }: Part) => (words ? wanted.indexOf(words) : -1);
    const parts = partsToAnswer(sentence);
    const others = parts.filter((part) => roleOf(part) < 0);
    const taught = others.filter(() => chance() < OTHERS / others.length);
    return [
      ...parts.flatMap((part) =>
        roleOf(part) < 0
          ? []
          : { pieces: piecesOfAnswerWord(part), kind: roleOf(part), worth: label === "say" ? WORTH_OF_SAY : 1 },
      ),
      ...taught.map((part) => ({
        pieces: piecesOfAnswerWord(part),
        kind: -1,
        worth: Math.max(1, others.length / OTHERS),
      })),
    ];
  });
  const table = learn(lessons, { kinds: ROLES.length, size: SIZE, fewest: 2, labels: ROLES });
  writeFileSync(`${LEARNT}answerWordWeights.ts`, writeTables({ ANSWER_WORDS: table }));
}
