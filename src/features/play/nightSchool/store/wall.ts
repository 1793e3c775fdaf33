/*
 * Keeps two sets of notes: the user's own, stored with the account, and the class's wall, held in
 * memory with the memory scope it was fetched in. Readers get the class's wall while that scope is
 * current and the user's own notes otherwise. Posting goes to the stored list first and then onto
 * the wall in memory.
 */
import { cutText } from "@/core/cutText";
import { createId } from "@/core/ids";
import { asListOf } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { kv } from "@/platform/kv";
import { tonightNightDate } from "../switches";
import { fetchNightSchoolWallNotes, readWallNote, type WallNote } from "./client";
import { getNightSchoolStateSync } from "./state";

const MOST_OWN = 48;
const LONGEST_NOTE = 15;

/** The user's own notes, newest first, one a night. */
const ownNotes = createStoredState<readonly WallNote[]>({
  key: "@velmo_night_school_wall",
  storage: kv,
  follows: "account",
  empty: () => [],
  // Alias and avatar are set anew on every read, whatever was stored with the note.
  decode: (stored) => asListOf(stored, readWallNote)?.map((note) => ({ ...note, alias: "我", avatar: "" })),
});

/** The class's wall as it was last heard of. */
let classWall: { scope: number; notes: readonly WallNote[] } | null = null;

export const getNightSchoolWallNotesSync = (): readonly WallNote[] =>
  classWall && isMemoryScopeCurrent(classWall.scope) ? classWall.notes : ownNotes.get();

/** What the class has left; the user's own notes as long as nobody tells. */
export async function loadNightSchoolWallNotes(): Promise<readonly WallNote[]> {
  const scope = captureMemoryScope();
  const concern = getNightSchoolStateSync()?.classmate.mainConcern ?? "onset";
  // The own notes are loaded alongside, because the synchronous getter falls back on them when the
  // class gives no answer.
  const [notes] = await Promise.all([fetchNightSchoolWallNotes(concern), ownNotes.load()]);
  if (notes && isMemoryScopeCurrent(scope)) classWall = { scope, notes };
  return getNightSchoolWallNotesSync();
}

/** Answers the night's note: the first one stays. */
export async function postNightSchoolWallNote(
  text: string,
  nightDate: string | undefined,
  episodeIndex: number,
): Promise<WallNote | null> {
  // Trimmed before cutting, so leading blanks do not use up the 15 allowed; a note of blanks alone
  // ends in null.
  const words = cutText(text.trim(), LONGEST_NOTE);
  if (!words) return null;
  const night = nightDate ?? tonightNightDate();
  const note = {
    id: createId("nsw"),
    nightDate: night,
    text: words,
    createdAt: new Date().toISOString(),
    episodeIndex,
    alias: "我",
    avatar: "",
  };
  // The check sits inside the change, so a second post for a night finds the first one and leaves
  // the list untouched; past 48 the oldest drops off.
  await ownNotes.change((notes) =>
    notes.some((known) => known.nightDate === night) ? notes : [note, ...notes].slice(0, MOST_OWN),
  );
  // Identity tells whether this very note was kept: after a second post the first note is found,
  // returned, and the wall stays unchanged.
  const kept = ownNotes.get().find((known) => known.nightDate === night) ?? note;
  if (kept === note && classWall) classWall = { ...classWall, notes: [note, ...classWall.notes] };
  return kept;
}

export const buildWallDisplayLine = ({ alias, text }: WallNote): string => `${alias}：${text}`;
