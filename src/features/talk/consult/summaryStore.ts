/*
 * Keeps a short record of each consultation that was saved at its end, newest first and at most
 * twenty for an account. A record is built from the case and its closing reply, then put at the
 * front of the stored list, where the history hook and the cloud sync read it. Whatever comes from
 * storage or the cloud passes through the same reader, which repairs gaps and refuses entries
 * without a case id.
 */
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { useStored } from "@/core/useStored";
import { byId, type MergeShape } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import type { ConsultSession, ConsultSlot } from "./consultTypes";
import { createGuardedChange } from "./guardedChange";
import type { ConsultCareAdvice, ConsultMechanism, ConsultTurnPayload } from "./payload/payloadTypes";
import { readCareAdvice, readMechanisms, readSlots, readTexts } from "./payload/read";
import { buildCollectedSlots } from "./session";

/** What remains of a closed case. */
export interface ConsultSummary {
  id: string;
  /**
   * Tells summaries apart when saving and merging; id is derived from it but not compared.
   */
  sessionId: string;
  topicLabel: string;
  heardSummary: string;
  /**
   * Absent when the closing reply brought no analysis.
   */
  analysisSummary?: string;
  mechanisms: ConsultMechanism[];
  planTonight: string[];
  planThisWeek: string[];
  whenToSeekCare?: ConsultCareAdvice;
  collectedSlots: ConsultSlot[];
  /**
   * An ISO time, or "" if a stored record had none; a merge then ranks it as the oldest.
   */
  closedAt: string;
}

const KEEP = 20;
const UNNAMED = "本次咨询";

/**
 * Only the sessionId is indispensable. An empty topicLabel is replaced by the default, while an
 * empty heardSummary is accepted as it is.
 */
function readSummary(value: unknown): ConsultSummary | undefined {
  const summary = asRecord(value);
  const sessionId = asText(summary?.sessionId);
  if (!summary || !sessionId) return undefined;
  return {
    id: asText(summary.id) ?? `summary_${sessionId}`,
    sessionId,
    topicLabel: asText(summary.topicLabel) || UNNAMED,
    heardSummary: asText(summary.heardSummary) ?? "",
    analysisSummary: asText(summary.analysisSummary),
    mechanisms: readMechanisms(summary.mechanisms),
    planTonight: readTexts(summary.planTonight),
    planThisWeek: readTexts(summary.planThisWeek),
    whenToSeekCare: readCareAdvice(summary.whenToSeekCare),
    collectedSlots: readSlots(summary.collectedSlots),
    closedAt: asText(summary.closedAt) ?? "",
  };
}

/**
 * Gives undefined for data that isn't a list, which callers must tell from an empty list. The cut
 * keeps the first twenty and so relies on the newest standing in front.
 */
const readSummaries = (value: unknown) => asListOf(value, readSummary)?.slice(0, KEEP);

/** The summaries, newest first, one for each case. */
const summaries = createStoredState<ConsultSummary[]>({
  key: "@velmo_consult_summaries:v1",
  storage: kv,
  follows: "account",
  syncDomain: "consult_summaries",
  empty: () => [],
  decode: readSummaries,
});

export function useConsultHistory(): { summaries: ConsultSummary[]; count: number } {
  const list = useStored(summaries);
  return { summaries: list, count: list.length };
}

/**
 * The facts are taken from the session as passed, so slots that came with the reply are included
 * only if applyAssistantTurn has already taken it in. The reply's topic label wins over that of
 * the case.
 */
export function buildConsultSummary(session: ConsultSession, reply: ConsultTurnPayload): ConsultSummary {
  const { sessionId, chiefComplaint } = session;
  const { heard, analysis, plan } = reply;
  return {
    id: `summary_${sessionId}`,
    sessionId,
    topicLabel: reply.topicLabel?.trim() || session.topicLabel || UNNAMED,
    heardSummary: heard ?? (chiefComplaint || UNNAMED),
    analysisSummary: analysis?.summary,
    mechanisms: analysis?.mechanisms ?? [],
    planTonight: plan?.tonight ?? [],
    planThisWeek: plan?.thisWeek ?? [],
    whenToSeekCare: plan?.whenToSeekCare,
    collectedSlots: buildCollectedSlots(session),
    closedAt: new Date().toISOString(),
  };
}

/**
 * No onCommit here, unlike for the cases: saving a summary doesn't raise the session revision.
 */
const change = createGuardedChange(summaries, { load: summaries.load });

/** Saves a summary in the place of an earlier one of the same case; answers whether it was saved. */
export const saveConsultSummary = (summary: ConsultSummary, isCurrent?: () => boolean): Promise<boolean> =>
  change(
    (list) => [summary, ...list.filter(({ sessionId }) => sessionId !== summary.sessionId)].slice(0, KEEP),
    isCurrent,
  );

/** Summaries of two phones come together case by case. */
export const consultSummaryMergeShape: MergeShape<ConsultSummary[]> = byId(
  ({ sessionId }) => sessionId,
  (list) => list.sort((a, b) => (Date.parse(b.closedAt) || 0) - (Date.parse(a.closedAt) || 0)).slice(0, KEEP),
);

export const getConsultSummariesForSync = (): Promise<ConsultSummary[]> => summaries.load();

/**
 * Without a join of its own, the caller replaces the local list with the remote one.
 */
export async function applyConsultSummariesFromSync(
  data: unknown,
  join: (local: ConsultSummary[], remote: ConsultSummary[]) => ConsultSummary[] = (_, remote) => remote,
): Promise<void> {
  const remote = readSummaries(data);
  // Unreadable data leaves the local summaries alone, but a readable empty list is still handed to
  // join. push: false marks the change as one that needn't go back to the cloud it came from.
  if (remote) await summaries.change((local) => join(local, remote), { push: false });
}
