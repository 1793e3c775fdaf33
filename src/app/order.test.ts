/*
 * Reads the source text of the features and holds it against FEATURE_ORDER. A feature is the first
 * two parts of a path, so `nights/sleep/nightStore.ts` belongs to `nights/sleep`, and its imports
 * may lead to itself or to features listed earlier.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, it, vi } from "vitest";
import { FEATURE_ORDER } from "./features";

vi.mock("@/platform/database", () => import("@tests/kits/database"));

const IMPORTS = /(?:\bfrom|\bimport\(?)\s*"([^"]+)"/g;
const root = fileURLToPath(new URL("../features/", import.meta.url));
const placeOf = (path: string) => path.split("/").slice(0, 2).join("/");
const sources = readdirSync(root, { recursive: true, encoding: "utf8" }).filter((path) =>
  /(?<!\.test)\.tsx?$/.test(path),
);

function importedFeatures(path: string): string[] {
  const imports = [...readFileSync(join(root, path), "utf8").matchAll(IMPORTS)].map(([, name]) => name as string);
  // Both kinds of import become paths below the features folder: `@/features/nights/sleep/x` turns
  // into `nights/sleep/x`, while `react` turns into `../../react` and falls out below.
  return imports
    .map((name) => (name.startsWith(".") ? join(path, "..", name) : relative("@/features", name)))
    .filter((name) => !name.startsWith(".."));
}

it("knows the place of every feature", () => {
  expect([...new Set(sources.map(placeOf))].sort()).toEqual([...FEATURE_ORDER].sort());
});

it("lets no feature use one that comes after it", () => {
  const upward = sources.flatMap((path) =>
    importedFeatures(path)
      .filter((name) => FEATURE_ORDER.indexOf(placeOf(name)) > FEATURE_ORDER.indexOf(placeOf(path)))
      .map((name) => `${path} uses ${name}`),
  );
  expect(upward).toEqual([]);
});
