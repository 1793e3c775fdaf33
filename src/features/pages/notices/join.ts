/*
 * Declares the inbox page, loaded on demand, and registers the notice routes by import.
 */
import type { Feature } from "@/core/feature";
import "./routes";

declare module "@/ui/pages" {
  interface Pages {
    /** The notices that have arrived. */
    inbox: undefined;
  }
}

export const noticePages: Feature = { pages: { inbox: () => import("./NotificationScreen") } };
