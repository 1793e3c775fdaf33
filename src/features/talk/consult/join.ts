import type { Feature } from "@/core/feature";
import { applyConsultSummariesFromSync, consultSummaryMergeShape, getConsultSummariesForSync } from "./summaryStore";

export const consult: Feature = {
  domains: {
    consult_summaries: {
      collect: getConsultSummariesForSync,
      accepts: Array.isArray,
      shape: consultSummaryMergeShape,
      apply: applyConsultSummariesFromSync,
    },
  },
};
