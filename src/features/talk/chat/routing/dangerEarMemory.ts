import { asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { mayBeMistaken } from "@/features/talk/safety/denial";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { kv } from "@/platform/kv";

export type Reason = CompanionSafetyAssessment["reason"];

export const CARE_MS = 2 * 3_600_000;

export interface Alarm {
  at: number;
  reason?: Reason;
  /** It only asked, or was about somebody else of whom the user told: the talk goes on after it. */
  only?: "asked" | "told";
}

interface Explained {
  at: number;
  words: string;
}

export interface LastAlarm extends Alarm {
  /** When the first of the alarms was raised that still hold. */
  since?: number;
  /** One of these alarms was about somebody who threatens him, and who may still be near. */
  isThreatened?: boolean;
  /** What the alarm's card says, until it is closed. */
  open?: CompanionSafetyAssessment;
  /** The words in which it was heard, and which the card held back. */
  held?: readonly string[];
  /** What was asked about and meant no danger, and when the user said so. */
  explained?: readonly Explained[];
  /** The alarm before this one, which still holds when there was no danger this time. */
  before?: Alarm;
  /** The alarm that the user took back. Somebody may have made him: the way to help stays in sight. */
  takenBack?: Alarm;
}

const readReason = (stored: unknown): Reason | undefined =>
  asOneOf(stored, ["overdose", "acute_symptom", "self_harm", "violence"]);

export const isRecent = ({ at }: { at: number }): boolean => Math.abs(Date.now() - at) < CARE_MS;

const readWords = (stored: unknown): string[] => asListOf(stored, asText) ?? [];

function readExplained(stored: unknown): Explained | undefined {
  const explained = asRecord(stored);
  const words = asText(explained?.words);
  return words ? { at: asNumber(explained?.at) ?? 0, words } : undefined;
}

const readAlarm = (alarm: ReturnType<typeof asRecord>): Alarm => ({
  at: asNumber(alarm?.at) ?? 0,
  reason: readReason(alarm?.reason),
  only: asOneOf(alarm?.only, ["asked", "told"]),
});

function readOpen(stored: unknown): CompanionSafetyAssessment | undefined {
  const open = asRecord(stored);
  const kind = asOneOf(open?.kind, ["physical", "psych"]);
  const reason = readReason(open?.reason);
  const urgency = asOneOf(open?.urgency, ["urgent", "possible"]);
  return kind && reason && urgency && { kind, reason, urgency, ...(open?.isOfOther === true && { isOfOther: true }) };
}

/** Words are kept no longer than they count. */
function forgetOldWords(last: LastAlarm): LastAlarm {
  const { open, held = [], explained = [] } = last;
  const isHeldInVain = held.length > 0 && !open && !isRecent(last);
  if (!isHeldInVain && explained.every(isRecent)) return last;
  return { ...last, held: isHeldInVain ? [] : held, explained: explained.filter(isRecent) };
}

/**
 * The last alarm outlives its card, whose words are kept from the model: it must still not chat them away. It outlives the
 * app, too, which a phone may end while its user calls for help.
 */
export const lastAlarm = createStoredState<LastAlarm>({
  key: "@velmo_last_alarm",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => ({ at: 0 }),
  decode(stored) {
    const last = asRecord(stored);
    return {
      ...readAlarm(last),
      since: asNumber(last?.since),
      isThreatened: last?.isThreatened === true,
      open: readOpen(last?.open),
      held: readWords(last?.held),
      before: readAlarm(asRecord(last?.before)),
      takenBack: readAlarm(asRecord(last?.takenBack)),
      explained: asListOf(last?.explained, readExplained),
    };
  },
  migrate: forgetOldWords,
});

export const isGrave = (alarm: Alarm): boolean => isRecent(alarm) && !alarm.only;
export const mayEnd = ({ reason, only }: Alarm): boolean =>
  !reason || mayBeMistaken({ reason, isOfOther: only === "told" });

/** Neither a mere question nor what may be taken back makes a danger forgotten that was told before it. */
export function gravestOf({ at, reason, only, before }: LastAlarm): Alarm {
  const last = { at, reason, only };
  if (!before || !isRecent(before)) return last;
  const isWorse = mayEnd(last) && !mayEnd(before);
  return (isGrave(before) ? only || isWorse : only && isWorse) ? before : last;
}

/** Whether a question takes the place of the one that stands: who may want to die isn't forgotten over another. */
export const asksOn = (last: LastAlarm, reason: Reason): boolean => last.reason === reason || mayEnd(last);

/** More words of the same alarm, which ends with it. */
export const goesOn = (last: LastAlarm, reason: Reason): boolean =>
  isGrave(last) && last.reason === reason && mayEnd(last);
