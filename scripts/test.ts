import { spawn } from "node:child_process";
import { PassThrough } from "node:stream";

const failed: string[] = [];
let lastWords: Promise<void> = Promise.resolve();

/** Runs one of the project's scripts. Those that run side by side speak one after another, in the order of their start. */
function run(script: string): Promise<void> {
  const child = spawn("npm", ["run", script], {
    stdio: ["ignore", "pipe", "pipe"],
    env: { ...(process.stdout.isTTY && { FORCE_COLOR: "1" }), ...process.env },
  });
  const said = new PassThrough({ highWaterMark: Number.MAX_SAFE_INTEGER });
  for (const voice of [child.stdout, child.stderr]) voice.pipe(said, { end: false });
  lastWords = lastWords.then(async () => {
    for await (const part of said) process.stdout.write(part);
  });
  return new Promise((resolve) => {
    child.on("close", (code) => {
      if (code !== 0) failed.push(script);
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
if (!failed.length) await run("journeys");
await lastWords;
if (failed.length) {
  console.error(`Failed: ${failed.join(", ")}`);
  process.exit(1);
}
