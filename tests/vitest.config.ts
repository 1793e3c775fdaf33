import { defineConfig } from "vitest/config";

/** Journeys of a whole app in a real browser: slower than unit tests, so they have a run of their own. */
export default defineConfig({
  test: {
    root: new URL("..", import.meta.url).pathname,
    include: ["tests/**/*.journey.ts"],
    testTimeout: 300_000,
    hookTimeout: 60_000,
    // A journey mostly waits, as people do.
    maxWorkers: "150%",
    // What fails twice is broken; once may be a machine out of breath. The first failure's screens are told all the same.
    retry: 1,
  },
  resolve: {
    alias: [{ find: /^@\//, replacement: new URL("../src/", import.meta.url).pathname }],
  },
});
