/*
 * Turns a row of the circle's leaderboard into the post shape that the author sheet reads, so that
 * sheet can show a member without a post of his. faceOf settles picture against emoji and
 * toProfile fills in the rest.
 */
import { hash31 } from "@/core/hash";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import type { SquadLeaderboardEntry } from "@/features/play/social/squad/types";

const EMOJI = "🌟";
/**
 * The avatar field may hold either an emoji or an address; a start of "http", "/" or "file:" marks
 * the address.
 */
const isPicture = (avatar: string) => /^(?:http|\/|file:)/.test(avatar);

/**
 * A non-empty avatarUrl wins, then an avatar that is itself an address. The emoji is filled in
 * either way: "🌙" stays "🌙", while "/a.png" or an empty avatar gives "🌟", so an address is never
 * printed as text.
 */
export const faceOf = ({ avatar, avatarUrl }: Pick<SquadLeaderboardEntry, "avatar" | "avatarUrl">) => ({
  avatarUri: avatarUrl || (isPicture(avatar) ? avatar : undefined),
  avatarEmoji: isPicture(avatar) ? EMOJI : avatar || EMOJI,
});

/** A member as the sheet of an author shows him. */
export const toProfile = (row: SquadLeaderboardEntry, sleepType: string): DiscoverPost => ({
  id: hash31(row.id) || 1,
  authorId: row.id,
  ownedByMe: row.isMe,
  type: "mood",
  ...faceOf(row),
  gender: row.gender ?? "secret",
  name: row.alias,
  sleepType: row.sleepType || sleepType,
  bio: row.bio ?? "",
  ...{ followers: row.followers, following: row.following, followed: row.followed },
  ...{ time: "", content: "", badge: "", badgeStyle: "", mood: "" },
  ...{ likes: 0, liked: false, comments: [], commentCount: 0, tips: 0, images: [] },
});
