/*
 * Turns a post as the server sends it into the flat `DiscoverPost` that views show.
 * `adaptRemotePost` first unpacks the content, which may be a JSON string or an object, then reads
 * fields under camelCase or snake_case names and fills gaps with defaults. The small readers above
 * it turn missing values into an empty text, a zero or "刚刚", so a sparse post still gives a whole
 * one.
 */
import { hash31 } from "@/core/hash";
import { asNumeric, asRecord, asText, parseJson } from "@/core/read";
import type { UserProfile } from "@/features/user/profile/types";
import type { FeedPost } from "../api/types";
import { resolveFeedImages } from "./imageReferences";
import type { DiscoverPost, DiscoverPostType } from "./types";

/**
 * Keyed by `unknown` so that whatever the server sends can be looked up unchecked; a type without
 * an entry becomes "mood".
 */
const TYPES: ReadonlyMap<unknown, DiscoverPostType> = new Map([
  ["check_in", "checkin"],
  ["dream_share", "dream"],
  ["achievement", "tip"],
]);

/** More than one says nothing, and hundreds would push all other posts away. */
const EMPTY_LINES = /\n(?:[^\S\n]*\n){2,}/g;

const textOf = (value: unknown) => (value === undefined || value === null ? "" : String(value));
const countOf = (value: unknown) => asNumeric(value) ?? 0;

const shortDate = new Intl.DateTimeFormat("zh-CN", { month: "short", day: "numeric" });
/**
 * A missing date becomes "", which parses to NaN and so reads "刚刚"; the day shown is that of the
 * device's time zone.
 */
function timeText(created: unknown): string {
  const at = Date.parse(textOf(created));
  return Number.isNaN(at) ? "刚刚" : shortDate.format(at);
}

type OwnProfile = Pick<UserProfile, "avatar" | "avatarUri" | "gender" | "nickname" | "sleepType" | "bio">;

/** `own` for the user's own posts alone. */
export function adaptRemotePost(post: FeedPost, own?: OwnProfile): DiscoverPost {
  const sent = post.contentJson ?? post.content_json;
  const content = asRecord(typeof sent === "string" ? parseJson(sent) : sent) ?? {};
  const remoteId = post.id ? String(post.id) : undefined;
  // `||` turns an empty text into undefined, yet a numeric 0 stays as "0".
  const authorId = textOf(post.userId ?? post.user_id) || undefined;
  const type = TYPES.get(post.type) ?? "mood";
  const authorName = textOf(post.authorNickname ?? post.author_nickname ?? post.authorName ?? post.author_name);
  const avatarUri = own?.avatarUri ?? asText(post.authorAvatar ?? post.author_avatar);
  // `| 0` brings the hash into signed 32 bits before the sign is dropped: "abc" gives 96354.
  // Without a server id the hash is 0, and the clock serves instead.
  return {
    id: Math.abs(hash31(remoteId ?? "") | 0) || Date.now(),
    remoteId,
    authorId,
    ownedByMe: own !== undefined,
    type,
    sleepScore: asNumeric(content.sleepScore),
    avatarEmoji: own?.avatar || "🌙",
    avatarUri: avatarUri || undefined,
    gender: own?.gender,
    name: own?.nickname || authorName || (authorId ? `用户${authorId.slice(-4)}` : "真实用户"),
    sleepType: own?.sleepType || textOf(post.authorSleepType ?? post.author_sleep_type) || "真实用户",
    bio: own?.bio ?? "",
    followers: countOf(post.followerCount ?? post.follower_count ?? post.followers),
    following: countOf(post.followingCount ?? post.following_count ?? post.following),
    time: timeText(post.createdAt ?? post.created_at),
    content: textOf(content.text ?? content.content).replace(EMPTY_LINES, "\n\n"),
    badge: textOf(content.badge),
    badgeStyle: type === "mood" ? "" : type,
    mood: textOf(content.mood) || (own ? "energetic" : "平静"),
    likes: countOf(post.likeCount ?? post.like_count),
    liked: (post.likedByMe ?? post.liked_by_me) === true,
    comments: [],
    commentCount: countOf(post.commentCount ?? post.comment_count),
    followed: (post.followedByMe ?? post.followed_by_me) === true,
    tips: countOf(post.tipAmount ?? post.tip_amount),
    images: resolveFeedImages(content.images),
  };
}
