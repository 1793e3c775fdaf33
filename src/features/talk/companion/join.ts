/*
 * Declares the companion feature: two pages that load through dynamic imports when asked for, and
 * `keepDraft` as its `onLeave` handler.
 */
import type { Feature } from "@/core/feature";
import { keepDraft } from "./chat/composerDraft";

declare module "@/ui/pages" {
  interface Pages {
    companion: undefined;
    /** The summary of `sessionId` opens first. */
    consultHistory: { sessionId?: string };
  }
}

export const companion: Feature = {
  onLeave: keepDraft,
  pages: { companion: () => import("./CompanionScreen"), consultHistory: () => import("./ConsultHistoryPage") },
};
