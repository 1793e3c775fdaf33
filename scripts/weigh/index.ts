import { fork } from "node:child_process";
import { readFileSync } from "node:fs";
import { availableParallelism } from "node:os";
import { fileURLToPath } from "node:url";
import { stop } from "esbuild";
import { EARS } from "./ears";
import { type Ear, findStale, listensWithAny, markingTables, readEars } from "./marks";

/**
 * Learns from labelled sentences what Velmo's ears listen with, and writes their tables, each into the `learnt` folder beside its
 * reader: `npm run weigh`, or some of them alone: `npm run weigh requests groans`. `npm run weigh -- --mark` learns nothing, and only
 * notes that the tables will do: for a change that teaches them nothing, or whose lessons can wait.
 */
const MARK = "--mark";
/** One alone, in this process. */
const HERE = "--here";
const print = (line: string) => process.stdout.write(`${line}\n`);
const minutesSince = (start: number) => `${((performance.now() - start) / 60_000).toFixed(1)} min`;

/** So much room there is: each learner needs a processor and about a gigabyte, and some need two. */
const ROOM = Math.min(3, availableParallelism());
const GREAT: readonly string[] = ["talk", "danger"];
const isRoomFor = (ears: readonly Ear[]): boolean =>
  ears.length === 1 || ears.length + ears.filter(({ name }) => GREAT.includes(name)).length <= ROOM;

/** In a process of its own, which gives its memory back. */
const learnBeside = ({ name }: Ear): Promise<boolean> =>
  new Promise((resolve) => {
    const start = performance.now();
    fork(fileURLToPath(import.meta.url), [HERE, name]).once("exit", (code) => {
      print(`${name}: ${code === 0 ? "" : "failed after "}${minutesSince(start)}`);
      resolve(code === 0);
    });
  });

/** Each as soon as there is room for it, and what it listens with is done. */
async function workThrough(ears: readonly Ear[], work: (ear: Ear) => Promise<boolean>): Promise<void> {
  const waiting = [...ears];
  const failed: Ear[] = [];
  const busy = new Map<Ear, Promise<void>>();
  const isReady = (ear: Ear) =>
    isRoomFor([...busy.keys(), ear]) && !listensWithAny(ear, [...waiting, ...busy.keys(), ...failed]);
  for (let next = waiting.find(isReady); next || busy.size; next = waiting.find(isReady)) {
    if (!next) {
      await Promise.race(busy.values());
      continue;
    }
    const ear = next;
    waiting.splice(waiting.indexOf(ear), 1);
    const done = work(ear).then((isDone) => {
      busy.delete(ear);
      if (!isDone) failed.push(ear);
    });
    busy.set(ear, done);
  }
  if (!failed.length) return;
  process.exitCode = 1;
  for (const { name } of waiting) print(`${name}: left out, for it listens with what has failed`);
}

async function mark(ear: Ear): Promise<boolean> {
  const write = markingTables(ear);
  for (const path of ear.tables) write(path, readFileSync(path, "utf8"));
  return true;
}

async function learn(ear: Ear): Promise<void> {
  // What is changed from now on will be missing in its table.
  const write = markingTables(ear);
  for (const [path, text] of Object.entries(await EARS[ear.name]())) write(path, text);
}

const asked = process.argv.slice(2);
const names = asked.filter((word) => !word.startsWith("--"));
const all = await readEars();
// What has read the rules takes room, too.
await stop();
const stranger = names.find((name) => !all.some((ear) => ear.name === name));
if (stranger) throw new Error(`Nobody knows "${stranger}". There are ${all.map(({ name }) => name).join(", ")}.`);
const ears = names.length ? all.filter(({ name }) => names.includes(name)) : all;
if (asked.includes(HERE)) await learn(ears[0]!);
else if (asked.includes(MARK)) await workThrough(findStale(ears), mark);
else {
  const start = performance.now();
  await workThrough(ears, learnBeside);
  print(`Altogether: ${minutesSince(start)}`);
}
