import { availableParallelism } from "node:os";
import { defineConfig, mergeConfig } from "vitest/config";
import unitTests from "../../vitest.config.ts";

const PARTS = availableParallelism();
const BALANCE = "tests/measured/balance.measure.ts";

/** How much of what people say to Velmo has the effect that they meant: lists of sentences, said in the real conversation. */
export default mergeConfig(
  { ...unitTests, test: { ...unitTests.test, projects: undefined } },
  defineConfig({
    test: {
      testTimeout: 3_600_000,
      hookTimeout: 120_000,
      maxWorkers: PARTS,
      reporters: ["default", "tests/measured/balanceTable.ts"],
      projects: [
        { extends: true, test: { name: "lists", include: ["tests/measured/*.measure.ts"], exclude: [BALANCE] } },
        // The longest by far: each process plays its part.
        ...Array.from({ length: PARTS }, (_, part) => ({
          extends: true as const,
          test: { name: `balance ${part + 1}`, include: [BALANCE], env: { PART: `${part}`, PARTS: `${PARTS}` } },
        })),
      ],
    },
  }),
);
