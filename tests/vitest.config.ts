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
    // A journey mostly waits, as people do. Told in per cent, it would never be more than there are processors.
    maxWorkers: Math.ceil(availableParallelism() * 1.5),
    // What fails twice is broken; once may be a machine out of breath. The first failure's screens are told all the same.
    retry: 1,
    reporters: ["default", "tests/kits/repeated.ts"],
  },
  resolve: {
    alias: [{ find: /^@\//, replacement: here("../src/") }],
  },
});
