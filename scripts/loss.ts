import { spawn } from "node:child_process";
import { availableParallelism } from "node:os";
import { parseArgs } from "node:util";

/**
 * Plays with failing phones and servers, on all processors, for as many minutes as one says: `npm run loss -- 10`.
 * `npm run loss -- --seed 7` plays one round again.
 */
const USUAL_MINUTES = "5";
/** How far the players' seeds lie apart: none comes to the rounds of the next. */
const SEEDS_EACH = 1_000_000;

const { values, positionals } = parseArgs({ options: { seed: { type: "string" } }, allowPositionals: true });
const [minutes = USUAL_MINUTES] = positionals;
if (!(Number(minutes) > 0)) throw new Error(`"${minutes}" is no number of minutes`);

function play(settings: Record<string, string>): Promise<boolean> {
  const said: Buffer[] = [];
  const player = spawn("vitest", ["run", "src/app/loss.test.ts"], {
    stdio: ["ignore", "pipe", "inherit"],
    env: { ...process.env, ...settings },
  });
  player.stdout.on("data", (part) => said.push(part));
  return new Promise((resolve) => {
    player.on("close", (code) => {
      if (code !== 0) process.stdout.write(Buffer.concat(said));
      resolve(code === 0);
    });
  });
}

const first = Math.floor(Math.random() * SEEDS_EACH);
const players = Array.from({ length: availableParallelism() }, (_, index) => ({
  LOSS_SEED: String(first + index * SEEDS_EACH),
  LOSS_MINUTES: minutes,
}));
const ends = await Promise.all((values.seed ? [{ LOSS_SEED: values.seed, LOSS_ROUNDS: "1" }] : players).map(play));
const isAllKept = ends.every(Boolean);
console.log(
  isAllKept ? "Nothing was lost." : "Something was lost: each failure above says how to play its round again.",
);
process.exit(isAllKept ? 0 : 1);
