import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import type { Reading } from "@/features/talk/safety/types";

/** A memory that answers true for other words than the last ones. */
function createMemory() {
  let last = { text: "", scope: -1 };
  return (text: string) => {
    if (last.text === text && isMemoryScopeCurrent(last.scope)) return false;
    last = { text, scope: captureMemoryScope() };
    return true;
  };
}
const isNewToRules = createMemory();
const isNewToModel = createMemory();

/**
 * What is written to others passes here first. True: the safety card stands, since nobody there may answer in time. The next
 * press sends the same words all the same.
 */
export const holdsForHelp = (text: string, reading: Reading = "words"): boolean =>
  isNewToRules(text) && hearDanger(text, reading);

/** Asks the second ear about words that go to the server now: they are on their way whatever comes of this. */
export function askSecondEar(text: string, reading: Reading = "words"): void {
  if (isNewToModel(text)) void hearWithSecondEar(text, reading);
}
