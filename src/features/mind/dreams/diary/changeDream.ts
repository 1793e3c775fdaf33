import { changeOrTakeBack } from "@/core/storedState";
import { syncDerivedPatternMemories } from "@/features/mind/memory/derivedMemories";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { deleteDreamImages } from "../pictures/pictureFiles";
import { dreamDiary } from "./diaryStore";

/** Both answer whether the diary was written; else it is as before. */
export const rewriteDream = (id: string, text: string): Promise<boolean> =>
  changeOrTakeBack(dreamDiary, (diary) => diary.map((dream) => (dream.id === id ? { ...dream, text } : dream)));

/** The words of the dream that was deleted last: who did it by mistake wants it back. */
export const lastRemovedDream = createScopedValue<string | undefined>(undefined);

export async function removeDream(id: string): Promise<boolean> {
  const dream = dreamDiary.get().find((one) => one.id === id);
  const isRemoved = await changeOrTakeBack(dreamDiary, (diary) => diary.filter((dream) => dream.id !== id));
  if (!isRemoved) return false;
  lastRemovedDream.set(dream?.text);
  await deleteDreamImages([id]).catch(() => undefined);
  // Its motifs may stand among the memories.
  void syncDerivedPatternMemories().catch(() => undefined);
  return true;
}
