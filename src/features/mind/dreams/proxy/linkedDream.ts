import { localClock } from "@/core/time";
import { dreamDiary } from "../diary/diaryStore";
import type { DreamEntry } from "../diary/types";
import { dreamInterprets } from "../interpret/interpretStore";

type ToldDream = Pick<DreamEntry, "date" | "text" | "mood">;

/** The id of a dream that was interpreted: it stands in the interpretation, and maybe not in the diary. */
export const interpretedDreamId = (sessionId: string): string => `dream-interpret-${sessionId}`;

const findSession = (linkedDreamId?: string) =>
  dreamInterprets.get().sessions.find(({ id }) => interpretedDreamId(id) === linkedDreamId);

/** What Velmo promised to bring along when she read the dream. */
export const findPromisedItem = (linkedDreamId?: string): string | undefined =>
  findSession(linkedDreamId)?.hookItem || undefined;

/** The dream of the user's that a mission is about. */
export function findLinkedDream(linkedDreamId?: string): ToldDream | null {
  const entry = dreamDiary.get().find(({ id }) => id === linkedDreamId);
  if (entry) return entry;
  const session = findSession(linkedDreamId);
  return session
    ? { date: localClock(Date.parse(session.createdAt)).date, text: session.dreamText, mood: session.mood }
    : null;
}
