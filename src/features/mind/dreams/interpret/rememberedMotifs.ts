import { registerDreamMotifs } from "@/features/mind/memory/derivedMemories";
import { dreamInterprets } from "./interpretStore";

/** What comes up in dream after dream is worth a memory. */
registerDreamMotifs(async () => {
  const { unlockedMotifs } = await dreamInterprets.load();
  return dreamInterprets.isLoaded() ? unlockedMotifs : null;
});
