import type { Feature } from "@/core/feature";
import { preloadNightSchoolDebugPrefs } from "./preferences";
import { nightSchoolTools } from "./tools";

declare module "@/ui/pages" {
  interface Pages {
    nightSchool: undefined;
  }
}

/** The evening class: its lessons, its experiments and what is kept of them. */
export const nightSchool: Feature = {
  start: preloadNightSchoolDebugPrefs,
  tools: nightSchoolTools,
};
