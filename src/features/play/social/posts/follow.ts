/*
 * Keeps a shown post in step with following its author: `followCountsFromToggle` reads the
 * server's counts, and `patchAuthorFollow` prefers them to its own reckoning.
 */
import { asNumber, type JsonRecord } from "@/core/read";
import type { FollowCounts } from "../api/types";
import type { DiscoverPost } from "./types";

/** The post for a new state of following its author; without counts one more or less than it shows. */
export function patchAuthorFollow<T extends Pick<DiscoverPost, "authorId" | "followed" | "followers" | "following">>(
  post: T,
  authorId: string,
  followed: boolean,
  counts: FollowCounts = {},
): T {
  if (post.authorId !== authorId) return post;
  // 1, 0 or -1: repeating the same state changes nothing, so 1 follower stays 1.
  const change = Number(followed) - Number(post.followed);
  return {
    ...post,
    followed,
    followers: counts.followers ?? Math.max(0, post.followers + change),
    following: counts.following ?? post.following,
  };
}

/**
 * Leaves out a count that isn't a number, so that the patch falls back on the post's own.
 */
export function followCountsFromToggle(answer: JsonRecord): FollowCounts {
  const followers = asNumber(answer.followers ?? answer.follower_count);
  const following = asNumber(answer.following ?? answer.following_count);
  return { ...(followers !== undefined && { followers }), ...(following !== undefined && { following }) };
}
