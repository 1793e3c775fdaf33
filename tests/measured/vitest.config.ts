import { defineConfig, mergeConfig } from "vitest/config";
import unitTests from "../../vitest.config";

/** How much of what people say to Velmo has the effect that they meant: lists of sentences, said in the real conversation. */
export default mergeConfig(
  { ...unitTests, test: { ...unitTests.test, projects: undefined } },
  defineConfig({ test: { include: ["tests/measured/*.measure.ts"], testTimeout: 3_600_000, hookTimeout: 120_000 } }),
);
