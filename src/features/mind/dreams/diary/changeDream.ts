import { changeOrTakeBack } from "@/core/storedState";
import { syncDerivedPatternMemories } from "@/features/mind/memory/derivedMemories";
import { deleteDreamImages } from "../pictures/pictureFiles";
import { dreamDiary } from "./diaryStore";

/** Both answer whether the diary was written; else it is as before. */
export const rewriteDream = (id: string, text: string): Promise<boolean> =>
  changeOrTakeBack(dreamDiary, (diary) => diary.map((dream) => (dream.id === id ? { ...dream, text } : dream)));

export async function removeDream(id: string): Promise<boolean> {
  const isRemoved = await changeOrTakeBack(dreamDiary, (diary) => diary.filter((dream) => dream.id !== id));
  if (!isRemoved) return false;
  await deleteDreamImages([id]).catch(() => undefined);
  // Its motifs may stand among the memories.
  void syncDerivedPatternMemories().catch(() => undefined);
  return true;
}
