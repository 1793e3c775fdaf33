/*
 * Keeps the readings of dreams and their running counts in stored state, and takes that state
 * apart for sync and puts it together again. Whatever comes from storage or sync passes
 * `readProfile`, which drops what it can't read. Changes go through `dreamInterprets.change`,
 * which hands over the current profile and takes a new one. The list is cut at forty while the
 * counts go on, so `interpretShape` has to carry the difference.
 */
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { isInterpretation } from "@/features/mind/ai/dreamInterpret";
import { beyondHeld, countEach, type MergeShape, splitMarked, uniteMarked, withHeld } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import type { DreamInterpretProfile, DreamInterpretSession } from "./types";

/**
 * Undefined without a valid interpretation, an id or a creation time, so that one broken reading
 * drops out and the rest stay. An empty dream text passes, an empty id doesn't.
 */
export function readInterpretSession(stored: unknown): DreamInterpretSession | undefined {
  const record = asRecord(stored);
  const [id, dreamText, createdAt] = [record?.id, record?.dreamText, record?.createdAt].map(asText);
  if (!record || !isInterpretation(stored) || !id || dreamText === undefined || !createdAt) return undefined;
  // The whole record is spread first so that fields unknown here survive being loaded and saved;
  // the checked values after it win.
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
  // Drops counts that are no number, and zeros as well: a motif without a count reads as 0 when it
  // is next saved.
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
/**
 * One shared object serves as the empty, the cleared and the blank profile, so changes must build
 * a new one and never write into it.
 */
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

/** Keeps a reading. The counts speak of all dreams that were ever read, also of those that have made room since. */
export const saveInterpretSession = (session: DreamInterpretSession): Promise<boolean> =>
  dreamInterprets.change((profile) => {
    const unlockedMotifs = { ...profile.unlockedMotifs };
    // Counts layers, as `countMotifs` does. If the two counted differently, sync would take the
    // gap for earlier readings.
    for (const { motif } of session.imageryLayers) unlockedMotifs[motif] = (unlockedMotifs[motif] ?? 0) + 1;
    return {
      ...profile,
      sessions: [session, ...profile.sessions].slice(0, MOST_SESSIONS),
      unlockedMotifs,
      totalInterprets: profile.totalInterprets + 1,
    };
  });

/** Removes all readings, since each holds its dream as it was told. */
export const clearInterprets = (): Promise<boolean> => dreamInterprets.change(() => nothingRead);

export const findInterpretSession = async (id: string): Promise<DreamInterpretSession | undefined> =>
  (await dreamInterprets.load()).sessions.find((session) => session.id === id);

/**
 * An id that has already left the list changes no session.
 */
export const changeInterpretSession = (
  id: string,
  patch: Pick<DreamInterpretSession, "dispatched" | "savedToDiary">,
): Promise<boolean> =>
  dreamInterprets.change((profile) => ({
    ...profile,
    sessions: profile.sessions.map((session) => (session.id === id ? { ...session, ...patch } : session)),
  }));

const SESSION = "session";
const MARKS = ["dispatched", "savedToDiary"] as const;
/**
 * The colon sets these pieces apart: `unite` takes names without one for plain fields of the
 * profile.
 */
const MOTIF = "motif:";
const EARLIER = "earlier";

const countMotifs = (sessions: readonly DreamInterpretSession[]) =>
  countEach(sessions.flatMap(({ imageryLayers }) => imageryLayers.map(({ motif }) => motif)));

/** Readings are told apart by their ids. The counts travel as what they say of earlier ones. */
export const interpretShape: MergeShape<DreamInterpretProfile> = {
  blank: nothingRead,
  // With 41 readings counted and 40 held, `earlier` is 1. If each named 水 twice, 82 are counted
  // and 80 held, so 2 travel under `motif:水`.
  split({ sessions, unlockedMotifs, totalInterprets, ...fields }) {
    const earlier = beyondHeld(unlockedMotifs, countMotifs(sessions));
    return new Map<string, unknown>([
      ...Object.entries(fields),
      ...splitMarked(SESSION, sessions, MARKS),
      ...Object.entries(earlier).map(([motif, count]) => [MOTIF + motif, count] as const),
      [EARLIER, totalInterprets - sessions.length],
    ]);
  },
  unite(pieces) {
    // Stays uncut until the counts are done: of 42 united readings 40 are kept, but all 42 are
    // counted, on top of the earlier ones.
    const sessions = uniteMarked<DreamInterpretSession>(SESSION, pieces, MARKS);
    // `earlier` is taken out here, or it would end up as a field of the profile.
    const { [EARLIER]: earlier, ...fields } = Object.fromEntries([...pieces].filter(([name]) => !name.includes(":")));
    const motifs = [...pieces].filter(([name]) => name.startsWith(MOTIF));
    // Only the prefix is cut off, so a motif may hold a colon itself.
    const rests = Object.fromEntries(motifs.map(([name, count]) => [name.slice(MOTIF.length), Number(count)]));
    return {
      ...nothingRead,
      ...fields,
      sessions: sessions.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt)).slice(0, MOST_SESSIONS),
      unlockedMotifs: withHeld(rests, countMotifs(sessions)),
      totalInterprets: sessions.length + Number(earlier ?? 0),
    };
  },
};

export async function applyInterpretFromSync(
  data: unknown,
  join: (local: DreamInterpretProfile, remote: DreamInterpretProfile) => DreamInterpretProfile,
): Promise<void> {
  // Joins inside `change`, so it works on the profile as it is at that moment. Data that can't be
  // read joins as an empty profile.
  await dreamInterprets.change((profile) => join(profile, readProfile(data) ?? nothingRead), { push: false });
}
