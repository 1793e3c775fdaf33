import { asArray, asFlag, asListOf, asRecord, asText } from "@/core/read";
import type { ApiUserSession } from "@/features/user/account/captures";
import { getApiSubjectId } from "@/features/user/account/session";
import { loadUserProfile } from "@/features/user/profile/profileStore";
import { followCountsFromToggle } from "../posts/follow";
import { taskDone } from "./energyTasks";
import { sendOnce } from "./sendOnce";
import { isDone, type SocialResult, socialCall } from "./socialCall";
import type { FeedComment, FeedPage, FeedPost, FollowCounts, PostContent, ServerPostType } from "./types";

const PAGE = 20;
const COMMENTS = 50;
const MOST_COMMENTS = 100;

const post = (postId: string, action: string) => `/feed/${encodeURIComponent(postId)}/${action}`;

/** One page, the newest posts first: the user's own, those of people he follows and of his squad. */
export function fetchFeed(cursor?: string | null, limit = PAGE): Promise<SocialResult<FeedPage>> {
  const from = cursor ? `cursor=${encodeURIComponent(cursor)}&` : "";
  return socialCall({ path: `/feed?${from}limit=${limit}`, access: "user" }, ({ posts, nextCursor }) => {
    const page = asListOf(posts, asRecord);
    return page && { posts: page, nextCursor: asText(nextCursor) || null };
  });
}

/** The user's own post of these words, when it has arrived. */
async function findPost(
  type: ServerPostType,
  text: string,
  since: number,
): Promise<SocialResult<FeedPost | undefined>> {
  const [page, me] = await Promise.all([fetchFeed(), getApiSubjectId()]);
  const isIt = (post: FeedPost) =>
    (post.userId ?? post.user_id) === me &&
    post.type === type &&
    asRecord(post.contentJson ?? post.content_json)?.text === text &&
    Date.parse(String(post.createdAt ?? post.created_at)) >= since;
  return page.ok ? { ok: true, data: page.data.posts.find(isIt) } : page;
}

/** With a session it goes out under no other: photos take their time, and the phone may change hands meanwhile. */
export async function createFeedPost(
  type: ServerPostType,
  content: PostContent,
  session?: ApiUserSession,
): Promise<SocialResult<FeedPost>> {
  const send = () =>
    socialCall(
      { path: "/feed", body: { type, content }, access: "user", session },
      (body) => isDone(body) && asRecord(body.post),
    );
  const answer = await sendOnce(`${type} ${content.text}`, send, (since) => findPost(type, content.text, since));
  if (answer.ok) taskDone("post_feed");
  return answer;
}

/** Answers whether the user likes the post now. */
export async function toggleLikePost(postId: string): Promise<SocialResult<boolean>> {
  const answer = await socialCall(
    { path: post(postId, "like"), method: "POST", access: "user" },
    (body) => isDone(body) && asFlag(body.liked),
  );
  if (answer.ok && answer.data) taskDone("like_feed");
  return answer;
}

/** In the server's order. */
export function fetchFeedComments(postId: string, limit = COMMENTS): Promise<SocialResult<readonly FeedComment[]>> {
  const most = Math.min(MOST_COMMENTS, Math.max(1, limit));
  return socialCall({ path: `${post(postId, "comments")}?limit=${most}`, access: "user" }, ({ comments }) =>
    asArray(comments)?.map(readComment),
  );
}

function readComment(value: unknown): FeedComment {
  const { authorNickname, author_nickname, authorName, author_name, content } = asRecord(value) ?? {};
  return {
    name: String(authorNickname ?? author_nickname ?? authorName ?? author_name ?? "zu用户"),
    text: asText(content) ?? "",
  };
}

export function createFeedComment(postId: string, content: string): Promise<SocialResult<true>> {
  const send = () => socialCall({ path: post(postId, "comments"), body: { content }, access: "user" }, isDone);
  return sendOnce(`${postId} ${content}`, send, async () => {
    const [comments, { nickname }] = await Promise.all([fetchFeedComments(postId, MOST_COMMENTS), loadUserProfile()]);
    if (!comments.ok) return comments;
    const hasArrived = comments.data.some(({ name, text }) => name === nickname && text === content);
    return { ok: true, data: hasArrived || undefined };
  });
}

/** Whether the user follows the author now, and the author's counts as far as the server named them. */
export const toggleFollowUser = (userId: string): Promise<SocialResult<{ followed: boolean; counts: FollowCounts }>> =>
  socialCall({ path: `/feed/users/${encodeURIComponent(userId)}/follow`, method: "POST", access: "user" }, (body) => {
    const followed = isDone(body) && asFlag(body.followed);
    return followed === undefined ? undefined : { followed, counts: followCountsFromToggle(body) };
  });

/** The same key for each try of one tip: the server books it once. */
export const tipFeedPost = (
  postId: string,
  amount: number,
  idempotencyKey: string,
): Promise<SocialResult<{ isDuplicate: boolean }>> =>
  socialCall(
    { path: post(postId, "tips"), body: { amount, idempotency_key: idempotencyKey }, access: "user" },
    (body) => isDone(body) && { isDuplicate: body.duplicate === true },
  );

export const reportFeedPost = (
  postId: string,
  reason: "spam" | "inappropriate",
  details?: string,
): Promise<SocialResult<{ isDuplicate: boolean }>> =>
  socialCall(
    { path: post(postId, "reports"), body: { reason, details }, access: "user" },
    (body) => isDone(body) && { isDuplicate: body.duplicate === true },
  );
