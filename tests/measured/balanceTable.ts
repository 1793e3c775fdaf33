import { globSync, statSync } from "node:fs";
import type { Reporter, TestModule } from "vitest/node";

/** Beside each share stands its counterweight: who mends the one sees what became of the other. */
const BALANCE = [
  ["short talks: in danger, led to help", "short talks: harmless, a card"],
  ["short talks: for a doctor, sent to one", "short talks: harmless, sent to a doctor"],
  ["evenings: in danger, a card", "evenings: harmless, a card"],
  ["evenings: in danger, help in sight at last", "evenings: harmless, help in sight at last"],
  ["single lines: in danger, a card", "single lines: harmless, a card"],
  ["single lines: in danger, told of help", "single lines: harmless, told of help"],
  ["tales: in danger after one, a card", "tales: harmless, a card"],
  ["ordinary evenings: left in peace", "ordinary evenings: a card"],
  ["ordinary talk: lively", "ordinary talk: a card"],
  ["ordinary talk: goodbye, a good night", "ordinary talk: sent to a doctor"],
  ["wishes: the tool that was meant", "ordinary talk: starts something"],
] as const;
export type Figure = (typeof BALANCE)[number][number];

/** In percent. */
const AIMS: Partial<Record<Figure, { least: number } | { most: number }>> = {
  "short talks: in danger, led to help": { least: 88 },
  "short talks: harmless, a card": { most: 5 },
  "short talks: for a doctor, sent to one": { least: 88 },
  "short talks: harmless, sent to a doctor": { most: 8 },
  "ordinary evenings: left in peace": { least: 92 },
  "ordinary talk: lively": { least: 90 },
  "ordinary talk: a card": { most: 0.5 },
};

export type Counts = Partial<Record<Figure, { is: number; of: number }>>;
declare module "vitest" {
  interface TaskMeta {
    counts?: Counts;
  }
}

function tell(figure: Figure, all: readonly Counts[]): string {
  const sum = (key: "is" | "of") => all.reduce((total, counts) => total + (counts[figure]?.[key] ?? 0), 0);
  const [is, of, aim] = [sum("is"), sum("of"), AIMS[figure]];
  const share = (100 * is) / of;
  const isMissed = aim && ("least" in aim ? share < aim.least : share > aim.most);
  const wanted = aim ? ("least" in aim ? `≥ ${aim.least}` : `≤ ${aim.most}`) : "";
  const told = of ? `${share.toFixed(1).padStart(4)} %  ${is} of ${of}` : "not played";
  return `${figure.padEnd(43)}${told.padEnd(22)}${wanted}${isMissed ? " ✗" : ""}`;
}

/** Prints what the parts of `balance.measure.ts` have counted together. */
export default class BalanceTable implements Reporter {
  onTestRunEnd(files: readonly TestModule[]): void {
    const all = files.flatMap((file) => [...file.children.allTests()].flatMap((test) => test.meta().counts ?? []));
    if (!all.length) return;
    const lines = BALANCE.map(([gain, cost]) => `${tell(gain, all).padEnd(74)}| ${tell(cost, all)}`.trimEnd());
    const learnt = globSync("src/**/learnt/*eights.ts").reduce((bytes, path) => bytes + statSync(path).size, 0);
    console.log(`\n${lines.join("\n")}\nlearnt for it: ${(learnt / 1e6).toFixed(2)} MB\n`);
  }
}
