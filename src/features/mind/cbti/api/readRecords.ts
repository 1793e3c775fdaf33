/*
 * Turns values of unknown shape into typed CBTI records, or rejects them. A reader first narrows
 * its input to an object, then checks the fields the record can't do without, and puts defaults in
 * place of others that are missing or of the wrong type. Some readers spread the raw object first
 * and lay the checked fields over it, so fields they don't name come through as received; the
 * others copy just what they name. `readCurrent` joins the parts and relies on `readPlan` and
 * `readSettlement` for the nested ones.
 */
import { asFlag, asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { isCivilDate } from "@/core/time";
import type {
  CbtiCurrent,
  CbtiDiaryEntry,
  CbtiNightEvent,
  CbtiNightFact,
  CbtiNightPrefill,
  CbtiNightStatus,
  CbtiPlan,
  CbtiSettlement,
  CbtiStatus,
  CbtiTrack,
} from "../types";

/** Records from the server or the phone's storage: `undefined` for what can't be worked with. */
const TRACKS: readonly CbtiTrack[] = ["full", "gentle", "none"];

/**
 * Text that isn't a civil date ends as `undefined`, just like a missing value, so callers need a
 * single check for both.
 */
const asDate = (value: unknown): string | undefined => {
  const text = asText(value);
  return text !== undefined && isCivilDate(text) ? text : undefined;
};

/**
 * Without an id, a start date and a status there is no plan. A missing `planDay` becomes 1, which
 * `planOn` can later raise from `startDate`. A track outside `TRACKS` becomes null, and the home
 * card shows a running plan without a track like a baseline.
 */
export function readPlan(value: unknown): CbtiPlan | undefined {
  const record = asRecord(value);
  const planId = asText(record?.planId);
  const startDate = asDate(record?.startDate);
  // A status that this version doesn't know yet only switches the plan's mode off.
  const status = asText(record?.status) as CbtiStatus | undefined;
  if (!record || !planId || !startDate || !status) return undefined;
  // The spread has to stay first: the checked values below must win over the raw ones of the same
  // name.
  return {
    ...(record as unknown as CbtiPlan),
    planId,
    startDate,
    status,
    track: asOneOf(record.track, TRACKS) ?? null,
    version: asNumber(record.version) ?? 0,
    planDay: asNumber(record.planDay) ?? 1,
    planWeek: asNumber(record.planWeek) ?? 1,
    wakeAnchor: asText(record.wakeAnchor) ?? "",
    consentVersion: asText(record.consentVersion) ?? "",
    safetyFlags: (asListOf(record.safetyFlags, asText) ?? []) as CbtiPlan["safetyFlags"],
    nightPrefs: asRecord(record.nightPrefs) ?? {},
    devices: (asListOf(record.devices, asRecord) ?? []).filter(
      ({ id }) => typeof id === "string",
    ) as unknown as CbtiPlan["devices"],
  };
}

/**
 * The date of the night is the one field an entry needs, as the builders find and window nights by
 * it.
 */
export function readDiaryEntry(value: unknown): CbtiDiaryEntry | undefined {
  const record = asRecord(value);
  const nightDate = asDate(record?.nightDate);
  if (!record || !nightDate) return undefined;
  return {
    ...(record as unknown as CbtiDiaryEntry),
    nightDate,
    inputMode: asRecord(record.inputMode) ?? {},
    clientUpdatedAt: asText(record.clientUpdatedAt) ?? "",
    editCount: asNumber(record.editCount) ?? 0,
  };
}

/**
 * There is no spread here, so a new field of the fact must be added by hand to get through. `mode`
 * must be one of two known words, while `state` stays free text: one that is not known simply
 * doesn't count as "included" later.
 */
export function readNightFact(value: unknown): CbtiNightFact | undefined {
  const record = asRecord(value);
  const nightDate = asDate(record?.nightDate);
  const mode = asOneOf(record?.mode, ["diary", "device"]);
  if (!record || !nightDate || !mode) return undefined;
  return {
    nightDate,
    mode,
    state: asText(record.state) ?? "",
    reason: asText(record.reason) ?? null,
    metrics: (asRecord(record.metrics) as CbtiNightFact["metrics"]) ?? null,
    source: (asRecord(record.source) as unknown as CbtiNightFact["source"]) ?? null,
  };
}

export function readSettlement(value: unknown): CbtiSettlement | undefined {
  const record = asRecord(value);
  const kind = asOneOf(record?.kind, ["initial", "weekly", "gentle_review"]);
  const planDay = asNumber(record?.planDay);
  const stats = asRecord(record?.stats);
  // `planDay` is compared with `undefined` because a plain truth test would also turn away day 0.
  if (!record || !kind || planDay === undefined || !stats) return undefined;
  return {
    ...(record as unknown as CbtiSettlement),
    kind,
    planDay,
    reason: asText(record.reason) ?? "",
    suggestions: (asListOf(record.suggestions, asText) ?? []) as CbtiSettlement["suggestions"],
  };
}

/** Undefined too when there is a plan that can't be read: that must not look like having none. */
export function readCurrent(value: unknown): CbtiCurrent | undefined {
  const record = asRecord(value);
  // Three outcomes: a plan, null when the field is empty, and `undefined` when something is there
  // that `readPlan` rejects.
  const plan = record?.plan ? readPlan(record.plan) : null;
  // Null counts as "no plan" only if it was sent as such: `{ plan: null }` passes, while `{}` is
  // rejected as a whole.
  if (!record || plan === undefined || (plan === null && record.plan !== null)) return undefined;
  const flags = asRecord(record.flags);
  const consent = asRecord(record.consent);
  const exitedOn = asText(asRecord(record.lastExit)?.exitedOn);
  // The smaller parts don't sink the whole: a last settlement that can't be read becomes null, and
  // so does an exit without its day.
  return {
    plan,
    flags: {
      modeKillSwitch: asFlag(flags?.modeKillSwitch) ?? false,
      leaveBedPromptsOff: asFlag(flags?.leaveBedPromptsOff) ?? false,
    },
    currentConsentVersion: asText(record.currentConsentVersion) ?? "",
    consent: consent
      ? { withdrawnAt: asText(consent.withdrawnAt) ?? null, needsReconsent: asFlag(consent.needsReconsent) ?? false }
      : null,
    lastExit: exitedOn === undefined ? null : { exitedOn },
    lastSettlement: readSettlement(record.lastSettlement) ?? null,
  };
}

export function readNightEvent(value: unknown): CbtiNightEvent | undefined {
  const record = asRecord(value);
  // These three are only checked here; the result takes them from the spread. An empty id or kind
  // fails as well.
  const isWhole = asText(record?.eventId) && asText(record?.kind) && asDate(record?.nightDate);
  if (!record || !isWhole) return undefined;
  return { ...(record as unknown as CbtiNightEvent), payload: asRecord(record.payload) ?? {} };
}

/**
 * Gives null instead of `undefined` when there is no usable night. The switches are compared with
 * `true` itself, so a "true" in text or a 1 counts as off.
 */
export function readNightStatus(value: unknown): CbtiNightStatus | null {
  const record = asRecord(value);
  const nightDate = asDate(record?.nightDate);
  if (!record || !nightDate) return null;
  const source = asRecord(record.source);
  const eventId = asText(asRecord(record.prompt)?.eventId);
  return {
    nightDate,
    inWindow: record.inWindow === true,
    promptsEnabled: record.promptsEnabled === true,
    shadow: record.shadow === true,
    state: asOneOf(record.state, ["in_bed", "out_of_bed"]) ?? "unknown",
    userOutByButton: record.userOutByButton === true,
    source: source ? { fresh: source.fresh === true, tier: asText(source.tier) ?? "" } : null,
    prompt: eventId === undefined ? null : { eventId },
  };
}

/**
 * An object is enough, even an empty one: it then reads as a prefill that isn't available, with
 * null for each measured value.
 */
export function readPrefill(value: unknown): CbtiNightPrefill | undefined {
  const record = asRecord(value);
  if (!record) return undefined;
  return {
    available: record.available === true,
    tier: asText(record.tier) ?? "",
    bedTime: asText(record.bedTime) ?? null,
    wakeTime: asText(record.wakeTime) ?? null,
    solBucket: asText(record.solBucket) ?? null,
    wasoBucket: asText(record.wasoBucket) ?? null,
    leaveCount: asNumber(record.leaveCount) ?? null,
    coverage: asNumber(record.coverage) ?? null,
    lowConfidence: record.lowConfidence === true,
    soundPromptsToReview:
      asListOf(record.soundPromptsToReview, (item) => {
        const prompt = asRecord(item);
        const eventId = asText(prompt?.eventId);
        // A prompt without an id can't be referred to, so it yields nothing; one without a time is
        // kept with an empty `atHm`.
        return eventId ? { eventId, atHm: asText(prompt?.atHm) ?? "" } : undefined;
      }) ?? [],
  };
}
