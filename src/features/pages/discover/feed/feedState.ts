import { useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import type { ApiSubjectType } from "@/features/user/account/token";
import { showToast } from "@/ui/Toast";

export type FeedLoadState = "loading" | "ready" | "empty" | "error" | "offline" | "auth_required";

export interface Feed {
  posts: readonly DiscoverPost[];
  load: FeedLoadState;
  isRefreshing: boolean;
  isLoadingMore: boolean;
  /** Why the feed could not be had. */
  message: string;
  /** Where the feed goes on; null at its end. */
  nextCursor: string | null;
  subjectType: ApiSubjectType | null;
  /** The user, by whom his own posts are known. */
  subjectId: string | null;
  /** The author whose page is open, as in the post it was opened from. */
  author: DiscoverPost | null;
  /** Raised when there is something new for the card of the circle. */
  squadNews: number;
}

const START: Feed = {
  posts: [],
  load: "loading",
  isRefreshing: false,
  isLoadingMore: false,
  message: "",
  nextCursor: null,
  subjectType: null,
  subjectId: null,
  author: null,
  squadNews: 0,
};

const changes = createEmitter();
/** The feed lives as long as its screen, and nothing of it is stored. */
let feed = START;
let life = 0;
/** What is on its way to the server, by name; apart, since a long feed isn't drawn anew for it. */
let running: ReadonlySet<string> = new Set();

export const getFeed = (): Feed => feed;

export function changeFeed(change: Partial<Feed>): void {
  feed = { ...feed, ...change };
  changes.emit();
}

/** Whether the feed is read to its end: who isn't found in it has posted nothing. */
export const isFeedWhole = ({ load, nextCursor }: Feed): boolean =>
  (load === "ready" || load === "empty") && nextCursor === null;

/** Forgets the feed, with its screen or its account: what is still on its way then finds nothing to change. */
export function forgetFeed(): void {
  life += 1;
  running = new Set();
  changeFeed(START);
}

/** Answers later whether the same feed is still there. */
export function holdFeed(): () => boolean {
  const held = life;
  return () => held === life;
}

/** The part that is selected must stay the same until it changes. */
export function useFeed<T>(select: (feed: Feed) => T): T {
  const read = () => select(feed);
  return useSyncExternalStore(changes.subscribe, read, read);
}

export const isRunning = (deed: string): boolean => running.has(deed);
export function useRunning(deed: string): boolean {
  const read = () => running.has(deed);
  return useSyncExternalStore(changes.subscribe, read, read);
}

function setRunning(deeds: Iterable<string>): void {
  running = new Set(deeds);
  changes.emit();
}

export const findPost = (postId: number): DiscoverPost | undefined => feed.posts.find(({ id }) => id === postId);

export const changePost = (postId: number, change: Partial<DiscoverPost>): void =>
  changeFeed({ posts: feed.posts.map((post) => (post.id === postId ? { ...post, ...change } : post)) });

/** The user is told only while he is still there. */
export type Tell = (toast: string) => void;

/** Two presses are one deed: nothing is paid, posted or toggled twice. */
export async function once(name: string, deed: (tell: Tell) => Promise<void>): Promise<void> {
  if (running.has(name)) return;
  const isHere = holdFeed();
  setRunning([...running, name]);
  try {
    await deed((toast) => isHere() && showToast(toast));
  } finally {
    if (isHere()) setRunning([...running].filter((other) => other !== name));
  }
}
