import type { FeedComment } from "../api/types";

export type DiscoverPostType = "mood" | "checkin" | "dream" | "tip";

export interface DiscoverPost {
  /** Made of the server's id, so that it stays the same across loads. */
  id: number;
  remoteId?: string;
  authorId?: string;
  ownedByMe: boolean;
  type: DiscoverPostType;
  sleepScore?: number;
  avatarEmoji: string;
  avatarUri?: string;
  gender?: string;
  name: string;
  sleepType: string;
  bio: string;
  followers: number;
  following: number;
  /** As shown. */
  time: string;
  content: string;
  badge: string;
  badgeStyle: "checkin" | "dream" | "tip" | "";
  mood: string;
  likes: number;
  liked: boolean;
  /** Those loaded so far. */
  comments: readonly FeedComment[];
  commentCount: number;
  followed: boolean;
  /** Energy. */
  tips: number;
  images: readonly DisplayedImage[];
}

export interface DisplayedImage {
  uri: string;
}
