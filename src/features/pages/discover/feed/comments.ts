import { createFeedComment, fetchFeedComments } from "@/features/play/social/api/feedApi";
import { earlierOf } from "@/features/play/social/api/sendOnce";
import { userProfile } from "@/features/user/profile/profileStore";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { askSecondEar, holdsForHelp } from "./ear";
import { changePost, findPost, getFeed, isRunning, once } from "./feedState";

const NOT_SENT = "评论发送失败，请重试";

/** What could not be had leaves the post as it was. */
async function readComments(postId: number): Promise<void> {
  const post = findPost(postId);
  if (!post?.remoteId) return;
  const answer = await fetchFeedComments(post.remoteId);
  if (!answer.ok) return;
  // An answer from before the user's own comment doesn't know that one.
  if (findPost(postId)?.comments !== post.comments) return readComments(postId);
  changePost(postId, { comments: answer.data, commentCount: answer.data.length });
}

export const loadComments = (postId: number): Promise<void> => once(`comments ${postId}`, () => readComments(postId));

export function openComments(postId: number): void {
  openPage("postComments", { postId });
  void loadComments(postId);
}

/** Some of them could not be had. */
function lacksComments(postId: number): boolean {
  const { comments = [], commentCount = 0 } = findPost(postId) ?? {};
  return comments.length < commentCount;
}

/** Answers whether it stands there now. */
export async function submitComment(postId: number, draft: string): Promise<boolean> {
  const text = draft.trim();
  if (!text) return false;
  const remoteId = findPost(postId)?.remoteId;
  const isUser = getFeed().subjectType === "user";
  if (!remoteId || !isUser) {
    showToast(remoteId ? "请先登录后再评论" : "动态尚未同步，暂时无法评论");
    return false;
  }
  if (isRunning(`comment ${postId}`) || holdsForHelp(text)) return false;
  let isSent = false;
  await once(`comment ${postId}`, async (tell) => {
    askSecondEar(text);
    // Should its answer get lost, an older one of the same words would pass for it.
    if (lacksComments(postId)) await readComments(postId);
    if (lacksComments(postId)) return tell(NOT_SENT);
    const answer = await createFeedComment(remoteId, text);
    const earlier = earlierOf(answer);
    const heard = answer.ok ? answer.data : earlier;
    if (!heard) return tell(NOT_SENT);
    isSent = answer.ok;
    if (!isSent) tell("上一条已经发出去了，改过的这条还没有发");
    const post = findPost(postId);
    if (!post) return;
    // The comment came by an earlier try, and may stand there already.
    if (heard !== true) return changePost(postId, { comments: heard, commentCount: heard.length });
    const comments = [...post.comments, { name: userProfile.get().nickname, text }];
    changePost(postId, { comments, commentCount: post.commentCount + 1 });
  });
  return isSent;
}
