import { localClock } from "@/core/time";
import { dreamDiary } from "../diary/diaryStore";
import type { DreamEntry } from "../diary/types";
import { dreamInterprets } from "../interpret/interpretStore";

type ToldDream = Pick<DreamEntry, "date" | "text" | "mood">;

/** What was sent on from an interpretation has its dream there, and maybe none in the diary. */
export const interpretedDreamId = (sessionId: string): string => `dream-interpret-${sessionId}`;

/** The dream of the user's that a mission is about. */
export function findLinkedDream(linkedDreamId?: string): ToldDream | null {
  const entry = dreamDiary.get().find(({ id }) => id === linkedDreamId);
  if (entry) return entry;
  const session = dreamInterprets.get().sessions.find(({ id }) => interpretedDreamId(id) === linkedDreamId);
  return session
    ? { date: localClock(Date.parse(session.createdAt)).date, text: session.dreamText, mood: session.mood }
    : null;
}
