import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    settings: undefined;
    developer: undefined;
  }
}

export const settings: Feature = {
  pages: { settings: () => import("./SettingsStack"), developer: () => import("./developer/DeveloperSettingsScreen") },
};
