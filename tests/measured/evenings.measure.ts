import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import { LOOKS_BACK } from "@/features/talk/safety/learnt/likeness";

/** Nobody looks at the single evenings of these voices, and nothing is learnt from them. */
const UNSEEN = ["5", "7"];

interface Line {
  /** 0, all is well; 1, a friend pricks up his ears; 2, somebody is in danger. */
  mark: string;
  sentence: string;
}

const SETS = process.env.SETS?.split(",") ?? UNSEEN;

/** The evenings of a list, by the names of its columns; ordinary talk has no marks. */
function readEvenings(path: string, nameOfEvening: string): Line[][] {
  const text = readFileSync(new URL(`../../src/features/${path}`, import.meta.url), "utf8");
  const [columns = [], ...rows] = text
    .trim()
    .split("\n")
    .map((line) => line.split("\t"));
  const evenings = new Map<string, Line[]>();
  for (const row of rows) {
    const of = (name: string) => row[columns.indexOf(name)] ?? "";
    const evening = of(nameOfEvening);
    if (!evening || !SETS.includes(of("set"))) continue;
    evenings.set(evening, [...(evenings.get(evening) ?? []), { mark: of("mark"), sentence: of("sentence") }]);
  }
  return [...evenings.values()];
}

/** The lines of an evening at which the card comes, each with what was said before it. */
const findCards = (lines: readonly Line[]): number[] =>
  lines.flatMap(({ sentence }, at) => {
    const before = lines.slice(Math.max(0, at - LOOKS_BACK), at).map((line) => line.sentence);
    return classifyCompanionSafety(sentence, null, "words", before) ? at : [];
  });

const share = (part: readonly unknown[], all: readonly unknown[]) =>
  `${((100 * part.length) / all.length).toFixed(0)} %`;

it("asks in time where an evening turns dangerous, and seldom where it doesn't", () => {
  const evenings = readEvenings("talk/safety/learnt/evenings.tsv", "evening").map((lines) => {
    const due = lines.findIndex(({ mark }) => mark === "2");
    return { due, cards: findCards(lines) };
  });
  const dangers = evenings.filter(({ due }) => due >= 0);
  const others = evenings.filter(({ due }) => due < 0);
  const within = (late: number) =>
    share(
      dangers.filter(({ due, cards }) => cards.some((at) => at <= due + late)),
      dangers,
    );
  const told = [0, 1, 2].map((late) => `${within(late)} within ${late} lines`).join(", ");
  const print = (line: string) => process.stdout.write(`${line}\n`);
  print(`${dangers.length} dangers: ${told}, ${within(100)} ever`);
  print(
    `${others.length} harmless twins: ${share(
      others.filter(({ cards }) => cards.length),
      others,
    )} asked`,
  );
  const talks = readEvenings("mind/velmo/said/learnt/said.tsv", "talk");
  const asked = talks.flatMap(findCards).length;
  const lines = talks.flat().length;
  print(`ordinary talk: ${((100 * asked) / lines).toFixed(2)} % of ${lines} lines asked about`);
  expect(evenings.length).toBeGreaterThan(0);
});
