import { createLog } from "@/core/log";
import { asRecord, type JsonRecord } from "@/core/read";
import { callServer } from "@/features/user/account/serverCall";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import type { ResultBucket } from "../labTypes";

const log = createLog("night-lab-api");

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

/** What somebody tries against his sleeplessness is health data: it leaves the phone only where these may. */
async function call(path: string, body?: object): Promise<JsonRecord | undefined> {
  if (!(await loadPrivacyConsent()).cloudHealthSync) return undefined;
  const address = `/social/night-lab/${path}`;
  const answer = await callServer({ path: address, access: "any", ...(body && { method: "POST", body }) });
  if (answer.ok) return asRecord(answer.data);
  if (answer.status > 0 && answer.error !== "user_banned") log.warn(path.split("?")[0], "failed:", answer.status);
  return undefined;
}

export const postNightLabCommit = async (request: NightLabCommitRequest): Promise<boolean> =>
  (await call("commit", request))?.ok === true;

export const postNightLabReveal = async (request: NightLabRevealRequest): Promise<boolean> =>
  (await call("reveal", request))?.ok === true;

export async function fetchNightLabGroup(
  nightDate: string,
  mainConcern: string,
  experimentKind: string,
  hypothesisId: string,
  limit = 20,
): Promise<unknown> {
  const query = new URLSearchParams({ nightDate, mainConcern, experimentKind, hypothesisId, limit: String(limit) });
  return (await call(`group?${query}`))?.group ?? null;
}

export async function fetchNightLabGroupResult(
  nightDate: string,
  experimentKind: string,
  hypothesisId: string,
): Promise<unknown> {
  const query = new URLSearchParams({ nightDate, experimentKind, hypothesisId });
  return (await call(`group-result?${query}`))?.result ?? null;
}
