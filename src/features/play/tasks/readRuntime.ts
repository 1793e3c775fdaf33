/*
 * Rebuilds the day's record from a stored value of unknown shape, field by field. A field that
 * can't be read gets a default, so one bad count doesn't cost the user his waiting proofs; without
 * a readable date the whole record is given up, since turnDay couldn't tell which day it belongs
 * to.
 */
import { asArray, asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { CHAIN_STEP_ORDER } from "./evidenceChain";
import {
  type EvidenceChain,
  HOME_TASK_IDS,
  type HomeTaskId,
  isHomeTaskId,
  type TaskEntry,
  type TaskEvidence,
  type TaskProof,
  type TaskRuntimeState,
} from "./types";

/**
 * A proof needs its time because that is also its identity: askFor, payProof and isWaiting compare
 * nothing else. A missing askedOn is left out, which marks the proof as not yet asked for.
 */
function readProof(value: unknown): TaskProof | undefined {
  const { evidence, at, askedOn } = asRecord(value) ?? {};
  const time = asNumber(at);
  if (!asText(asRecord(evidence)?.type) || time === undefined) return undefined;
  const day = asText(askedOn);
  return { evidence: evidence as TaskEvidence, at: time, ...(day && { askedOn: day }) };
}

/**
 * Each count holds only for the day stored beside it: an evidenceCount of 2 with yesterday's
 * provedOn is later read as 0 for today.
 */
function readEntry(value: unknown): TaskEntry | undefined {
  const entry = asRecord(value);
  if (!entry) return undefined;
  return {
    inProgress: asFlag(entry.inProgress) ?? false,
    evidenceCount: asNumber(entry.evidenceCount) ?? 0,
    provedOn: asText(entry.provedOn) ?? "",
    claimsCount: asNumber(entry.claimsCount) ?? 0,
    claimedOn: asText(entry.claimedOn) ?? "",
    soundSeconds: asNumber(entry.soundSeconds) ?? 0,
    waiting: asListOf(entry.waiting, readProof) ?? [],
  };
}

/**
 * Going by CHAIN_STEP_ORDER gives each known step a boolean and drops stored steps that are no
 * longer in it. Even an unreadable chain yields a whole one with no step done.
 */
function readChain(value: unknown): EvidenceChain {
  const chain = asRecord(value);
  const steps = asRecord(chain?.steps) ?? {};
  const done = Object.fromEntries(CHAIN_STEP_ORDER.map((id) => [id, asFlag(steps[id]) ?? false]));
  return { steps: done as EvidenceChain["steps"], bonusClaimed: asFlag(chain?.bonusClaimed) ?? false };
}

const byTask = <T>(value: unknown, read: (item: unknown) => T | undefined): Partial<Record<HomeTaskId, T>> =>
  Object.fromEntries(
    HOME_TASK_IDS.flatMap((id) => {
      // A task whose item can't be read gets no key at all, and entryOf then supplies the empty
      // entry.
      const item = read(asRecord(value)?.[id]);
      return item === undefined ? [] : [[id, item]];
    }),
  );

/** The day's record as it was stored. */
export function readRuntime(value: unknown): TaskRuntimeState | undefined {
  const state = asRecord(value);
  const date = asText(state?.date);
  if (!state || date === undefined) return undefined;
  const week = asRecord(state.weekChallenge);
  return {
    date,
    recommendedIds: (asArray(state.recommendedIds) ?? []).filter((id): id is HomeTaskId => isHomeTaskId(String(id))),
    entries: byTask(state.entries, readEntry),
    provenBy: byTask(state.provenBy, asText),
    taskStreakDays: asNumber(state.taskStreakDays) ?? 0,
    lastClaimDate: asText(state.lastClaimDate) ?? null,
    weekChallenge: {
      weekKey: asText(week?.weekKey) ?? "",
      earlySleepClaims: asNumber(week?.earlySleepClaims) ?? 0,
      claimed: asFlag(week?.claimed) ?? false,
    },
    evidenceChain: readChain(state.evidenceChain),
  };
}
