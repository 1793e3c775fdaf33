import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    settings: undefined;
  }
}

export const settings: Feature = { pages: { settings: () => import("./SettingsStack") } };
