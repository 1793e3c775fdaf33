/*
 * Keeps one consent record and compares its version with the current one. The match is exact, so a
 * stored "V1.4" doesn't count for "V1.5".
 */
import { asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { LEGAL_DOC_VERSION } from "./legalConstants";

export const LEGAL_CONSENT_STORAGE_KEY = "@velmo_legal_consent_v1";

interface LegalConsentRecord {
  version: string;
  acceptedAt: string;
}

const record = createStoredState<LegalConsentRecord | null>({
  key: LEGAL_CONSENT_STORAGE_KEY,
  storage: kv,
  follows: "phone",
  empty: () => null,
  // Both fields must be text; otherwise the record becomes null, the same as none. Extra fields
  // are dropped.
  decode(stored) {
    const version = asText(asRecord(stored)?.version);
    const acceptedAt = asText(asRecord(stored)?.acceptedAt);
    return version !== undefined && acceptedAt !== undefined ? { version, acceptedAt } : null;
  },
});

/** An unreadable record counts as none: the user is asked again. */
export const hasAcceptedCurrentLegal = async (): Promise<boolean> =>
  (await record.load())?.version === LEGAL_DOC_VERSION;

export async function acceptCurrentLegal(): Promise<void> {
  const accepted = { version: LEGAL_DOC_VERSION, acceptedAt: new Date().toISOString() };
  // A write that didn't succeed becomes an error, which the gate relies on to stay open.
  if (!(await record.change(() => accepted))) throw new Error("legal consent not stored");
}
