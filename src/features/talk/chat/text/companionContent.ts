import { localClock } from "@/core/time";
import {
  addPendingNoteMemory,
  consumePendingNotes,
  getPendingNotesSync,
} from "@/features/mind/memory/memoryOperations";

/** The notes that the user leaves for Velmo while it sleeps. Both promises reject when the note can't be kept. */
export const addNoteToVelmo = (text: string): Promise<void> => addPendingNoteMemory(text);
/** Hands the waiting notes over; from then on they are ordinary memories. */
export const clearNotesToVelmo = (): Promise<string[]> => consumePendingNotes();
export const getPendingNotes = (): string[] => getPendingNotesSync().map(({ text }) => text);

export { timeLabel as getCurrentTime } from "../model/chatMessage";

export function getGreeting(): string {
  const { hour } = localClock();
  if (hour < 6) return "夜深了";
  if (hour < 12) return "早上好";
  return hour < 18 ? "下午好" : "晚安";
}
