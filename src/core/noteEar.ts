interface NoteContext {
  /** The note tells a dream, which may be as terrible as dreams are. */
  isDream?: boolean;
  /** The part of the note that stands in its field, and is heard by whoever takes it from there. */
  shown?: string;
}

/** Hears whether a note tells of danger; true when help stands before the user already. */
type NoteEar = (note: string, more: NoteContext) => boolean;

let ear: NoteEar = () => false;

/** Takes in the ear, which lies above most places that take notes. */
export function registerNoteEar(next: NoteEar): void {
  ear = next;
}

/** What the user writes down for himself passes here, however it is kept. */
export const hearNote = (note: string, more: NoteContext = {}): boolean => ear(note, more);
