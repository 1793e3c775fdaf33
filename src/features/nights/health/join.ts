/*
 * Joins the health stores to the rest of the app: importing it registers the measurement store for
 * live values, and the exported feature tells the sync how to collect, check, merge and apply both
 * domains.
 */
import type { Feature } from "@/core/feature";
import { registerMeasureStore } from "@/features/nights/deviceCore/live/receivers";
import { applyEcgSummariesFromSync, ecgMergeShape, getEcgSummariesForSync, leaveEcgSessions } from "./ecgStore";
import { dropHealthExports } from "./exportFiles";
import {
  applyMeasureSummariesFromSync,
  getMeasureHistory,
  getMeasureSummariesForSync,
  measureMergeShape,
  persistMeasureSession,
} from "./measureStore";

registerMeasureStore({ persistMeasureSession, getMeasureHistory });

/**
 * The reset clears ECGs and exports only; the measurement parts are marked as following the
 * account.
 */
export const health: Feature = {
  domains: {
    health_measure_summaries: {
      collect: getMeasureSummariesForSync,
      accepts: Array.isArray,
      shape: measureMergeShape,
      apply: applyMeasureSummariesFromSync,
    },
    ecg_summaries: {
      collect: getEcgSummariesForSync,
      accepts: Array.isArray,
      shape: ecgMergeShape,
      apply: applyEcgSummariesFromSync,
    },
  },
  reset: { clear: () => Promise.all([leaveEcgSessions(), dropHealthExports()]) },
};
