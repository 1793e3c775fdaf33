/*
 * Calls the server's friend routes through `socialCall`. The friend list is read into typed
 * entries, while pending requests and the answers to changes are handed on without a check of
 * their contents.
 */
import { asArray, asListOf, asRecord } from "@/core/read";
import { type SocialResult, socialCall } from "./socialCall";
import type { SocialFriend } from "./types";

function readFriend(value: unknown): SocialFriend | undefined {
  const { id, nickname, username } = asRecord(value) ?? {};
  // An entry needs an id, though 0 will do and becomes "0"; missing names become empty text.
  if (id === undefined || id === null) return undefined;
  return { id: String(id), nickname: String(nickname ?? ""), username: String(username ?? "") };
}

export const fetchFriends = (): Promise<SocialResult<readonly SocialFriend[]>> =>
  socialCall({ path: "/friends", access: "any" }, ({ friends }) => asListOf(friends, readFriend));

/** Nothing shows friends yet; their answers are the server's own. */
const changeFriend = (step: "request" | "accept" | "remove") => (friendId: string) =>
  socialCall({ path: `/friends/${step}`, body: { friendId }, access: "any" }, (body) => body);
/**
 * Made by `changeFriend`, which returns the body as it came without `isDone`, so a caller has to
 * look into the data for the server's yes or no.
 */
export const requestFriend = changeFriend("request");
export const acceptFriend = changeFriend("accept");
export const removeFriend = changeFriend("remove");

export const fetchPendingRequests = (): Promise<SocialResult<readonly unknown[]>> =>
  socialCall({ path: "/friends/pending", access: "any" }, ({ requests }) => asArray(requests));
