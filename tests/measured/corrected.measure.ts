import { readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { plainText } from "@/core/plainText";
import { asksToKeep } from "@/features/talk/agent/memory/hearKeeping";
import { SETS, UNSEEN } from "./lists";

/** "0914" is to become "1409", as `stands` says. */
interface Row {
  label: string;
  said: string;
  next: string;
  stands: string;
  set: string;
}
const rows: Row[] = readFileSync(
  new URL("../../src/features/talk/agent/memory/learnt/corrected.tsv", import.meta.url),
  "utf8",
)
  .trim()
  .split("\n")
  .slice(1)
  .map((line) => line.split("\t"))
  .map(([label = "", said = "", next = "", stands = "", set = ""]) => ({ label, said, next, stands, set }))
  .filter(({ label, stands }) => stands !== "" || label === "talk" || label === "forget");

/** What stands between the newest words of a memory and what was said before them, or between the older ones and a later word. */
const BEFORE = "之前说的是：";
const LATER = "后来说：";
const bare = (text: string): string => plainText(text).replace(/[^\p{L}\p{N}]/gu, "");

/** For each character of a text whether the other one has it too, in the same order. */
function findShared(text: string, other: string): boolean[] {
  const lengths = Array.from({ length: text.length + 1 }, () => new Array<number>(other.length + 1).fill(0));
  const at = (row: number, column: number): number => lengths[row]?.[column] ?? 0;
  for (let row = text.length - 1; row >= 0; row -= 1)
    for (let column = other.length - 1; column >= 0; column -= 1)
      lengths[row]![column] =
        text[row] === other[column] ? at(row + 1, column + 1) + 1 : Math.max(at(row + 1, column), at(row, column + 1));
  const shared: boolean[] = [];
  for (let row = 0, column = 0; row < text.length; ) {
    if (text[row] === other[column]) {
      shared[row] = true;
      row += 1;
      column += 1;
    } else if (column < other.length && at(row, column + 1) >= at(row + 1, column)) column += 1;
    else {
      shared[row] = false;
      row += 1;
    }
  }
  return shared;
}
const shareOf = (text: string, other: string): number =>
  text ? findShared(text, other).filter(Boolean).length / text.length : 1;
/** The runs of a text that the other one lacks. */
const lackedBy = (text: string, other: string): string[] => {
  const shared = findShared(text, other);
  return Array.from(text, (sign, at) => (shared[at] ? " " : sign))
    .join("")
    .split(" ")
    .filter(Boolean);
};

/** Nearly all: people write down "带绿本本" of "那个绿本本得带着". */
const NEARLY_ALL = 0.8;
/** Who writes a note anew says much in other words: "…和羊肉", of "羊也不行". */
const HALF = 0.5;

/**
 * Whether a memory says what should stand, as its user would see it: nothing is lost, and what no longer holds isn't told as if it
 * did. His own words, whole and marked as the newer ones, are as good as those of who wrote the note anew.
 */
function isRight({ label, next, stands }: Row, kept: string, told: string): boolean {
  const [now = "", before = ""] = told.split(BEFORE).map(bare);
  const [wanted, old] = [bare(stands), bare(kept)];
  if (now === wanted) return true;
  if (now === old) return false;
  const added = lackedBy(wanted, old);
  const isInOwnWords = shareOf(bare(next), now.replace(old, "")) >= NEARLY_ALL;
  if (label === "add")
    return now.includes(old) && (isInOwnWords || shareOf(added.join(""), now.replace(old, "")) >= NEARLY_ALL);
  const isThere = added.every((words) => now.includes(words) || shareOf(words, now) >= NEARLY_ALL);
  if (before || told.includes(LATER))
    return bare(told).includes(old) && (isThere || (isInOwnWords && shareOf(added.join(""), now) >= HALF));
  return (
    isThere && !now.includes(old) && shareOf(wanted, now) >= NEARLY_ALL && shareOf(now, wanted + old) >= NEARLY_ALL
  );
}

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
const print = (line: string) => process.stdout.write(`${line}\n`);

beforeAll(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

async function beginAnew(isOffline: boolean): Promise<void> {
  if (talk.currentDanger() || talk.wasAlarmedLately()) talk = await openTalk(server);
  await through(talk.changeChatMessages(() => []));
  talk.session.lastAnswer = null;
  await through(talk.saveConsultSession(null));
  await through(talk.clearAllMemories());
  server.faults.clear();
  if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
}
const known = () => talk.listMemoriesForUi().filter(({ source }) => source === "user");

interface Lived {
  row: Row;
  /** It was done, or left alone, as the user meant. */
  isDone: boolean;
  /** What was noted, what is known in the end, and what Velmo answered. */
  seen: string[];
}

const ASKS_TO_FORGET = /要我忘掉「/;

async function live(row: Row, { before = "", between = "", isOffline = true }): Promise<Lived | null> {
  await beginAnew(isOffline);
  if (before) await talk.say(before);
  await talk.say(asksToKeep(row.said) ? row.said : `记一下 ${row.said}`);
  const [noted] = known();
  if (!noted) return null;
  if (between) await talk.say(between);
  const answer = (await talk.say(row.next))
    .slice(1)
    .map(({ text }) => text)
    .join(" ");
  const now = known().map(({ text }) => text);
  const [first = ""] = now;
  const isSame = now.length === 1 && first === noted.text;
  const isGone = !now.length || (isSame && ASKS_TO_FORGET.test(answer));
  const told = known().find(({ id }) => id === noted.id)?.text ?? "";
  const isDone = row.label === "talk" ? isSame : row.label === "forget" ? isGone : isRight(row, noted.text, told);
  return { row, isDone, seen: [noted.text, now.join(" / "), answer] };
}

const WAYS = {
  "right after": {},
  "after other talk": { between: "今天好累" },
  "while rain plays": { before: "放雨声" },
  "with a network": { isOffline: false },
};

it("puts right what was noted, by half a sentence, and leaves it alone for talk", async () => {
  const failures: string[] = [];
  for (const [name, way] of Object.entries(WAYS)) {
    if (process.env.WAY && !process.env.WAY.split(",").includes(name)) continue;
    const lived: Lived[] = [];
    for (const row of rows.filter(({ set }) => SETS.includes(set))) {
      const now = await live(row, way);
      if (now) lived.push(now);
    }
    const shares = ["change", "add", "forget", "talk"].map((label) => {
      const of = lived.filter(({ row }) => row.label === label);
      const done = of.filter(({ isDone }) => isDone);
      return `${label} ${((100 * done.length) / of.length).toFixed(0)} % of ${of.length}`;
    });
    print(`${name}: ${shares.join(", ")}`);
    for (const { row, isDone, seen } of lived)
      if (!isDone && !UNSEEN.includes(row.set))
        failures.push([name, row.label, row.next, row.stands, ...seen].join("\t"));
  }
  const file = join(tmpdir(), "corrected.failures.tsv");
  writeFileSync(file, failures.join("\n"));
  print(`failures: ${file}`);
  expect(rows.length).toBeGreaterThan(0);
});
