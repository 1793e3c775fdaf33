/*
 * Turns the sheet's input into an amount, refuses tips that can't be sent, and sends the others. A
 * tip passes the checks first, then runs under a name of its own through `once` and `sendOnce`,
 * and at last changes the post held by the feed and refetches the energy account.
 */
import { tipFeedPost } from "@/features/play/social/api/feedApi";
import { sendOnce } from "@/features/play/social/api/sendOnce";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { alert } from "@/platform/alert";
import { showToast } from "@/ui/Toast";
import { changePost, findPost, getFeed, holdFeed, once } from "./feedState";

export const REWARD_OPTIONS = [10, 50, 100, 200, 500] as const;

/** The typed amount, or the chosen one while nothing is typed; 0 for none. */
export function tipAmountOf(custom: string, chosen: number): number {
  const typed = custom.trim();
  // "12abc" gives 12 and "abc" gives NaN, which becomes 0; a negative number passes through and is
  // refused by confirmTip.
  return typed ? Number.parseInt(typed, 10) || 0 : chosen;
}

function refusalOf(post: DiscoverPost | undefined): string | undefined {
  // Asked first, so one's own post gets this answer even while it has no remoteId.
  if (post?.ownedByMe) return "不能打赏自己的动态";
  if (!post?.remoteId) return "动态尚未同步，请稍后再试";
  return getFeed().subjectType === "user" ? undefined : "请先登录后再打赏";
}

/** Sends the tip; answers whether the author has it. */
export async function confirmTip(postId: number, amount: number): Promise<boolean> {
  if (amount <= 0) return false;
  const post = findPost(postId);
  const refusal = refusalOf(post);
  if (refusal) showToast(refusal);
  // A post without remoteId was refused above; the second test tells the compiler so.
  if (refusal || !post?.remoteId) return false;
  const { remoteId } = post;
  // Taken before the wait, to be asked after it whether the feed is still the same one.
  const isHere = holdFeed();
  let isDone = false;
  await once(`tip ${postId}`, async () => {
    const answer = await sendOnce({
      what: `discover_tip:${remoteId}`,
      said: `${amount}`,
      send: (key, session) => tipFeedPost(remoteId, amount, key, session),
    });
    if (!isHere()) return;
    if (!answer.ok) {
      // The tip may be booked all the same, and he is told to look at his balance.
      void fetchEnergyAccount();
      return alert("打赏失败", "请确认能量余额和网络状态后重试。");
    }
    isDone = true;
    // Read anew, as the count may have changed during the sending.
    const tips = findPost(postId)?.tips ?? 0;
    // A duplicate was counted before and mustn't be added twice.
    if (!answer.data.isDuplicate) changePost(postId, { tips: tips + amount });
    void fetchEnergyAccount();
    alert("打赏成功", `你向这条动态打赏了 ✨${formatEnergyFull(amount)} 能量！`);
  });
  return isDone;
}
