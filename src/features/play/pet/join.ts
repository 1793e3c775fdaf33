import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    /** Beside this point of the window. */
    petMenu: { x: number; y: number; invitation?: string };
    petChat: undefined;
    petNote: undefined;
  }
}

/** The small Velmo that floats over the app. */
export const pet: Feature = {
  pages: {
    petMenu: () => import("./pages/PetQuickMenu"),
    petChat: () => import("./pages/PetChatSheet"),
    petNote: () => import("./pages/PetNoteSheet"),
  },
};
