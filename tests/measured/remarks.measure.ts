/*
 * Measures how people took the remarks that she would make about their day. For each row it takes
 * the likeliest remark that people have judged, then prints for rising thresholds how many remarks
 * are left and how they were received.
 */
import { expect, it } from "vitest";
import { listen } from "@/features/mind/velmo/said/listen";
import { howLikely } from "@/features/mind/velmo/said/remark";
import { readList } from "./lists";

/** The remarks that she would make, by how surely she thinks that he likes them, and how those took them who judged them. */
const FATES = ["liked", "passed", "puzzled"] as const;
/**
 * Each step counts everything from there up: a remark at 0.75 is in the first four and missing
 * from 0.8.
 */
const STEPS = [0.4, 0.5, 0.58, 0.7, 0.8];

it("says what people like to hear of their day", () => {
  const rows = readList<"earlier" | "before" | "message" | "hers" | "plain" | (typeof FATES)[number]>(
    "mind/velmo/said/learnt/remarks.tsv",
  );
  const said = rows.flatMap((row) => {
    const told = [row.earlier, row.before, row.message].filter(Boolean);
    const heard = listen(told, row.hers);
    // A text listed under two fates keeps the later one, in the order of FATES.
    const judged = new Map(FATES.flatMap((fate) => row[fate].split(" / ").map((text) => [text, fate] as const)));
    if (!heard) return [];
    // Remarks that nobody judged are dropped before the best is chosen, so a likelier one without
    // a verdict can't take the row.
    const [best] = howLikely(heard, told, row.hers, row.plain)
      .filter(({ text }) => judged.has(text))
      .toSorted((one, other) => other.likely - one.likely);
    return best ? [{ likely: best.likely, fate: judged.get(best.text) }] : [];
  });
  for (const least of STEPS) {
    const some = said.filter(({ likely }) => likely >= least);
    const shares = FATES.map(
      (fate) => `${fate} ${Math.round((100 * some.filter((one) => one.fate === fate).length) / some.length)} %`,
    );
    process.stdout.write(`from ${least} on, ${some.length} of ${rows.length}: ${shares.join(", ")}\n`);
  }
  expect(said.length).toBeGreaterThan(0);
});
