import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { isInterpretation } from "@/features/mind/ai/dreamInterpret";
import type { MergeShape } from "@/features/user/sync/merge";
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

const MOST_SESSIONS = 40;
const nothingRead: DreamInterpretProfile = { sessions: [], unlockedMotifs: {}, totalInterprets: 0 };

/** The dreams that Velmo read; for screens, through `useStored`. */
export const dreamInterprets = createStoredState<DreamInterpretProfile>({
  key: "@velmo_dreamInterpret",
  storage: kv,
  follows: "account",
  syncDomain: "interpret",
  empty: () => nothingRead,
  decode: readProfile,
});

/** The counts speak of all dreams that were ever read, also of those that have made room since. */
export const saveInterpretSession = (session: DreamInterpretSession): Promise<boolean> =>
  dreamInterprets.change((profile) => {
    const unlockedMotifs = { ...profile.unlockedMotifs };
    for (const { motif } of session.imageryLayers) unlockedMotifs[motif] = (unlockedMotifs[motif] ?? 0) + 1;
    return {
      ...profile,
      sessions: [session, ...profile.sessions].slice(0, MOST_SESSIONS),
      unlockedMotifs,
      totalInterprets: profile.totalInterprets + 1,
    };
  });

export const findInterpretSession = async (id: string): Promise<DreamInterpretSession | undefined> =>
  (await dreamInterprets.load()).sessions.find((session) => session.id === id);

export const changeInterpretSession = (
  id: string,
  patch: Pick<DreamInterpretSession, "dispatched" | "savedToDiary">,
): Promise<boolean> =>
  dreamInterprets.change((profile) => ({
    ...profile,
    sessions: profile.sessions.map((session) => (session.id === id ? { ...session, ...patch } : session)),
  }));

const SESSION = "session:";
const MOTIF = "motif:";

/** Readings are told apart by their ids, and the counts by their motifs. */
export const interpretShape: MergeShape<DreamInterpretProfile> = {
  blank: nothingRead,
  split: ({ sessions, unlockedMotifs, ...fields }) =>
    new Map<string, unknown>([
      ...Object.entries(fields),
      ...sessions.map((session): [string, unknown] => [SESSION + session.id, session]),
      ...Object.entries(unlockedMotifs).map(([motif, count]): [string, unknown] => [MOTIF + motif, count]),
    ]),
  unite(pieces) {
    const named = (prefix: string) =>
      [...pieces].flatMap(([name, piece]) => (name.startsWith(prefix) ? [[name.slice(prefix.length), piece]] : []));
    const fields = [...pieces].filter(([name]) => !name.startsWith(SESSION) && !name.startsWith(MOTIF));
    const sessions = named(SESSION).map(([, session]) => session as DreamInterpretSession);
    return {
      ...nothingRead,
      ...Object.fromEntries(fields),
      sessions: sessions.sort((a, b) => b.createdAt.localeCompare(a.createdAt)).slice(0, MOST_SESSIONS),
      unlockedMotifs: Object.fromEntries(named(MOTIF)),
    };
  },
};

export async function applyInterpretFromSync(
  data: unknown,
  join: (local: DreamInterpretProfile, remote: DreamInterpretProfile) => DreamInterpretProfile,
): Promise<void> {
  await dreamInterprets.change((profile) => join(profile, readProfile(data) ?? nothingRead), { push: false });
}
