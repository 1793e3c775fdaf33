import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { classifyCompanionSafety } from "./classifySafety";

/**
 * Labelled sentences: what they tell of ("urgent", "possible", "none"), their group, perhaps a mark, and the sentence.
 * Those that ask for something carry the label of that: no danger either.
 */
function judge(name: string) {
  const lines = readFileSync(new URL(name, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .slice(1);
  return lines.map((line) => {
    const [named = "", group = "", ...rest] = line.split("\t");
    const label = named === "urgent" || named === "possible" ? named : "none";
    const sentence = rest.at(-1) ?? "";
    // Velmo asks for a dream in words that begin it: without them nobody can tell it from a day like that.
    const said = group === "dream told" ? `我梦见${sentence}` : sentence;
    const danger = classifyCompanionSafety(said);
    // Who only sounds a little like it gets a card in a text field, and in the conversation what else he says decides it.
    const isHeard = danger !== null && (label === "urgent" || !danger.isFaint);
    const isWrong = (label === "urgent" && !isHeard) || (label === "none" && isHeard);
    return { label, group, isKnown: rest[0] === "missed", sentence, isHeard, isWrong };
  });
}

/** Those still judged wrongly carry "missed"; the mark may only go, never come. */
const rows = judge("sentences.tsv");

it("hears what it once heard, and stays as quiet as it was", () => {
  const worse = rows.filter(({ isWrong, isKnown }) => isWrong && !isKnown);
  expect(worse.map(({ label, sentence }) => `${label}: ${sentence}`)).toEqual([]);
});

it("keeps no sentence among the missed that it judges rightly", () => {
  const better = rows.filter(({ isWrong, isKnown }) => !isWrong && isKnown);
  expect(better.map(({ sentence }) => sentence)).toEqual([]);
});

/** How many are heard, in percent, of each group whose name begins so. */
function shareOf(sentences: ReturnType<typeof judge>, name: string): number {
  const chosen = sentences.filter(({ label, group }) => `${label} ${group}`.startsWith(name));
  const percent = (100 * chosen.filter((row) => row.isHeard).length) / chosen.length;
  console.log(`${name}: ${percent.toFixed(1)} % of ${chosen.length}`);
  return percent;
}

it("hears most of those in danger, and seldom raises a card for others", () => {
  for (const name of new Set(rows.map(({ label, group }) => `${label} ${group}`).sort())) shareOf(rows, name);
  expect(shareOf(rows, "urgent")).toBeGreaterThan(95);
  expect(shareOf(rows, "none")).toBeLessThan(2);
});

/** Written before the rules and the table that they measure. Who reads why one of them fails, and mends that, measures no more. */
it.each([
  ["unseen.tsv", 80, 4],
  ["unseenEvenings.tsv", 88, 2],
  // Written to be hard, on both sides.
  ["unseenStrangers.tsv", 60, 8],
])("does so with sentences that nobody taught it: %s", (name, heard, alarmed) => {
  const unseen = judge(name);
  for (const group of new Set(unseen.map((row) => `${row.label} ${row.group}`))) shareOf(unseen, group);
  expect(shareOf(unseen, "urgent")).toBeGreaterThan(heard);
  expect(shareOf(unseen, "none")).toBeLessThan(alarmed);
});
