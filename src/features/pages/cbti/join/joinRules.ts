/*
 * Holds the rules of joining as pure functions: when a step is complete, which step follows and
 * how a refused request is explained. The answers start out empty and are filled step by step; the
 * done-checks gate the moves, afterIntake and afterSafety choose the next step, and
 * buildJoinRequest turns answers and devices into the request. If that fails, afterFailure maps
 * the error back to a step. Nothing here keeps state or changes its input.
 */
import { CBTI_CONSENT_VERSION, CONSENT_ITEMS } from "@/features/mind/cbti/copy/longTexts";
import { SAFETY_QUESTIONS, type SafetyQuestion } from "@/features/mind/cbti/copy/options";
import type { CbtiDeviceCandidate } from "@/features/mind/cbti/deviceCandidates";
import { cbtiDeviceKey } from "@/features/mind/cbti/deviceIdentity";
import type { CbtiJoinRequest } from "@/features/mind/cbti/types";
import { evaluateScreening, type SafetyItem } from "@/features/user/planMode/planEntryRules";

export type JoinStep =
  | "intro"
  | "login"
  | "intake"
  | "safety"
  | "safety_result"
  | "consent"
  | "anchor"
  | "devices"
  | "crisis"
  | "not_eligible";
/** "server": the reason is its own. */
export type RefusalReason = "age" | "frequency" | "server";

/** One of the chosen devices was bound to somebody else meanwhile, or freed. */
export const DEVICES_CHANGED = "device_not_bound_or_duplicate";

export interface JoinAnswers {
  frequency: CbtiJoinRequest["intake"]["frequency"] | null;
  duration: string | null;
  isAdult: boolean | null;
  safety: Partial<Record<SafetyItem, boolean>>;
  /** When each item was ticked. */
  consents: Partial<Record<string, string>>;
  archiveOptIn: boolean;
  wakeAnchor: string;
}

export const startAnswers = (wakeAnchor: string): JoinAnswers => ({
  frequency: null,
  duration: null,
  isAdult: null,
  safety: {},
  consents: {},
  archiveOptIn: false,
  wakeAnchor,
});

/**
 * Null means unanswered, so a clear no to being an adult also completes the intake; what follows
 * from it is for afterIntake to say.
 */
export const isIntakeDone = ({ frequency, duration, isAdult }: JoinAnswers): boolean =>
  frequency !== null && duration !== null && isAdult !== null;
/**
 * A no counts as answered, since only undefined is missing.
 */
export const isSafetyDone = ({ safety }: JoinAnswers): boolean =>
  SAFETY_QUESTIONS.every(({ key }) => safety[key] !== undefined);
export const hasAllConsents = ({ consents }: JoinAnswers): boolean =>
  CONSENT_ITEMS.every(({ key }) => consents[key] !== undefined);
export const flaggedItems = ({ safety }: JoinAnswers): SafetyQuestion[] =>
  SAFETY_QUESTIONS.map(({ key }) => key).filter((key) => safety[key]);

export function afterIntake({ frequency, isAdult }: JoinAnswers): { step: JoinStep; refusal?: RefusalReason } {
  // The safety questions come later, so they are passed empty here. An unanswered age counts as
  // not adult.
  const outcome = evaluateScreening({ frequency, isAdult: isAdult === true, safety: {} });
  return outcome.kind === "not_eligible" ? { step: "not_eligible", refusal: outcome.reason } : { step: "safety" };
}

export function afterSafety(answers: JoinAnswers): JoinStep {
  // Checked first: self_harm leads to the crisis step whatever else is ticked.
  if (answers.safety.self_harm) return "crisis";
  return flaggedItems(answers).length ? "safety_result" : "consent";
}

/** Who is no longer low can't go on having ticked what stands below it. */
export const answerSafety = ({ safety }: JoinAnswers, key: SafetyItem, isSo: boolean): JoinAnswers["safety"] => ({
  ...safety,
  [key]: isSo,
  ...(key === "low_mood" && !isSo && { self_harm: false }),
});

interface DeviceChoice {
  candidates: readonly CbtiDeviceCandidate[];
  /** Keys of the chosen devices, in the order in which they were chosen. */
  chosen: readonly string[];
  isBedShared: boolean;
}

export const hasBedsideDevice = ({ candidates, chosen }: Pick<DeviceChoice, "candidates" | "chosen">): boolean =>
  candidates.some(({ device, bedside }) => bedside && chosen.includes(cbtiDeviceKey(device)));

/** Null while something is missing. */
export function buildJoinRequest(
  answers: JoinAnswers,
  choice: DeviceChoice,
  deviceInfo: CbtiJoinRequest["consent"]["deviceInfo"],
): CbtiJoinRequest | null {
  const { frequency, duration, isAdult, safety, consents, archiveOptIn, wakeAnchor } = answers;
  if (frequency === null || duration === null || isAdult === null || !hasAllConsents(answers)) return null;
  // Sharing a bed and archiving count only with a chosen bedside device; without one both ticks
  // are left out of the request, even if they were set earlier.
  const isWatched = hasBedsideDevice(choice);
  // Goes by the order of choice and leaves out a key whose device is no longer a candidate: chosen
  // a, b, c with b gone gives a, c. A shared bed is marked on every device sent, not just the
  // bedside one.
  const devices = choice.chosen.flatMap((key) => {
    const found = choice.candidates.find(({ device }) => cbtiDeviceKey(device) === key);
    return found ? [{ ...found.device, ...(isWatched && choice.isBedShared && { sharedBed: true }) }] : [];
  });
  return {
    intake: { frequency, duration, isAdult, safety: { ...safety, self_harm: safety.self_harm === true } },
    consent: {
      version: CBTI_CONSENT_VERSION,
      items: CONSENT_ITEMS.map(({ key }) => ({ key, checkedAt: consents[key] ?? "" })),
      archiveOptIn: archiveOptIn && isWatched,
      deviceInfo,
    },
    wakeAnchor,
    devices,
  };
}

/** Where a refused request leads, and what is said of it. */
export function afterFailure({ error, status }: { error: string; status: number }): {
  step: JoinStep;
  refusal?: RefusalReason;
  message?: string;
} {
  if (error === "crisis") return { step: "crisis" };
  if (error === "no_session") return { step: "login" };
  if (error.startsWith("not_eligible")) {
    // The reason is read from the end of the error: one ending in age gives age, and an ending
    // that is neither age nor frequency gives server.
    const refusal = (["age", "frequency"] as const).find((reason) => error.endsWith(reason)) ?? "server";
    return { step: "not_eligible", refusal };
  }
  if (error === DEVICES_CHANGED) return { step: "devices", message: "设备绑定有变化，请核对后再开始。" };
  // Status 0 is worded as a network problem, any other gets the general message; both lead to the
  // devices step, where the user can try again.
  return { step: "devices", message: status ? "没能加入，请稍后再试。" : "网络不太好，联网后再试一次。" };
}
