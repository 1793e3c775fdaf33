/*
 * Registers the two expert pages with their parameters and loads each screen by dynamic import
 * when asked.
 */
import type { Feature } from "@/core/feature";
import type { Expert } from "./types";

declare module "@/ui/pages" {
  interface Pages {
    experts: undefined;
    expertDetail: { expert: Expert };
  }
}

export const experts: Feature = {
  pages: { experts: () => import("./ExpertConsultationSheet"), expertDetail: () => import("./ExpertDetailSheet") },
};
