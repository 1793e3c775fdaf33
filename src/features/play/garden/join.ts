import type { Feature } from "@/core/feature";
import { resetGardenVisitMemory } from "./peers/visits";
import { cancelGardenUpload } from "./store/upload";

/** What the evenings' seeds become by the sleep that follows. */
export const garden: Feature = {
  reset: { stop: () => cancelGardenUpload(), forget: () => resetGardenVisitMemory() },
};
