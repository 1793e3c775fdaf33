/*
 * Serves the community feed: posts with their likes, comments, tips and reports, and the following
 * of people. Each handler finds its post through postOf, and show gathers the counts from the
 * store anew for every viewer, so no totals are kept on the post itself. Likes, comments and
 * reports have keys that begin with the post's id, while tips are keyed by the giver and name
 * their post in the value. What a user sees is limited to his circle: himself, those he follows,
 * his squad mates and the invented strangers.
 */
import { asNumber, asOneOf, asRecord } from "@/core/read";
import { debit } from "@/features/user/energy/energyRules";
import { serverNow } from "../clock";
import { moveEnergy, once, readEnergy, userOf } from "../energy";
import { type Answer, type Call, refuse, route, textOf } from "../http";
import type { Store } from "../store";
import type { User } from "../users";
import {
  followCounts,
  followedBy,
  isFollowing,
  isPicture,
  personOf,
  STRANGERS,
  strangerIds,
  toggleFollow,
} from "./people";
import { ownPictures } from "./pictures";
import { allPosts, type Comment, keyAt, letStrangersWrite, type Post, savePost } from "./posts";
import { countPost, squadMates } from "./squads";

interface Tip {
  postId: string;
  amount: number;
}

const TYPES = ["milestone", "check_in", "dream_share", "achievement"];
const LONGEST_TEXT = 5000;

/**
 * A missing, unreadable or zero limit gives the standard, and the rest is rounded down and held
 * between 1 and most. With 20 and 50, "abc" gives 20, "-5" gives 1, "7.9" gives 7 and "500" gives
 * 50.
 */
const limitOf = ({ query }: Call, standard: number, most: number) =>
  Math.min(most, Math.max(1, Math.floor(Number(query.get("limit"))) || standard));

/** Everybody whose posts the user sees. */
const circleOf = (store: Store, user: string) =>
  new Set([user, ...followedBy(store, user), ...squadMates(store, user), ...strangerIds(store)]);

function show(store: Store, user: string, post: Post) {
  const { id, userId, type, createdAt, content } = post;
  const { nickname, avatar, sleepType } = personOf(store, userId);
  const { followers, following } = followCounts(store, userId);
  // The key of a tip doesn't hold the post's id, so all tips are searched by value.
  const tips = store.list<Tip>("tip").filter(({ value }) => value.postId === id);
  return {
    id,
    userId,
    authorNickname: nickname,
    authorAvatar: isPicture(avatar) ? avatar : null,
    authorSleepType: sleepType || null,
    followerCount: followers,
    followingCount: following,
    type,
    createdAt,
    contentJson: content,
    likeCount: store.list("like", `${id}:`).length,
    likedByMe: store.get("like", `${id}:${user}`) === true,
    commentCount: store.list("comment", `${id}:`).length,
    followedByMe: isFollowing(store, user, userId),
    tipAmount: tips.reduce((sum, { value }) => sum + value.amount, 0),
  };
}

function listFeed(call: Call): Answer {
  const { store, query } = call;
  const user = userOf(call);
  // Runs before the posts are read, so that what the strangers write now is on this page.
  letStrangersWrite(store);
  const [cursor, limit, circle] = [query.get("cursor"), limitOf(call, 20, 50), circleOf(store, user)];
  // The cursor is the id of the last post already shown, and only smaller ids follow. This needs
  // allPosts to give the posts with falling ids; in another order pages would skip or repeat some.
  const posts = allPosts(store).filter(({ id, userId }) => circle.has(userId) && (!cursor || id < cursor));
  const page = posts.slice(0, limit);
  // With a limit of 20, a 21st post makes the 20th one's id the next cursor; exactly 20 posts give
  // null, which ends the paging.
  const nextCursor = posts.length > limit ? page.at(-1)?.id : null;
  return { json: { posts: page.map((post) => show(store, user, post)), nextCursor } };
}

function publish(call: Call): Answer {
  const { store, body } = call;
  const user = userOf(call);
  // Content that is no record becomes an empty one and is then refused for its missing text.
  const sent = asRecord(body.content) ?? {};
  const text = textOf(sent.text).trim();
  const type = asOneOf(body.type, TYPES);
  if (!type || !text || text.length > LONGEST_TEXT) return refuse(400, "invalid_post");
  // The other fields are kept as sent. Text and images stand after the spread so that the trimmed
  // text and the user's own pictures replace what was sent.
  const content = { ...sent, text, images: ownPictures(store, user, sent.images) };
  const post = savePost(store, { userId: user, type, content });
  // A shared night counts by its own call.
  if (!sent.nightDate) countPost(store, user, text);
  return { json: { ok: true, post: show(store, user, post) } };
}

