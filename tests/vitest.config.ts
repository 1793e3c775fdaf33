import { availableParallelism } from "node:os";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vitest/config";

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Journeys of a whole app in a real browser: slower than unit tests, so they have a run of their own. */
export default defineConfig({
  test: {
    root: here(".."),
    include: ["tests/**/*.journey.ts"],
    globalSetup: "tests/browser.ts",
    testTimeout: 300_000,
    hookTimeout: 60_000,
    // Each has a browser and a phone or two: with more of them at once, people would wait past their time limits.
    maxWorkers: availableParallelism(),
    // What fails twice is broken; once may be a machine out of breath. The first failure's screens are told all the same.
    retry: 1,
    reporters: ["default", "tests/kits/repeated.ts"],
  },
  resolve: {
    alias: [{ find: /^@\//, replacement: here("../src/") }],
  },
});
