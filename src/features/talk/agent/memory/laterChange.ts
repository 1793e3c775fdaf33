import { plainText } from "@/core/plainText";
import { listMemoriesForUi } from "@/features/mind/memory/memoryOperations";
import {
  compareLikes,
  hasPlaceFor,
  matterOfChange,
  type Rewording,
  TOLD_LATER,
} from "@/features/mind/memory/rewordMemory";
import { A_WORD, findNearest } from "@/features/mind/memory/sameMatter";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { isMixOn } from "@/features/sound/sound";
import { hearSound } from "../sound/hearSound";
import { hearAfterKept } from "./hearAfter";
import { findNamed, readMatterToForget } from "./namedMemories";

/** The least that a change shares with a memory that it names: "the car". */
const NAMES_IT = 0.2;
/** "My pills": nothing else that was kept speaks of them by chance. */
const NAMES_IT_WELL = 0.9;
const shares = (words: string, text: string, least = NAMES_IT) => findNearest(words, [{ text }], least).length > 0;

/** What lies somewhere, and is put elsewhere later: "my pills", of "my pills are in the drawer". */
const LIES = /^(.+?)(?:现在|都|就)*[在停放搁藏收塞摆]/;
const MOVED = /^(.+?)(?:现在|都|就|又)*[挪搬移停放搁藏收塞摆]/;

/** Whether somebody tells anew where something lies: "my pills are on the night table now". */
function tellsAnew(message: string, memory: string, least = NAMES_IT): boolean {
  const [, moved = ""] = MOVED.exec(plainText(message)) ?? [];
  const [, lies = ""] = LIES.exec(plainText(memory)) ?? [];
  return shares(moved, lies, least);
}

/** What the user told, and no note that still waits. */
export const ownMemories = () => listMemoriesForUi().filter(({ source, pending }) => source === "user" && !pending);

/** Which memory a change names, and whether it is plain that this one changes. The message is known to sound like a change. */
export function findChanged(message: string): { memory: MemoryEntry; isPlain: boolean } | null {
  const own = findNearest(message, ownMemories(), NAMES_IT).map(({ item }) => item);
  const matter = matterOfChange(message);
  const isSure = hearAfterKept(message, false) === "correct";
  const placed = own.filter(({ text }) => hasPlaceFor(text, TOLD_LATER + message) && shares(matter, text));
  const moved = own.filter(({ text }) => tellsAnew(message, text));
  const named = own.filter(({ text }) => {
    const likes = compareLikes(text, message);
    return likes === "other" ? shares(matter, text, NAMES_IT_WELL) : isSure && !likes && shares(matter, text, A_WORD);
  });
  const [memories = []] = [placed, moved, named].filter(({ length }) => length);
  const [memory, ...others] = memories;
  if (!memory) return null;
  const isMoved = memories === moved && tellsAnew(message, memory.text, NAMES_IT_WELL);
  return { memory, isPlain: !others.length && (isMoved || (memories === placed && isSure)) };
}

/** "Do I take them in the morning or in the evening?" */
const ASKS = /还是|[吗呢?？]\s*$|几[点号]|多少|什么|哪/;

/** Whoever says more tells a tale of his own. */
const LONGEST = 40;

/** A change of something that was told long ago, by its matter; null for talk. Much else may have been said since. */
export function findLaterChange(message: string): Rewording | null {
  if (message.length > LONGEST || ASKS.test(plainText(message))) return null;
  if (hearAfterKept(message) !== "correct") return null;
  if (isMixOn() && hearSound(message) !== null) return null;
  const found = findChanged(message.trim());
  return found && { memories: [found.memory], change: TOLD_LATER + message.trim(), isDoubtful: !found.isPlain };
}

/** What was told long ago and is named now, to be forgotten; nothing for talk. */
export const findLaterForgotten = (message: string): MemoryEntry[] =>
  readMatterToForget(message) && hearAfterKept(message, false) === "forget" ? findNamed(message, ownMemories()) : [];
