import type { Feature } from "@/core/feature";
import { bedtimeStoryTool } from "./bedtimeStoryTool";
import { applyBedtimeStoryFromSync, bedtimeStoryShape, isStoryPayload, loadBedtimeStory } from "./store";
import type { BedtimeStoryEpisode } from "./types";

declare module "@/ui/pages" {
  interface Pages {
    bedtimeStory: { episode: BedtimeStoryEpisode };
  }
}

export const bedtimeStory: Feature = {
  creativeTools: [bedtimeStoryTool],
  pages: { bedtimeStory: () => import("./BedtimeStoryPlayer") },
  domains: {
    bedtime_story: {
      collect: loadBedtimeStory,
      accepts: isStoryPayload,
      shape: bedtimeStoryShape,
      apply: applyBedtimeStoryFromSync,
    },
  },
};
