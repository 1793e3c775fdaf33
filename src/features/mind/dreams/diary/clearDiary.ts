import { syncDerivedPatternMemories } from "@/features/mind/memory/derivedMemories";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { clearInterprets } from "../interpret/interpretStore";
import { deleteDreamImages } from "../pictures/pictureFiles";
import { forgetMergedDreams } from "../proxy/standinStore";
import { dreamDiary } from "./diaryStore";

/** Answers whether all dreams are gone, with their pictures and what was made of them; else they are still there. */
export async function clearDreamDiary(): Promise<boolean> {
  const scope = captureMemoryScope();
  const dreams = await dreamDiary.load();
  if (!dreamDiary.isLoaded() || !isMemoryScopeCurrent(scope)) return false;
  if (!(await dreamDiary.change(() => []))) {
    if (isMemoryScopeCurrent(scope)) void dreamDiary.change((written) => [...written, ...dreams]);
    return false;
  }
  await deleteDreamImages(dreams.map(({ id }) => id)).catch(() => undefined);
  if (!isMemoryScopeCurrent(scope)) return false;
  const isForgotten = await Promise.all([clearInterprets(), forgetMergedDreams()]);
  // Motifs of the cleared dreams may stand among the memories.
  void syncDerivedPatternMemories().catch(() => undefined);
  return isForgotten.every(Boolean);
}
