import type { Feature } from "@/core/feature";
import { keepRecording } from "./recorder/recording";

declare module "@/ui/pages" {
  interface Pages {
    /** `paintsNewest` takes up the dream that was just told, and not painted yet. */
    dreamRecorder: { paintsNewest?: boolean };
    dreamArchive: undefined;
  }
}

export const dreamPages: Feature = {
  onLeave: keepRecording,
  pages: {
    dreamRecorder: () => import("./recorder/DreamRecorder"),
    dreamArchive: () => import("./archive/DreamArchiveScreen"),
  },
};
