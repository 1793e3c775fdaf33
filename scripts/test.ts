import { spawn } from "node:child_process";
import { PassThrough } from "node:stream";

/** Each script that failed, and how its words ended: what others said after it would hide that. */
const failed = new Map<string, string>();
const END = 6000;
let lastWords: Promise<void> = Promise.resolve();

/** Runs one of the project's scripts. Those that run side by side speak one after another, in the order of their start. */
function run(script: string): Promise<void> {
  const child = spawn("npm", ["run", script], {
    stdio: ["ignore", "pipe", "pipe"],
    env: { ...(process.stdout.isTTY && { FORCE_COLOR: "1" }), ...process.env },
  });
  const said = new PassThrough({ highWaterMark: Number.MAX_SAFE_INTEGER });
  let end = "";
  for (const voice of [child.stdout, child.stderr]) {
    voice.pipe(said, { end: false });
    voice.on("data", (words) => {
      end = `${end}${words}`.slice(-END);
    });
  }
  lastWords = lastWords.then(async () => {
    for await (const part of said) process.stdout.write(part);
  });
  return new Promise((resolve) => {
    child.on("close", (code) => {
      if (code !== 0) failed.set(script, end);
      said.end();
      resolve();
    });
  });
}

const build = async () => {
  await run("build:web");
  await run("build:android");
};
// Journeys and unit tests each use all processors: side by side both would take longer, and run into their time limits. A
// build leaves most of them idle.
await Promise.all([run("check"), build()]);
if (!failed.size) await run("journeys");
await lastWords;
if (failed.size) {
  for (const [script, end] of failed) console.error(`\nHow ${script} ended:\n${end}`);
  console.error(`Failed: ${[...failed.keys()].join(", ")}`);
  process.exit(1);
}
