/*
 * Asks for a reason and reports another's post to the server, then tells how it went. Each post
 * has its own run key, so reports of different posts don't block each other.
 */
import { reportFeedPost } from "@/features/play/social/api/feedApi";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { alert } from "@/platform/alert";
import { showToast } from "@/ui/Toast";
import { getFeed, once } from "./feedState";

const send = (postId: string, reason: "spam" | "inappropriate") =>
  once(`report ${postId}`, async (tell) => {
    const answer = await reportFeedPost(postId, reason);
    if (!answer.ok) return tell("举报提交失败，请重试");
    tell(answer.data.isDuplicate ? "该动态已举报，请勿重复提交" : "举报已提交");
  });

export function reportPost({ remoteId, ownedByMe }: DiscoverPost): void {
  // Without a remoteId there is nothing to name to the server. This and the login are settled
  // before the dialog asks for a reason.
  if (!remoteId || ownedByMe) return;
  if (getFeed().subjectType !== "user") {
    showToast("请先登录后再举报");
    return;
  }
  alert("举报动态", "请选择举报原因", [
    { text: "取消", style: "cancel" },
    { text: "垃圾广告", onPress: () => void send(remoteId, "spam") },
    { text: "不当内容", style: "destructive", onPress: () => void send(remoteId, "inappropriate") },
  ]);
}
