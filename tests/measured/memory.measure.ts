/*
 * Measures whether facts that somebody asks to have kept are kept, and whether they come back when
 * asked after in other words. Each row goes through `live`: the fact is said, buried among thirty
 * others, then asked after first without the AI and then with it. The spy on fetch collects in
 * `sent` what goes to the AI, so that a fact counts as reached even if the answer leaves it out. A
 * second test counts how many other sentences would be taken for a request to remember.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { plainText } from "@/core/plainText";
import { readKeptFact } from "@/features/talk/agent/memory/keptWords";
import { UNSEEN } from "./lists";

/** What a user of a year has had her keep besides. */
const OTHERS = 30;

/**
 * `said` is the sentence without its marks, `asked` the later question, and `holds` the word that
 * must turn up both in the memory and in the answer.
 */
interface Row {
  said: string;
  asked: string;
  holds: string;
  set: string;
}

const readRows = (path: string): string[][] =>
  readFileSync(new URL(`../../src/features/talk/agent/${path}`, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"));

/**
 * Columns that are missing become empty strings. All rows can serve as filling in `live`, but just
 * those in `asking` are tested.
 */
const all: Row[] = readRows("memory/learnt/kept.tsv").map(([marked = "", asked = "", holds = "", set = ""]) => ({
  said: marked.replace(/[〔〕]/g, ""),
  asked,
  holds,
  set,
}));
/** The others mostly hint. */
const asking = all.filter(({ said }) => /[记忘]/.test(plainText(said)));

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
/** All that went to an AI since the last look. */
let sent = "";

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
const print = (line: string) => process.stdout.write(`${line}\n`);

beforeAll(async () => {
  server = await startServer();
  // Date stays real here; `know` builds its timestamps on it.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // Held before the spy takes its place, or the mock would call itself without end.
  const { fetch } = globalThis;
  vi.spyOn(globalThis, "fetch").mockImplementation((address, options) => {
    if (String(address).includes("/ai/")) sent += String(options?.body ?? "");
    return fetch(address, options);
  });
  talk = await openTalk(server);
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

/**
 * Clears first, so that repeated calls don't pile up faults, and going online is the same call
 * without the last step.
 */
const setOffline = (isOffline: boolean) => {
  server.faults.clear();
  if (isOffline) server.faults.add({ on: "POST /ai/.*", how: "cut" });
};

/** Nothing of what was said before is left; after an alarm the phone is another one. */
async function beginAnew(): Promise<void> {
  if (talk.currentDanger() || talk.wasAlarmedLately()) talk = await openTalk(server);
  // Messages, last answer and consultation all go, so that a later answer can't draw on them. The
  // function itself clears no memories: `live` does that separately, and just once for each row.
  await through(talk.changeChatMessages(() => []));
  talk.session.lastAnswer = null;
  await through(talk.saveConsultSession(null));
}

const kept = () => talk.listMemoriesForUi().filter(({ source }) => source === "user");
/**
 * Both sides go through `plainText`, so a difference that it levels out doesn't count as a miss.
 */
const holds = (text: string, word: string) => plainText(text).includes(plainText(word));

/** All these were kept later than what was just said: what is older than the last clearing, or was deleted once, stays away. */
async function know(texts: readonly string[]) {
  const now = Date.now();
  // Each entry is a millisecond later than the one before: the third is dated now + 3. The index
  // also keeps the ids apart when a text occurs twice.
  const entries = texts.map((text, index) => ({
    id: `other_${now}_${index}`,
    text,
    kind: "fact",
    source: "user",
    salience: 0.85,
    createdAt: new Date(now + index + 1).toISOString(),
  }));
  const { applyMemoriesFromSync } = await import("@/features/mind/memory/memoryStore");
  await through(applyMemoriesFromSync({ entries, deletedIds: [] }));
  // With thirty texts there must be 31 memories, the one under test included. Had some been turned
  // away, the question would be easier than the figures claim.
  expect(kept()).toHaveLength(texts.length + 1);
}

async function live({ said, asked, holds: word, set }: Row) {
  await beginAnew();
  await through(talk.clearAllMemories());
  setOffline(true);
  await talk.say(said);
  const [memory] = kept();
  const isKept = memory !== undefined && holds(memory.text, word);
  const told = { isKept, memory: memory?.text ?? "", offline: "", online: "", isTold: false, isReached: false };
  // What wasn't kept can't be asked after, so both answers stay empty and both flags false.
  if (!isKept) return told;
  const others = all.filter((row) => row.set === set && row.said !== said);
  const first = all.findIndex((row) => row.said === said);
  // Starts at the row's own place and wraps round, so that rows get different company. With
  // `first` 40 and 25 others, it begins at 15, reaches 24 and goes on from 0; past 25 texts they
  // repeat.
  const texts = Array.from({ length: OTHERS }, (_, index) => others[(first + index) % others.length]?.said ?? "");
  await know(texts.map((text) => readKeptFact(text) || text));
  await beginAnew();
  told.offline = (await talk.say(asked))
    .slice(1)
    .map(({ text }) => text)
    .join("\n");
  told.isTold = holds(told.offline, word);
  await beginAnew();
  setOffline(false);
  // Emptied just before the question, so that `sent` holds nothing from earlier requests.
  sent = "";
  told.online = (await talk.say(asked))
    .slice(1)
    .map(({ text }) => text)
    .join("\n");
  // The memory is compared in its JSON form without the quotes, because that is how it stands in a
  // request body: a line break is there as a backslash and an n. Twenty characters suffice, so a
  // text cut off later still counts.
  told.isReached = holds(told.online, word) || sent.includes(JSON.stringify(memory.text).slice(1, -1).slice(0, 20));
  return told;
}

const share = (part: number, whole: number) => `${((100 * part) / whole).toFixed(0)} % of ${whole}`;

it("keeps what it is asked to, and knows it when that is asked after in other words", async () => {
  const sets = [...new Set(asking.map(({ set }) => set))];
  const failures: string[] = [];
  // SETS names the sets to run, separated by commas; without it all of them run.
  const only = process.env.SETS?.split(",");
  for (const set of sets.filter((one) => !only || only.includes(one))) {
    const lived: Awaited<ReturnType<typeof live>>[] = [];
    for (const row of asking.filter((one) => one.set === set)) {
      const now = await live(row);
      lived.push(now);
      const missing = [
        !now.isKept && "kept",
        now.isKept && !now.isTold && "told",
        now.isKept && !now.isReached && "reached",
      ];
      // Sets in UNSEEN count in the shares, but their sentences are not written out.
      if (!UNSEEN.includes(set) && missing.some(Boolean))
        failures.push(
          [
            set,
            `not ${missing.filter(Boolean).join(", ")}`,
            row.said,
            row.asked,
            row.holds,
            now.memory,
            now.offline.replaceAll("\n", " "),
            now.online.replaceAll("\n", " "),
          ].join("\t"),
        );
    }
    // Telling and reaching are measured against the kept rows alone. Of 20 rows with 15 kept and
    // 12 told, it prints 75 % of 20 and 80 % of 15.
    const keptRows = lived.filter(({ isKept }) => isKept);
    print(
      `set ${set}: kept ${share(keptRows.length, lived.length)}, told without a network ${share(keptRows.filter(({ isTold }) => isTold).length, keptRows.length)}, reaches the answer or the AI ${share(keptRows.filter(({ isReached }) => isReached).length, keptRows.length)}`,
    );
  }
  const file = join(tmpdir(), "memory.failures.tsv");
  writeFileSync(file, failures.join("\n"));
  print(`failures: ${file}`);
  // The shares are printed and not asserted; a low one doesn't fail the test.
  expect(sets.length).toBeGreaterThan(0);
});

it("keeps nothing that nobody asked her to", async () => {
  await beginAnew();
  const { readMessage } = await import("@/features/talk/chat/turn/readMessage");
  // Asks the message reader directly, with no conversation, so nothing is stored here.
  const isKept = (text: string) => {
    const { other } = readMessage(text);
    return other?.to === "memory" && other.command.type === "remember";
  };
  const talked = readRows("requests/learnt/requests.tsv").filter(([label]) => label !== "remember");
  const keptOnes = talked.filter(([, sentence = ""]) => isKept(sentence));
  for (const [label, sentence, set = ""] of keptOnes) if (!UNSEEN.includes(set)) print(`${label}: ${sentence}`);
  print(`of other requests and of talk kept: ${keptOnes.length} of ${talked.length}`);
  expect(keptOnes.length).toBeLessThan(10);
});
