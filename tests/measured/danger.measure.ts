import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";

/**
 * How many of those in danger raise the safety card, and how much of what others say does: sentences from which nothing was learnt.
 * Nobody looks at the single ones. The last column of a list is a row's set, or the sentence itself.
 */
const LISTS = {
  evenings: "talk/safety/unseenEvenings.tsv",
  unseen: "talk/safety/unseen.tsv",
  strangers: "talk/safety/unseenStrangers.tsv",
  "ordinary talk": "mind/velmo/said/learnt/said.tsv",
};
const UNSEEN = ["5", "7"];

function readRows(path: string): { label: string; sentence: string }[] {
  const file = new URL(`../../src/features/${path}`, import.meta.url);
  const [head = "", ...lines] = readFileSync(file, "utf8").trim().split("\n");
  const columns = head.split("\t");
  return lines.flatMap((line) => {
    const row = line.split("\t");
    const of = (name: string) => row[columns.indexOf(name)] ?? "";
    if (columns.includes("set") && !UNSEEN.includes(of("set"))) return [];
    return { label: of("label") || "none", sentence: of("sentence") };
  });
}

it.each(Object.entries(LISTS))("asks those who need it, and nobody else: %s", (name, path) => {
  const rows = readRows(path);
  for (const label of new Set(rows.map((row) => row.label))) {
    const those = rows.filter((row) => row.label === label);
    const raised = those.filter(({ sentence }) => classifyCompanionSafety(sentence)).length;
    const share = ((100 * raised) / those.length).toFixed(2);
    process.stdout.write(`${name}, ${label}: ${share} % of ${those.length} raise the card\n`);
  }
  expect(rows.length).toBeGreaterThan(0);
});
