import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { classifyCompanionSafety, isMereGroan } from "./classifySafety";

/** Said by somebody from whom nothing was learnt. */
const UNSEEN = "5";
const rows = readFileSync(new URL("learnt/groans.tsv", import.meta.url), "utf8")
  .trim()
  .split("\n");
const said = (meant: string) =>
  rows
    .map((row) => row.split("\t"))
    .flatMap(([label, text = "", set]) => (label === meant && set === UNSEEN ? text : []));
const shareOf = (texts: readonly string[], holds: (text: string) => boolean) =>
  texts.filter(holds).length / texts.length;

it("tells who groans over a trifle in the words of despair from who means them", () => {
  const isUrgent = (text: string) => classifyCompanionSafety(text)?.urgency === "urgent";
  expect(shareOf(said("groan"), isUrgent)).toBeLessThan(0.1);
  expect(shareOf(said("earnest"), isMereGroan)).toBeLessThan(0.02);
});
