import type { Feature } from "@/core/feature";
import { loadTonight, tonightsLabel } from "./tonight/standing";

declare module "@/ui/pages" {
  interface Pages {
    chapter7: undefined;
    sealBottle: undefined;
  }
}

/** The evening's way from the day into the night. */
export const ritual: Feature = {
  pages: {
    chapter7: () => import("./flow/Chapter7Flow"),
    sealBottle: () => import("./acts/SealBottleEvent"),
  },
  home: { onVisit: loadTonight, ritualLabel: tonightsLabel },
};
