import { createLog } from "@/core/log";
import { kv } from "@/platform/kv";

const log = createLog("account-isolation");
const PREFIXES = ["@velmo_daily_pipeline:v1:", "report-insight:v3:"];
const KEYS = ["@velmo_daily_pipeline_prev_advice:v1", "@velmo_home_daily_bundle_v5"];

let removal: Promise<void> | undefined;

async function remove(): Promise<void> {
  try {
    const listed = await kv.getAllKeys();
    await kv.multiRemove([...listed.filter((key) => PREFIXES.some((prefix) => key.startsWith(prefix))), ...KEYS]);
  } catch (failure) {
    log.warn("old insights stay", failure);
    removal = undefined;
  }
}

/** Insights of older versions name no owner. They go once in each run, and are tried again after a failure. */
export function removeLegacySleepInsightCaches(): Promise<void> {
  removal ??= remove();
  return removal;
}
