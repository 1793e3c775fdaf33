import { asRecord } from "@/core/read";
import { textOf } from "../http";
import type { Store } from "../store";
import { readDomain } from "../sync";
import type { User } from "../users";

export interface Person {
  nickname: string;
  /** An emoji, or a picture's address. */
  avatar: string;
  sleepType: string;
  gender?: string;
  bio?: string;
}

/** Invented people, so that nobody finds the community empty. Their pictures are painted when they are asked for. */
export const STRANGERS: Readonly<Record<string, Person>> = {
  "stranger-1": {
    nickname: "晚风与茶",
    avatar: "/uploads/stranger-1.png",
    sleepType: "浅睡易醒型",
    bio: "在学着慢一点睡着",
  },
  "stranger-2": { nickname: "小满", avatar: "🌾", sleepType: "入睡困难型" },
  "stranger-3": { nickname: "海边的灯", avatar: "/uploads/stranger-3.png", sleepType: "早醒型", bio: "四点钟看海的人" },
};

/** Whether the invented people take part; a test can send them away. */
export const areStrangersThere = (store: Store): boolean => store.get("strangers", "away") !== true;
export const strangerIds = (store: Store): string[] => (areStrangersThere(store) ? Object.keys(STRANGERS) : []);

/** Others load only pictures that lie here: any other address could count who looks at them. */
export const sharedPicture = (address: unknown): string | undefined =>
  /^\/uploads\/[\w.-]+$/.exec(textOf(address))?.[0];

export function personOf(store: Store, id: string): Person {
  const stranger = STRANGERS[id];
  if (stranger) return stranger;
  const profile = asRecord(readDomain(store, "user", id, "profile")?.data);
  return {
    nickname: textOf(profile?.nickname) || store.get<User>("user", id)?.nickname || `用户${id.slice(-4)}`,
    avatar: sharedPicture(profile?.avatarUri) ?? (textOf(profile?.avatar) || "🌙"),
    sleepType: textOf(profile?.sleepType),
    gender: textOf(profile?.gender) || undefined,
    bio: textOf(profile?.bio) || undefined,
  };
}

export const isPicture = (avatar: string): boolean => avatar.startsWith("/");

const keyOf = (user: string, other: string) => `${user}:${other}`;
export const isFollowing = (store: Store, user: string, other: string): boolean =>
  store.get("follow", keyOf(user, other)) === true;
export const followedBy = (store: Store, user: string): string[] =>
  store.list("follow", `${user}:`).map(({ key }) => key.slice(user.length + 1));

/** The user's friends: those who follow him as he follows them. */
export const friendsOf = (store: Store, user: string): string[] =>
  followedBy(store, user).filter((id) => isFollowing(store, id, user));

export function toggleFollow(store: Store, user: string, other: string): boolean {
  const isNew = !isFollowing(store, user, other);
  if (isNew) store.set("follow", keyOf(user, other), true);
  else store.remove("follow", keyOf(user, other));
  return isNew;
}

export const followCounts = (store: Store, id: string) => ({
  followers: store.list("follow").filter(({ key }) => key.endsWith(`:${id}`)).length,
  following: followedBy(store, id).length,
});
