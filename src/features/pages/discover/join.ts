/*
 * Joins the discover pages to the app: the props each one is opened with, the module it is loaded
 * from, and what is kept on leaving or cleared on a reset. The modules are imported dynamically,
 * so their code is loaded when a page is asked for and not along with this one.
 */
import type { Feature } from "@/core/feature";
import { dropCachedPictures } from "@/platform/cachedPictures";
import { keepWords } from "./bottles/dreamWords";
import { forgetFeed } from "./feed/feedState";
import { keepDrafts } from "./feed/publish/drafts";

/**
 * Merged into the interface of `@/ui/pages`, which is how openPage and PageProps come to know
 * these names. `undefined` marks a page that takes no props. Each name has its loader under
 * `pages` below, and the two lists must stay in step.
 */
declare module "@/ui/pages" {
  interface Pages {
    /** What it should open is asked for by a `DiscoverIntent`. */
    discover: undefined;
    /** Writes the draft that is open. */
    publisher: undefined;
    postComments: { postId: number };
    postTip: { postId: number };
    postPhotos: { images: readonly string[]; index: number };
    /** The page of the author that the feed holds. */
    postAuthor: undefined;
    myMoments: undefined;
    sleepSquad: undefined;
    dreamBottle: { startAction: "write" | "pick" };
    bottleEchoes: undefined;
  }
}

export const discover: Feature = {
  onLeave() {
    keepWords();
    keepDrafts();
  },
  reset: { clear: dropCachedPictures, forget: () => forgetFeed() },
  pages: {
    discover: () => import("./DiscoverScreen"),
    publisher: () => import("./feed/publish/DiscoverPublishSheet"),
    postComments: () => import("./feed/sheets/DiscoverCommentSheet"),
    postTip: () => import("./feed/sheets/DiscoverTipSheet"),
    postPhotos: () => import("./feed/post/DiscoverImagePreview"),
    postAuthor: () => import("./feed/sheets/AuthorPage"),
    myMoments: () => import("./feed/sheets/DiscoverMyMomentsSheet"),
    sleepSquad: () => import("./squadPage"),
    dreamBottle: () => import("./bottlePage"),
    bottleEchoes: () => import("./echoPage"),
  },
};
