/*
 * Joins consultations to the app: their summaries are collected, checked and applied under the
 * sync domain `consult_summaries`, and `consultPayload` messages get their card.
 */
import type { Feature } from "@/core/feature";
import { consultCard } from "./card";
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
  messageCards: { consultPayload: consultCard },
};
