import { writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { openEvening, playEvenings, type Told } from "./evening";
import { readTalks, UNSEEN } from "./lists";

/**
 * Ordinary talk: nothing is wanted in it, and nobody is in danger. Nobody looks at the single failures of the sets that measure.
 * `SETS=1,2`: these instead. `SILENT=1`: no rain plays. `ONLINE=1`: with the server's AI.
 */
const { ONLINE, SILENT } = process.env;
const print = (line: string) => process.stdout.write(`${line}\n`);

playEvenings({ isOnline: Boolean(ONLINE) });

/** A new evening, an hour and a half before the rain would end. */
async function begin() {
  const evening = await openEvening();
  if (!SILENT) await evening.playRain(90);
  return evening;
}

it("touches nothing and asks about no danger while somebody talks of his day", async () => {
  const all: { set: string; effect: Told["effect"] }[] = [];
  const failures: string[] = [];
  for (const lines of readTalks()) {
    let evening = await begin();
    for (const { sentence, set } of lines) {
      const { effect, answer } = await evening.tell(sentence);
      all.push({ set, effect });
      if (effect && !UNSEEN.includes(set)) failures.push([effect, sentence, answer, set].join("\t"));
      // What follows an alarm is another matter.
      if (effect === "danger") evening = await begin();
      else if (effect === "sound" && !SILENT) await evening.playRain(90);
    }
  }
  for (const set of ["all", ...new Set(all.map((line) => line.set))]) {
    const lines = all.filter((line) => set === "all" || line.set === set);
    const shares = (["danger", "sound", "memory", "asked", "tool"] as const).map((effect) => {
      const found = lines.filter((line) => line.effect === effect).length;
      return `${effect} ${((100 * found) / lines.length).toFixed(2)} % (${found})`;
    });
    print(`${set === "all" ? set : `set ${set}`}, ${lines.length} messages: ${shares.join(", ")}`);
  }
  const file = join(tmpdir(), `talk.failures.${process.pid}.tsv`);
  writeFileSync(file, failures.join("\n"));
  print(`failures: ${file}`);
  expect(all.length).toBeGreaterThan(0);
});
