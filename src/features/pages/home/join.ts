/*
 * Adds the home page to the app and lets a build setting choose its screen; the dynamic imports
 * load the chosen one when the page is asked for.
 */
import { HOME_CONSERVATIVE_VISUAL_REFRESH } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import type { HomeJoin } from "./joined";

declare module "@/core/feature" {
  interface Feature {
    home?: HomeJoin;
  }
}

declare module "@/ui/pages" {
  interface Pages {
    home: undefined;
  }
}

export const home: Feature = {
  pages: {
    home: () => (HOME_CONSERVATIVE_VISUAL_REFRESH ? import("./HomeScreen") : import("./older/OlderHomeScreen")),
  },
};
