/*
 * Follows or unfollows the author of a post and shows the result before the server has answered.
 * Both the early showing and the final one go through one helper, which patches the post list and
 * the open author in a single change. If the server refuses, the state from before the press is
 * put back.
 */
import { toggleFollowUser } from "@/features/play/social/api/feedApi";
import type { FollowCounts } from "@/features/play/social/api/types";
import { patchAuthorFollow } from "@/features/play/social/posts/follow";
import { showToast } from "@/ui/Toast";
import { changeFeed, findPost, getFeed, once } from "./feedState";

/** All posts of an author show the same, and his page with them. */
function showFollow(authorId: string, followed: boolean, counts: FollowCounts): void {
  const { posts, author } = getFeed();
  changeFeed({
    posts: posts.map((post) => patchAuthorFollow(post, authorId, followed, counts)),
    author: author && patchAuthorFollow(author, authorId, followed, counts),
  });
}

/** Follows the post's author, or no longer. */
export async function toggleFollow(postId: number): Promise<void> {
  const { author, subjectType } = getFeed();
  const post = findPost(postId) ?? (author?.id === postId ? author : undefined);
  if (!post?.authorId || post.ownedByMe) return;
  if (subjectType !== "user") return showToast("请先登录后再关注");
  const { authorId, followers, following } = post;
  // The key names the author, so presses on two of his posts count as the same action.
  await once(`follow ${authorId}`, async (tell) => {
    const followed = !post.followed;
    showFollow(authorId, followed, { followers: Math.max(0, followers + (followed ? 1 : -1)) });
    const answer = await toggleFollowUser(authorId, followed);
    if (answer.ok && answer.data.followed === followed) return showFollow(authorId, followed, answer.data.counts);
    showFollow(authorId, post.followed, { followers, following });
    tell("关注操作失败，已恢复原状态");
  });
}