const postOf = ({ store, params: [id = ""] }: Call) => store.get<Post>("post", decodeURIComponent(id));
/**
 * One answer object shared by the handlers, so none of them may change it.
 */
const MISSING = refuse(404, "post_not_found");

function like(call: Call): Answer {
  const [{ store }, post] = [call, postOf(call)];
  if (!post) return MISSING;
  const key = `${post.id}:${userOf(call)}`;
  // Each call turns the like over. An unliked post loses its key instead of getting false, because
  // show counts the keys.
  const liked = !store.get("like", key);
  if (liked) store.set("like", key, true);
  else store.remove("like", key);
  return { json: { ok: true, liked } };
}

function listComments(call: Call): Answer {
  const [{ store }, post] = [call, postOf(call)];
  if (!post) return MISSING;
  // Names are looked up at reading time, so an old comment shows its writer's present nickname.
  const comments = store.list<Comment>("comment", `${post.id}:`).map(({ value }) => ({
    authorNickname: personOf(store, value.userId).nickname,
    content: value.content,
    createdAt: value.createdAt,
  }));
  return { json: { comments: comments.slice(0, limitOf(call, 50, 100)) } };
}

/**
 * Checks neither the post nor the text; the comment handler does so before it calls this.
 */
export function saveComment(store: Store, postId: string, userId: string, content: string): void {
  const now = serverNow(store);
  const comment: Comment = { userId, content, createdAt: new Date(now).toISOString() };
  store.set("comment", `${postId}:${keyAt(now)}`, comment);
}

function comment(call: Call): Answer {
  const [post, content] = [postOf(call), textOf(call.body.content).trim()];
  if (!post) return MISSING;
  if (!content) return refuse(400, "empty_comment");
  saveComment(call.store, post.id, userOf(call), content);
  return { json: { ok: true } };
}

function follow(call: Call): Answer {
  const [{ store }, user, other] = [call, userOf(call), decodeURIComponent(call.params[0] ?? "")];
  if (other === user) return refuse(400, "cannot_follow_yourself");
  // The invented people are looked up first because they need no user record to be followed.
  if (!STRANGERS[other] && !store.get<User>("user", other)) return refuse(404, "user_not_found");
  // toggleFollow runs before followCounts within the object, so the counts include this change.
  return { json: { ok: true, followed: toggleFollow(store, user, other), ...followCounts(store, other) } };
}

/** Books a tip, once for each key. */
function tip(call: Call): Answer {
  const [{ store, body }, user, post] = [call, userOf(call), postOf(call)];
  if (!post) return MISSING;
  const key = `${user}:${textOf(body.idempotency_key)}`;
  // A known key is answered before amount and balance are checked, so a repeated tip succeeds even
  // when the first one used up the energy.
  if (store.get("tip", key)) return { json: { ok: true, duplicate: true } };
  const amount = asNumber(body.amount) ?? 0;
  if (!Number.isInteger(amount) || amount <= 0) return refuse(400, "invalid_amount");
  if (post.userId === user) return refuse(409, "own_post");
  // Nothing is booked unless the energy suffices; the tip is recorded under its key after the
  // energy has moved.
  const rest = debit(readEnergy(store, user), amount);
  if (!rest) return refuse(409, "not_enough_energy");
  moveEnergy(store, user, rest, { type: "spend", amount, description: "打赏动态" });
  store.set("tip", key, { postId: post.id, amount } satisfies Tip);
  return { json: { ok: true, duplicate: false } };
}

function report(call: Call): Answer {
  const [{ store, body }, post] = [call, postOf(call)];
  if (!post) return MISSING;
  const key = `${post.id}:${userOf(call)}`;
  // The first report of a user on a post stays; a later one is acknowledged, but its reason and
  // details are dropped.
  const duplicate = store.get("report", key) !== undefined;
  if (!duplicate) store.set("report", key, { reason: textOf(body.reason), details: textOf(body.details) });
  return { json: { ok: true, duplicate } };
}

export const feedRoutes = [
  route("GET", "/social/feed", "user", listFeed),
  route("POST", "/social/feed", "user", once(publish)),
  route("POST", "/social/feed/users/([^/]+)/follow", "user", once(follow)),
  route("POST", "/social/feed/([^/]+)/like", "user", once(like)),
  route("GET", "/social/feed/([^/]+)/comments", "user", listComments),
  route("POST", "/social/feed/([^/]+)/comments", "user", once(comment)),
  route("POST", "/social/feed/([^/]+)/tips", "user", tip),
  route("POST", "/social/feed/([^/]+)/reports", "user", report),
];
