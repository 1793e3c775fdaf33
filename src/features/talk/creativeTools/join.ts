/*
 * Joins the feature's agent tool and its two pages to the app and declares the props each page is
 * opened with; the loaders use import(), so joining does not itself load the pages.
 */
import type { Feature } from "@/core/feature";
import { endPracticeTool } from "./meditation/endPractice";
import type { MeditationConfig, MeditationOutcome } from "./meditation/types";

declare module "@/ui/pages" {
  interface Pages {
    meditation: { config: MeditationConfig; onEnd: (outcome: MeditationOutcome) => void };
    lyingIn: { startedAt: number };
  }
}

export const creativeTools: Feature = {
  tools: [endPracticeTool],
  pages: { meditation: () => import("./meditation/MeditationPage"), lyingIn: () => import("./tools/LyingInPage") },
};
