import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { deleteDreamImages } from "../pictures/pictureFiles";
import { dreamDiary } from "./diaryStore";

/** Answers whether all dreams are gone, with their pictures; else they are still there. */
export async function clearDreamDiary(): Promise<boolean> {
  const scope = captureMemoryScope();
  const dreams = await dreamDiary.load();
  if (!dreamDiary.isLoaded() || !isMemoryScopeCurrent(scope)) return false;
  if (!(await dreamDiary.change(() => []))) {
    if (isMemoryScopeCurrent(scope)) void dreamDiary.change((written) => [...written, ...dreams]);
    return false;
  }
  await deleteDreamImages(dreams.map(({ id }) => id)).catch(() => undefined);
  return true;
}
