/** Hears whether a note tells of danger; true when help stands before the user already. */
type NoteEar = (note: string) => boolean;

let ear: NoteEar = () => false;

/** The ear lies above most places that take notes. */
export function registerNoteEar(next: NoteEar): void {
  ear = next;
}

/** What the user writes down for himself passes here, however it is kept. */
export const hearNote = (note: string): boolean => ear(note);
