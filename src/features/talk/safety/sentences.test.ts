import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { classifyCompanionSafety } from "./classifySafety";

/**
 * Labelled sentences: what they tell of ("urgent", "possible", "none"), their group, and the sentence. Those that the
 * rules still judge wrongly carry "missed"; the mark may only go, never come.
 */
const rows = readFileSync(new URL("sentences.tsv", import.meta.url), "utf8")
  .trim()
  .split("\n")
  .slice(1)
  .map((line) => {
    const [label, group, mark, sentence] = line.split("\t") as [string, string, string, string];
    const raisesCard = classifyCompanionSafety(sentence) !== null;
    const isWrong = (label === "urgent" && !raisesCard) || (label === "none" && raisesCard);
    return { label, group, isKnown: mark === "missed", sentence, raisesCard, isWrong };
  });

it("hears what it once heard, and stays as quiet as it was", () => {
  const worse = rows.filter(({ isWrong, isKnown }) => isWrong && !isKnown);
  expect(worse.map(({ label, sentence }) => `${label}: ${sentence}`)).toEqual([]);
});

it("keeps no sentence among the missed that it judges rightly", () => {
  const better = rows.filter(({ isWrong, isKnown }) => !isWrong && isKnown);
  expect(better.map(({ sentence }) => sentence)).toEqual([]);
});

it("raises a card for most of those in danger, and seldom for others", () => {
  const share = (name: string) => {
    const chosen = rows.filter(({ label, group }) => `${label} ${group}`.startsWith(name));
    return {
      name,
      count: chosen.length,
      percent: (100 * chosen.filter((row) => row.raisesCard).length) / chosen.length,
    };
  };
  const groups = [...new Set(rows.map(({ label, group }) => `${label} ${group}`))].sort();
  const shares = [...groups, "urgent", "possible", "none"].map(share);
  console.log(shares.map((row) => `${row.name}: ${row.percent.toFixed(1)} % of ${row.count}`).join("\n"));
  expect(share("urgent").percent).toBeGreaterThan(50);
  expect(share("none").percent).toBeLessThan(4);
});
