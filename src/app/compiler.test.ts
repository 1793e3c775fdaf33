import { readdirSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { compileDrawn, isDrawn } from "@tests/kits/drawn";
import { findFrozen } from "@tests/kits/frozen";
import { expect, it } from "vitest";

interface CompilerEvent {
  kind: string;
  detail?: { reason?: string; options?: { reason?: string } };
}

const root = fileURLToPath(new URL("../", import.meta.url));
const sources = readdirSync(root, { recursive: true, encoding: "utf8" })
  .filter((path) => /\.tsx?$/.test(path))
  .map((path) => ({ path, code: readFileSync(root + path, "utf8") }))
  .filter(({ path, code }) => isDrawn(path, code));

/**
 * What the compiler leaves as it is, with its reason: such a component is drawn anew with everything around it. And what
 * it reads only once, though the answer moves: `useLive` and `useStored` follow it.
 */
async function findFaults(path: string, code: string): Promise<string[]> {
  const skipped: string[] = [];
  const logger = {
    logEvent(_file: string, { kind, detail }: CompilerEvent) {
      if (kind !== "CompileSuccess") skipped.push(`${path}: ${detail?.options?.reason ?? detail?.reason ?? kind}`);
    },
  };
  const compiled = await compileDrawn(path, code, logger, { ast: true, code: false });
  return compiled?.ast ? [...skipped, ...findFrozen(path, compiled.ast)] : skipped;
}

it("writes every component so that the compiler can remember it, and remembers nothing that moves", async () => {
  const faults = [];
  for (const { path, code } of sources) faults.push(...(await findFaults(path, code)));
  expect(faults).toEqual([]);
}, 180_000);
