/*
 * Follows the static imports from the home screen through the source tree and fails if they reach
 * a path with /learnt/ in it.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, it } from "vitest";

const root = fileURLToPath(new URL("../../../", import.meta.url));
/**
 * Matches at the start of a line, which leaves out type imports and dynamic import calls.
 */
const IMPORTS = /^(?:import|export) (?!type )[^"]*?from "([@.][^"]+)";/gm;
const ENDINGS = [".ts", ".tsx", "/index.ts"];

/** The source files that a file imports, apart from types and from what it loads later. */
function importedBy(path: string): string[] {
  const names = [...readFileSync(join(root, path), "utf8").matchAll(IMPORTS)].map(([, name = ""]) => name);
  // Package names that begin with @ match too, but find no file under the root and drop out.
  return names
    .map((name) => (name.startsWith("@/") ? name.slice(2) : join(path, "..", name)))
    .flatMap((name) => ENDINGS.map((ending) => name + ending).find((file) => existsSync(join(root, file))) ?? []);
}

it("shows without the long tables of the learnt ears", () => {
  const loaded = new Set(["features/pages/home/HomeScreen.tsx"]);
  // A Set also visits entries added during the loop, so this covers indirect imports and ends even
  // on cycles.
  for (const path of loaded) for (const next of importedBy(path)) loaded.add(next);
  // Guards against a pattern that matches nothing and would let the next check pass.
  expect(loaded.size).toBeGreaterThan(100);
  expect([...loaded].filter((path) => path.includes("/learnt/"))).toEqual([]);
});
