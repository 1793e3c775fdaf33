import { asArray, asFlag, asListOf, asRecord, asText, parseJson } from "@/core/read";
import type { ApiUserSession } from "@/features/user/account/captures";
import { defaultProfile, loadUserProfile } from "@/features/user/profile/profileStore";
import { followCountsFromToggle } from "../posts/follow";
import { taskDone } from "./energyTasks";
import { sendOnce } from "./sendOnce";
import { readServerTime } from "./serverTime";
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
    page?.forEach(readServerTime);
    return page && { posts: page, nextCursor: asText(nextCursor) || null };
  });
}

/** So far back a post is looked for: a busy circle fills several pages in a night. */
const MOST_PAGES = 10;

/** The user's own post of these words, when it has arrived. */
async function findPost(
  type: unknown,
  text: unknown,
  after: number,
  me: string,
): Promise<SocialResult<FeedPost | undefined>> {
  function isIt(post: FeedPost): boolean {
    const sent = post.contentJson ?? post.content_json;
    const content = asRecord(typeof sent === "string" ? parseJson(sent) : sent);
    const isMine = String(post.userId ?? post.user_id) === me;
    return isMine && post.type === type && content?.text === text && readServerTime(post) > after;
  }
  let cursor: string | null = null;
  for (let pages = 0; pages < MOST_PAGES; pages++) {
    const page = await fetchFeed(cursor);
    if (!page.ok) return page;
    const { posts, nextCursor } = page.data;
    const found = posts.find(isIt);
    if (found || !nextCursor || posts.some((post) => readServerTime(post) <= after)) return { ok: true, data: found };
    cursor = nextCursor;
  }
  return { ok: true, data: undefined };
}

/**
 * Publishes a post. With a session it goes out under no other: photos take their time, and the phone may change hands
 * meanwhile. A draft is posted once, whatever its user has changed since the first try: see `earlierOf`.
 */
export async function createFeedPost(
  type: ServerPostType,
  content: PostContent,
  session?: ApiUserSession,
  draftId = "",
): Promise<SocialResult<FeedPost>> {
  const answer = await sendOnce<FeedPost>({
    what: `post:${draftId}`,
    said: JSON.stringify({ type, content }),
    session,
    send: (key, user) =>
      socialCall(
        { path: "/feed", body: { type, content }, access: "user", session: user, key },
        (body) => isDone(body) && asRecord(body.post),
      ),
    find(said, after, { userId }) {
      const earlier = asRecord(parseJson(said));
      return findPost(earlier?.type, asRecord(earlier?.content)?.text, after, userId);
    },
  });
  if (answer.ok) {
    readServerTime(answer.data);
    taskDone("post_feed");
  }
  return answer;
}

/** The server knows only a turn: one whose answer was lost, or that another phone has made, is turned twice. */
async function turnTo<T>(
  isMeant: (state: T) => boolean,
  turn: () => Promise<SocialResult<T>>,
): Promise<SocialResult<T>> {
  const answer = await turn();
  return answer.ok && !isMeant(answer.data) ? turn() : answer;
}

/** Answers whether the user likes the post now. */
export async function toggleLikePost(postId: string, liked: boolean): Promise<SocialResult<boolean>> {
  const answer = await turnTo(
    (isLiked) => isLiked === liked,
    () =>
      socialCall(
        { path: post(postId, "like"), method: "POST", access: "user" },
        (body) => isDone(body) && asFlag(body.liked),
      ),
  );
  if (answer.ok && answer.data) taskDone("like_feed");
  return answer;
}

const readComments = <T>(postId: string, limit: number, read: (value: unknown) => T): Promise<SocialResult<T[]>> =>
  socialCall({ path: `${post(postId, "comments")}?limit=${limit}`, access: "user" }, ({ comments }) =>
    asArray(comments)?.map(read),
  );

/** In the server's order. */
export const fetchFeedComments = (postId: string, limit = COMMENTS): Promise<SocialResult<readonly FeedComment[]>> =>
  readComments(postId, Math.min(MOST_COMMENTS, Math.max(1, limit)), readComment);

function readComment(value: unknown): FeedComment {
  readServerTime(asRecord(value));
  const { authorNickname, author_nickname, authorName, author_name, content } = asRecord(value) ?? {};
  return {
    name: String(authorNickname ?? author_nickname ?? authorName ?? author_name ?? "zu用户"),
    text: asText(content) ?? "",
  };
}

/** Writes a comment; answers all comments when an earlier try has brought it there. */
export function createFeedComment(
  postId: string,
  content: string,
): Promise<SocialResult<readonly FeedComment[] | true>> {
  return sendOnce<readonly FeedComment[] | true>({
    what: `comment:${postId}`,
    said: content,
    send: (key, session) =>
      socialCall({ path: post(postId, "comments"), body: { content }, access: "user", session, key }, isDone),
    async find(said, after) {
      const [answer, { nickname }] = await Promise.all([
        readComments(postId, MOST_COMMENTS, (value) => ({
          ...readComment(value),
          at: readServerTime(asRecord(value)),
        })),
        loadUserProfile(),
      ]);
      if (!answer.ok) return answer;
      // Only the server knows what it calls somebody without a name. His very words again are safe by their key.
      const isNamed = nickname !== defaultProfile.nickname || said === content;
      // Many are called the same, and say the same at night.
      const isIt = ({ name, text, at }: FeedComment & { at: number }) =>
        text === said && at > after && (name === nickname || !isNamed);
      const hasArrived = answer.data.some(isIt);
      return { ok: true, data: hasArrived ? answer.data.map(({ name, text }) => ({ name, text })) : undefined };
    },
  });
}

interface Followed {
  followed: boolean;
  counts: FollowCounts;
}

/** Whether the user follows the author now, and the author's counts as far as the server named them. */
export const toggleFollowUser = (userId: string, followed: boolean): Promise<SocialResult<Followed>> =>
  turnTo<Followed>(
    (state) => state.followed === followed,
    () =>
      socialCall(
        { path: `/feed/users/${encodeURIComponent(userId)}/follow`, method: "POST", access: "user" },
        (body) => {
          const isFollowed = isDone(body) && asFlag(body.followed);
          return isFollowed === undefined ? undefined : { followed: isFollowed, counts: followCountsFromToggle(body) };
        },
      ),
  );

/** The same key for each try of one tip: the server books it once. */
export const tipFeedPost = (
  postId: string,
  amount: number,
  idempotencyKey: string,
  session?: ApiUserSession,
): Promise<SocialResult<{ isDuplicate: boolean }>> =>
  socialCall(
    { path: post(postId, "tips"), body: { amount, idempotency_key: idempotencyKey }, access: "user", session },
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
