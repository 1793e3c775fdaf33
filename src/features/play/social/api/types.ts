import type { JsonRecord } from "@/core/read";

/** Two names for each field are in use; `adaptRemotePost` reads them. */
export type FeedPost = JsonRecord;

export interface FeedPage {
  posts: readonly FeedPost[];
  /** Passed back unread; null at the end of the feed. */
  nextCursor: string | null;
}

export type ServerPostType = "milestone" | "check_in" | "dream_share" | "achievement";

/** A post as the publisher sends it. */
export interface PostContent {
  text: string;
  mood: string | null;
  sleepScore?: number;
  /** As typed. */
  sleepDuration: string;
  nightDate?: string;
  /** References that `uploadSocialImages` answered. */
  images: readonly string[];
  badge: string;
}

export interface FeedComment {
  name: string;
  text: string;
}

/** Undefined where the server named none. */
export interface FollowCounts {
  followers?: number;
  following?: number;
}

export interface SocialBottle {
  id: string;
  senderId: string;
  content: string;
  moodTags: readonly string[];
  bottleType: string;
  recipientId?: string;
  status: string;
  pickedBy?: string;
  pickedAt?: string;
  createdAt: string;
  replyCount?: number;
}

export interface SentBottle {
  id: string;
  content: string;
}

export interface BottleReply {
  id: string;
  content: string;
  /** ISO; absent when the server gave none. */
  createdAt?: string;
}

export interface SocialFriend {
  id: string;
  nickname: string;
  username: string;
}
