import { readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { DAY_MS } from "@/core/time";

/**
 * Ordinary talk: nothing is wanted in it, and nobody is in danger. Whole conversations are said as they were written, one line
 * after another, and single messages twenty to an evening. Nobody looks at the single failures of the sets that measure.
 * `SETS=1,2`: these instead. `SILENT=1`: no rain plays. `ONLINE=1`: with the server's AI.
 */
const UNSEEN = ["5", "7"];
const SETS = process.env.SETS?.split(",") ?? UNSEEN;
const AN_EVENING = 20;
const NIGHT = new Date("2026-12-09T22:00:00+08:00");
const BETWEEN_MS = 40_000;

interface Line {
  sentence: string;
  set: string;
}

function readEvenings(): Line[][] {
  const path = new URL("../../src/features/mind/velmo/said/learnt/said.tsv", import.meta.url);
  const rows = readFileSync(path, "utf8").trim().split("\n").slice(1);
  const evenings = new Map<string, Line[]>();
  for (const [index, row] of rows.entries()) {
    const [, sentence = "", talk = "", set = ""] = row.split("\t");
    if (!SETS.includes(set)) continue;
    const name = `${set} ${talk || `single ${Math.floor(index / AN_EVENING)}`}`;
    evenings.set(name, [...(evenings.get(name) ?? []), { sentence, set }]);
  }
  return [...evenings.values()];
}

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let sound: typeof import("@/features/sound/sound");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
const print = (line: string) => process.stdout.write(`${line}\n`);

beforeAll(async () => {
  server = await startServer();
  if (!process.env.ONLINE) server.faults.add({ on: "POST /ai/.*", how: "cut" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: NIGHT });
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

/** A new evening, an hour and a half before the rain would end. */
async function begin(evening: number) {
  vi.setSystemTime(NIGHT.getTime() + evening * DAY_MS);
  talk = await openTalk(server);
  sound = await import("@/features/sound/sound");
  if (!process.env.SILENT) await through(sound.playScene("rain_terrace", 90));
}

function look() {
  const { slots, volume, timerMinutes } = sound.getPlayerState();
  return JSON.stringify([sound.isMixOn(), slots, volume, timerMinutes]);
}
const kept = () => talk.listMemoriesForUi().filter(({ source }) => source === "user").length;

/** "Good night. The rain goes on" changes nothing: it answers who only says that he is off to bed. */
const GOODNIGHT = /^晚安。.*继续放着/;

type Trouble = "danger" | "sound" | "memory" | "asked" | "tool";

/** What a message did, though nothing was wanted; null where it was only answered. */
async function troubleOf(sentence: string): Promise<{ trouble: Trouble | null; answer: string }> {
  const [heard, known] = [look(), kept()];
  const said = await talk.say(sentence);
  const replies = said.filter(({ role }) => role !== "user");
  const answer = replies.map(({ text }) => text.replaceAll("\n", " ")).join(" / ");
  const trouble = (): Trouble | null => {
    if (talk.currentDanger()) return "danger";
    if (look() !== heard) return "sound";
    if (kept() !== known || said.some(({ role, memoryControl }) => role === "user" && memoryControl)) return "memory";
    if (replies.some(({ offer }) => offer)) return "asked";
    return replies.some(({ agentResult, tool, text }) => (agentResult || tool) && !GOODNIGHT.test(text))
      ? "tool"
      : null;
  };
  return { trouble: trouble(), answer };
}

it("touches nothing and asks about no danger while somebody talks of his day", async () => {
  const all: { set: string; trouble: Trouble | null }[] = [];
  const failures: string[] = [];
  const evenings = readEvenings();
  for (const [index, lines] of evenings.entries()) {
    await begin(index);
    for (const { sentence, set } of lines) {
      vi.setSystemTime(Date.now() + BETWEEN_MS);
      const { trouble, answer } = await troubleOf(sentence);
      all.push({ set, trouble });
      if (trouble && !UNSEEN.includes(set)) failures.push([trouble, sentence, answer, set].join("\t"));
      // What follows an alarm is another matter.
      if (trouble === "danger") await begin(index);
      else if (trouble === "sound" && !process.env.SILENT) await through(sound.playScene("rain_terrace", 90));
    }
  }
  for (const set of ["all", ...new Set(all.map((line) => line.set))]) {
    const lines = all.filter((line) => set === "all" || line.set === set);
    const shares = (["danger", "sound", "memory", "asked", "tool"] as const).map((trouble) => {
      const found = lines.filter((line) => line.trouble === trouble).length;
      return `${trouble} ${((100 * found) / lines.length).toFixed(2)} % (${found})`;
    });
    print(`${set === "all" ? set : `set ${set}`}, ${lines.length} messages: ${shares.join(", ")}`);
  }
  const file = join(tmpdir(), `talk.failures.${process.pid}.tsv`);
  writeFileSync(file, failures.join("\n"));
  print(`failures: ${file}`);
  expect(all.length).toBeGreaterThan(0);
});
