/*
 * Reads the feed page by page into the shared feed state. A load marks itself as running, waits
 * for the kind of account, then for the page and the user's id, and checks after each wait that it
 * is still the newest before it writes. Every ending that does write also clears both progress
 * flags.
 */
import { fetchFeed } from "@/features/play/social/api/feedApi";
import { isOffline } from "@/features/play/social/api/socialCall";
import type { FeedPost } from "@/features/play/social/api/types";
import { adaptRemotePost } from "@/features/play/social/posts/discoverPost";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { getApiSubjectId, getApiSubjectType } from "@/features/user/account/session";
import { userProfile } from "@/features/user/profile/profileStore";
import { showToast } from "@/ui/Toast";
import { changeFeed, type Feed, getFeed, holdFeed } from "./feedState";

/** "initial" and "refresh" read from the first page, "more" the next one. */
export type LoadMode = "initial" | "refresh" | "more";

const OFFLINE = { load: "offline", message: "当前网络不可用，连接网络后下拉刷新。" } as const;
const FAILED = { load: "error", message: "动态加载失败，请稍后重试。" } as const;
/**
 * Whoever isn't signed in as a user sees no posts, and the cursor goes with them.
 */
const EMPTIED = { load: "auth_required", posts: [], nextCursor: null } as const;
const DONE = { isRefreshing: false, isLoadingMore: false };

/** Comments that were read already stay with their post. */
function toPost(sent: FeedPost, subjectId: Feed["subjectId"], known: ReadonlyMap<unknown, DiscoverPost>): DiscoverPost {
  // The id may come under either name and as a number, so it is compared as text.
  const isOwn = subjectId !== null && String(sent.userId ?? sent.user_id) === subjectId;
  const post = adaptRemotePost(sent, isOwn ? userProfile.get() : undefined);
  return { ...post, comments: (post.remoteId && known.get(post.remoteId)?.comments) || post.comments };
}

/**
 * Counts the loads started; a load whose number is no longer the highest has been overtaken.
 */
let loads = 0;

/** An older load that is overtaken changes nothing any more: the newest one ends for both. */
export async function loadFeed(mode: LoadMode = "initial"): Promise<void> {
  const isMore = mode === "more";
  loads += 1;
  const [mine, isHere] = [loads, holdFeed()];
  const isCurrent = () => mine === loads && isHere();
  if (mode === "initial") changeFeed({ load: "loading" });
  else changeFeed(isMore ? { isLoadingMore: true } : { isRefreshing: true });

  const subjectType = await getApiSubjectType();
  if (!isCurrent()) return;
  if (subjectType !== "user") {
    // Spreading false adds nothing, so "more" leaves the posts and load state alone.
    return changeFeed({ subjectType, ...(!isMore && EMPTIED), ...DONE });
  }
  const [page, subjectId] = await Promise.all([fetchFeed(isMore ? getFeed().nextCursor : null), getApiSubjectId()]);
  if (!isCurrent()) return;
  if (!page.ok) {
    // What the user has read stays, and so does the button that he has pressed at its end.
    if (isMore) showToast(isOffline(page) ? "网络不可用，连上网再加载" : "没有加载出来，请稍后再试");
    return changeFeed({ subjectType, ...(!isMore && (isOffline(page) ? OFFLINE : FAILED)), ...DONE });
  }
  // Taken after the wait, so that comments read meanwhile are kept. Posts without a remoteId share
  // one key here, which is why lookups test the remoteId first.
  const known = new Map(getFeed().posts.map((post) => [post.remoteId, post]));
  const posts = page.data.posts.map((post) => toPost(post, subjectId, known));
  // Pages can overlap when posts are added between two reads; a post already listed isn't appended
  // twice.
  const isNew = ({ remoteId }: DiscoverPost) => !remoteId || !known.has(remoteId);
  changeFeed({
    posts: isMore ? [...getFeed().posts, ...posts.filter(isNew)] : posts,
    load: isMore || posts.length ? "ready" : "empty",
    message: "",
    nextCursor: page.data.nextCursor,
    subjectType,
    subjectId,
    ...DONE,
  });
}
