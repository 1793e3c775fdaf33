/*
 * Gathers the story's tools, its page and its synced data into one feature. Loading the module
 * also hands the story lookup to the dreams' side. The player's code is imported when the page is
 * asked for.
 */
import type { Feature } from "@/core/feature";
import { registerStoryHooks } from "@/features/mind/dreams/proxy/storyHooks";
import { bedtimeStoryTool, endStoryTool } from "./bedtimeStoryTool";
import {
  applyBedtimeStoryFromSync,
  bedtimeStoryShape,
  getStoryHookForStandin,
  isStoryPayload,
  loadBedtimeStory,
} from "./store";
import type { BedtimeStoryEpisode } from "./types";

/**
 * Adds the page to the shared page types, so that opening it without an episode doesn't compile.
 */
declare module "@/ui/pages" {
  interface Pages {
    bedtimeStory: { episode: BedtimeStoryEpisode };
  }
}

registerStoryHooks(getStoryHookForStandin);

export const bedtimeStory: Feature = {
  creativeTools: [bedtimeStoryTool],
  tools: [endStoryTool],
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
