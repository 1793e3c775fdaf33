import type { Feature } from "@/core/feature";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { keepRecording } from "./recorder/recording";

declare module "@/ui/pages" {
  interface Pages {
    /** `paintsNewest` takes up the dream that was just told, and not painted yet. */
    dreamRecorder: { paintsNewest?: boolean };
    dreamArchive: undefined;
    dreamLetter: { reportId: string };
    /** Without a session Velmo is still at it. */
    dreamInterpretation: { session?: DreamInterpretSession };
    /** Without a letter, the newest one; without a dream, the one that belongs to it. */
    parallelDreams: { reportId?: string; dreamEntryId?: string };
    standinRecord: undefined;
    keepsakeGallery: undefined;
  }
}

export const dreamPages: Feature = {
  onLeave: keepRecording,
  pages: {
    dreamRecorder: () => import("./recorder/DreamRecorder"),
    dreamArchive: () => import("./archive/DreamArchiveScreen"),
    dreamLetter: () => import("./LetterPage"),
    dreamInterpretation: () => import("./InterpretationPage"),
    parallelDreams: () => import("./ParallelPage"),
    standinRecord: () => import("./StandinRecordPage"),
    keepsakeGallery: () => import("./KeepsakeGalleryPage"),
  },
};
