import { toggleLikePost } from "@/features/play/social/api/feedApi";
import { changePost, findPost, once } from "./feedState";

function showLike(postId: number, liked: boolean): void {
  const post = findPost(postId);
  if (!post || post.liked === liked) return;
  changePost(postId, { liked, likes: Math.max(0, post.likes + (liked ? 1 : -1)) });
}

/** A like is shown at once, and taken back when the server doesn't say the same. */
export const toggleLike = (postId: number): Promise<void> =>
  once(`like ${postId}`, async (tell) => {
    const post = findPost(postId);
    if (!post) return;
    const liked = !post.liked;
    showLike(postId, liked);
    if (!post.remoteId) return;
    const answer = await toggleLikePost(post.remoteId, liked);
    // The feed may have been read again meanwhile, from before the press.
    if (answer.ok && answer.data === liked) return showLike(postId, liked);
    changePost(postId, { liked: post.liked, likes: post.likes });
    tell("点赞失败，已恢复原状态");
  });
