import { asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { type ClipStats, NO_CLIPS } from "./clipClassifier";
import type { NightRecord } from "./measuredNight";

export interface NightRecords {
  /** The night in progress; after a start one that the app's end cut off. */
  running: NightRecord | null;
  /** The newest night that has ended. */
  last: NightRecord | null;
  /** Nights that ended before that one and are not yet in the sleep data: a full phone took none of them. */
  waiting: readonly NightRecord[];
}

const MOST_WAITING = 14;

/** A night has ended; the one before it goes only when the sleep data has it. */
export function withEnded({ last: former, waiting }: NightRecords, last: NightRecord): NightRecords {
  const isWaiting = former && !former.isHandedOver && former.id !== last.id;
  return { running: null, last, waiting: isWaiting ? [...waiting, former].slice(-MOST_WAITING) : waiting };
}

function readSounds(value: unknown): ClipStats {
  const stored = asRecord(value);
  const breathEvents = asListOf(stored?.breathEvents, (event) => {
    const { observedAt, clipId, confidence } = asRecord(event) ?? {};
    const [at, id, sure] = [asText(observedAt), asText(clipId), asNumber(confidence)];
    return at && id && sure !== undefined ? { observedAt: at, clipId: id, confidence: sure } : undefined;
  });
  return {
    snoreMinutes: asNumber(stored?.snoreMinutes) ?? 0,
    snoreEvents: asNumber(stored?.snoreEvents) ?? 0,
    breathEvents: breathEvents ?? NO_CLIPS.breathEvents,
  };
}

function readNight(value: unknown): NightRecord | null {
  const stored = asRecord(value);
  const id = asText(stored?.id);
  const startedAt = asNumber(stored?.startedAt);
  const epochs = asText(stored?.epochs);
  if (!id || startedAt === undefined || epochs === undefined || !/^[dlra-]*$/.test(epochs)) return null;
  return {
    id,
    startedAt,
    endedAt: asNumber(stored?.endedAt) ?? null,
    epochs,
    usedIn: asListOf(stored?.usedIn, asNumber) ?? [],
    sounds: readSounds(stored?.sounds),
    hasListened: asFlag(stored?.hasListened) ?? false,
    isCutOff: asFlag(stored?.isCutOff) ?? false,
    isHandedOver: asFlag(stored?.isHandedOver) ?? false,
    isRewarded: asFlag(stored?.isRewarded) ?? false,
  };
}

/** A night must outlive the app: a phone ends what it doesn't see, mostly at night. */
export const nightRecords = createStoredState<NightRecords>({
  key: "@velmo_phone_nights_v1",
  storage: kv,
  follows: "account",
  empty: () => ({ running: null, last: null, waiting: [] }),
  showsEarly: true,
  decode(stored) {
    const records = asRecord(stored);
    if (!records) return undefined;
    const waiting = asListOf(records.waiting, (night) => readNight(night) ?? undefined) ?? [];
    return { running: readNight(records.running), last: readNight(records.last), waiting };
  },
});

/** Writes what a full phone refused; false while the night is only in memory. */
export const isNightSaved = (): Promise<boolean> => nightRecords.change((records) => records);

/** The night has paid its energy, and will not again when it goes on. */
export const markRewarded = (sessionId: string): Promise<boolean> =>
  nightRecords.change((records) =>
    records.last?.id === sessionId ? { ...records, last: { ...records.last, isRewarded: true } } : records,
  );
