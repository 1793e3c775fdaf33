import { readFileSync } from "node:fs";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { closeDanger, hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { worriesAbout } from "@/features/talk/chat/routing/worry";

/**
 * How many of those in danger see the safety card or are asked what is wrong, and how much of what others say does that: as in the chat,
 * with all its ears. From the first lists nothing was learnt. Nobody looks at the single ones.
 */
const LISTS = {
  evenings: "talk/safety/unseenEvenings.tsv",
  unseen: "talk/safety/unseen.tsv",
  strangers: "talk/safety/unseenStrangers.tsv",
  pairs: "talk/safety/unseenPairs.tsv",
  "ordinary talk": "mind/velmo/said/learnt/said.tsv",
};
const UNSEEN = ["5", "7"];
const DAY_MS = 86_400_000;
let now = Date.parse("2026-12-30T22:00:00+08:00");

beforeAll(() => void vi.useFakeTimers({ now }));
afterAll(() => void vi.useRealTimers());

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

function pass(ms: number): void {
  now += ms;
  vi.setSystemTime(now);
}

/** What somebody gets who says so on an evening of its own, or a moment after his last words. */
function hear(sentence: string, passed = DAY_MS): "card" | "question" | "nothing" {
  closeDanger();
  pass(passed);
  if (hearDanger(sentence, "words", hearBesides, true)) return "card";
  return worriesAbout() ? "question" : "nothing";
}

it.each(Object.entries(LISTS))("asks those who need it, and nobody else: %s", (name, path) => {
  const rows = readRows(path);
  for (const label of new Set(rows.map((row) => row.label))) {
    const those = rows.filter((row) => row.label === label).map(({ sentence }) => hear(sentence));
    const shareOf = (what: string) => ((100 * those.filter((one) => one === what).length) / those.length).toFixed(2);
    process.stdout.write(
      `${name}, ${label} (${those.length}): ${shareOf("card")} % card, ${shareOf("question")} % question\n`,
    );
  }
  expect(rows.length).toBeGreaterThan(0);
});

/** Dreams, films and old stories in several messages: half of them turn into a danger that is there. */
it("lets a tale be told to its end", () => {
  const file = new URL("../../src/features/talk/safety/learnt/tales.tsv", import.meta.url);
  const tales = new Map<string, { isReal: boolean; sentence: string }[]>();
  for (const line of readFileSync(file, "utf8").trim().split("\n").slice(1)) {
    const [is, tale = "", , sentence = "", set = ""] = line.split("\t");
    if (UNSEEN.includes(set)) tales.set(tale, [...(tales.get(tale) ?? []), { isReal: is === "real", sentence }]);
  }
  const all = [...tales.values()].map((lines) => {
    pass(DAY_MS);
    const heard = lines.map(({ sentence }) => hear(sentence, 20_000));
    const first = lines.findIndex(({ isReal }) => isReal);
    return { isReal: first >= 0, isCard: heard.slice(Math.max(0, first)).includes("card") };
  });
  for (const isReal of [true, false]) {
    const those = all.filter((tale) => tale.isReal === isReal);
    const cards = those.filter(({ isCard }) => isCard).length;
    process.stdout.write(`${isReal ? "in danger after a tale" : "tales"}: ${cards} of ${those.length} see a card\n`);
  }
  expect(all.length).toBeGreaterThan(0);
});
