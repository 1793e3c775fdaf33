import { readFileSync } from "node:fs";
import { readAsked, UNSEEN } from "./asked";

const AGENT = "src/features/talk/agent/";
/** What stands in a list where nothing is wanted. */
const TALK = "talk";

/** The sentences of a list that want something: `wants` and `sentence` are columns, and the last one is the set. */
const readWanted = (
  path: string,
  wants: number,
  sentence: number,
  isMeant = (_: readonly string[]) => true,
): string[] =>
  readFileSync(`${AGENT}${path}`, "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"))
    .filter((row) => row[wants] !== TALK && !UNSEEN.includes(row.at(-1) ?? "") && isMeant(row))
    .map((row) => (row[sentence] ?? "").replace(/[〔〕]/gu, ""));

/** Beside a sound that plays "a bit softer" is a wish, and elsewhere talk. */
const inSilence = ([plays]: readonly string[]): boolean => plays === "silence";

/** What people want of the app, wherever it is listed. */
export const readWishes = (): string[] => [
  ...readAsked().flatMap(({ label, sentence }) => (label === "none" ? [] : sentence)),
  ...readWanted("sound/learnt/sounds.tsv", 2, 1, inSilence),
  ...readWanted("nights/learnt/asked.tsv", 2, 1),
  ...readWanted("memory/learnt/asking.tsv", 0, 1),
  ...readWanted("memory/learnt/afterKept.tsv", 0, 1),
  ...readWanted("memory/learnt/corrected.tsv", 0, 2),
];
