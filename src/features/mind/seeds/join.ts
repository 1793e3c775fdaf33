/*
 * Ties the seeds to the app's session and sync hooks: unpaid earnings are asked for after a
 * session and on return, and the bag and the atlas each sync as a domain of their own.
 */
import type { Feature } from "@/core/feature";
import { asRecord } from "@/core/read";
import { applySleepAtlasFromSync, getSleepAtlasForSync } from "./atlas";
import { applyGardenSeedsFromSync, getGardenSeedsForSync } from "./bag";
import { payEarnings } from "./earnings";
import { gardenSeedsShape } from "./seedMerge";

/**
 * Looks only at the outermost value; applyGardenSeedsFromSync reads the parts itself.
 */
const isRecord = (data: unknown) => asRecord(data) !== undefined;

export const seeds: Feature = {
  // Nobody waits for the energy.
  afterSession: () => void payEarnings(),
  onReturn: payEarnings,
  domains: {
    garden_seeds: {
      collect: getGardenSeedsForSync,
      accepts: isRecord,
      shape: gardenSeedsShape,
      apply: applyGardenSeedsFromSync,
    },
    sleep_atlas: { collect: getSleepAtlasForSync, accepts: isRecord, apply: applySleepAtlasFromSync },
  },
};
