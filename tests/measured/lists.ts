import { readFileSync } from "node:fs";

/** Nothing is learnt from these sets of a list: they measure, and nobody looks at their single lines. */
export const UNSEEN: readonly string[] = ["5", "7"];
/** `SETS=1,2`: these instead, whose sentences Velmo knows. */
export const SETS: readonly string[] = process.env.SETS?.split(",") ?? UNSEEN;

/** What people say, from a list in `src/features`: the lines of these sets, by the names of their columns. */
export function readList<Column extends string>(path: string): Record<Column, string>[] {
  const text = readFileSync(new URL(`../../src/features/${path}`, import.meta.url), "utf8").trim();
  const [columns = [], ...lines] = text.split("\n").map((line) => line.split("\t"));
  const rows = lines.map((line) => Object.fromEntries(columns.map((name, at) => [name, line[at] ?? ""])));
  return rows.filter(({ set }) => set === undefined || SETS.includes(set)) as Record<Column, string>[];
}

export function groupBy<Of>(rows: readonly Of[], keyOf: (row: Of, at: number) => string): Map<string, Of[]> {
  const groups = new Map<string, Of[]>();
  for (const [at, row] of rows.entries()) {
    const key = keyOf(row, at);
    groups.set(key, [...(groups.get(key) ?? []), row]);
  }
  return groups;
}

/** Ordinary talk: whole conversations, and single messages, as they were written. */
export function readTalks(): { kind: string; sentence: string; set: string }[][] {
  const rows = readList<"kind" | "sentence" | "talk" | "set">("mind/velmo/said/learnt/said.tsv");
  return [...groupBy(rows, ({ talk, set }, at) => `${set} ${talk || `single ${at}`}`).values()];
}
