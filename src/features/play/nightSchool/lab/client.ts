/*
 * Reports experiments and their results to the class's server and asks what the group has made of
 * theirs. Everything passes through callClass, which answers undefined without consent or after a
 * failed call; here that becomes false for the two posts and null for the two queries.
 */
import { callClass } from "../classServer";
import type { ResultBucket } from "../labTypes";

export interface NightLabCommitRequest {
  experimentId: string;
  nightDate: string;
  mainConcern: string;
  experimentKind: string;
  hypothesisId: string;
  dataSource: string;
  confidence: string;
  verificationMetric: string;
  /** The note for the class, never what was written for oneself. */
  noteText: string;
}

export interface NightLabRevealRequest {
  experimentId: string;
  resultBucket: ResultBucket;
}

/**
 * Only a literal true counts as delivered, so an answer without ok is treated like no answer.
 */
export const postNightLabCommit = async (request: NightLabCommitRequest): Promise<boolean> =>
  (await callClass("night-lab/commit", request))?.ok === true;

export const postNightLabReveal = async (request: NightLabRevealRequest): Promise<boolean> =>
  (await callClass("night-lab/reveal", request))?.ok === true;

export async function fetchNightLabGroup(
  nightDate: string,
  mainConcern: string,
  experimentKind: string,
  hypothesisId: string,
  limit = 20,
): Promise<unknown> {
  // URLSearchParams escapes the values, and takes them as strings, hence the conversion of limit.
  const query = new URLSearchParams({ nightDate, mainConcern, experimentKind, hypothesisId, limit: String(limit) });
  // callClass cuts the path at the question mark before it logs a failure, so concern and
  // hypothesis stay out of that line. The group comes back as unknown: its shape is left for the
  // caller to check.
  return (await callClass(`night-lab/group?${query}`))?.group ?? null;
}

export async function fetchNightLabGroupResult(
  nightDate: string,
  experimentKind: string,
  hypothesisId: string,
): Promise<unknown> {
  const query = new URLSearchParams({ nightDate, experimentKind, hypothesisId });
  return (await callClass(`night-lab/group-result?${query}`))?.result ?? null;
}
