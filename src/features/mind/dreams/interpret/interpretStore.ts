import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { isInterpretation } from "@/features/mind/ai/dreamInterpret";
import { kv } from "@/platform/kv";
import type { DreamInterpretProfile, DreamInterpretSession } from "./types";

export function readInterpretSession(stored: unknown): DreamInterpretSession | undefined {
  const record = asRecord(stored);
  const [id, dreamText, createdAt] = [record?.id, record?.dreamText, record?.createdAt].map(asText);
  if (!record || !isInterpretation(stored) || !id || dreamText === undefined || !createdAt) return undefined;
  return {
    ...record,
    ...stored,
    id,
    dreamText,
    createdAt,
    mood: asText(record.mood) ?? "",
    userGuess: asText(record.userGuess),
    localImageKeys: asListOf(record.localImageKeys, asText) ?? [],
    isIncomplete: record.isIncomplete === true,
    dispatched: record.dispatched === true || undefined,
    savedToDiary: record.savedToDiary === true || undefined,
  };
}

function readProfile(stored: unknown): DreamInterpretProfile | undefined {
  const record = asRecord(stored);
  const counts = Object.entries(asRecord(record?.unlockedMotifs) ?? {}).filter(([, count]) => asNumber(count));
  return (
    record && {
      ...record,
      sessions: asListOf(record.sessions, readInterpretSession) ?? [],
      unlockedMotifs: Object.fromEntries(counts) as Record<string, number>,
      totalInterprets: asNumber(record.totalInterprets) ?? 0,
    }
  );
}

/** The dreams that Velmo read; for screens, through `useStored`. */
// TODO(dreams): its domain joins the cloud with the first who writes here
export const dreamInterprets = createStoredState<DreamInterpretProfile>({
  key: "@velmo_dreamInterpret",
  storage: kv,
  follows: "account",
  syncDomain: "interpret",
  empty: () => ({ sessions: [], unlockedMotifs: {}, totalInterprets: 0 }),
  decode: readProfile,
});
