import { randomBase36 } from "@/core/ids";
import { tipFeedPost } from "@/features/play/social/api/feedApi";
import { isUnheard } from "@/features/play/social/api/socialCall";
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { alert } from "@/platform/alert";
import { showToast } from "@/ui/Toast";
import { changePost, findPost, getFeed, holdFeed, once } from "./feedState";

export const REWARD_OPTIONS = [10, 50, 100, 200, 500] as const;

/** Of tips whose answer was lost, by post and amount: tried again, they are booked once. */
const unheard = new Map<string, string>();

/** The typed amount, or the chosen one while nothing is typed; 0 for none. */
export function tipAmountOf(custom: string, chosen: number): number {
  const typed = custom.trim();
  return typed ? Number.parseInt(typed, 10) || 0 : chosen;
}

function refusalOf(post: DiscoverPost | undefined): string | undefined {
  if (post?.ownedByMe) return "不能打赏自己的动态";
  if (!post?.remoteId) return "动态尚未同步，请稍后再试";
  return getFeed().subjectType === "user" ? undefined : "请先登录后再打赏";
}

/** Answers whether the author has it. */
export async function confirmTip(postId: number, amount: number): Promise<boolean> {
  if (amount <= 0) return false;
  const post = findPost(postId);
  const refusal = refusalOf(post);
  if (refusal) showToast(refusal);
  if (refusal || !post?.remoteId) return false;
  const { remoteId } = post;
  const isHere = holdFeed();
  let isDone = false;
  await once(`tip ${postId}`, async () => {
    const tip = `${remoteId}:${amount}`;
    const key = unheard.get(tip) ?? `discover_tip:${remoteId}:${Date.now()}:${randomBase36()}`;
    const answer = await tipFeedPost(remoteId, amount, key);
    if (isUnheard(answer)) unheard.set(tip, key);
    else unheard.delete(tip);
    if (!isHere()) return;
    if (!answer.ok) return alert("打赏失败", "请确认能量余额和网络状态后重试。");
    isDone = true;
    const tips = findPost(postId)?.tips ?? 0;
    if (!answer.data.isDuplicate) changePost(postId, { tips: tips + amount });
    void fetchEnergyAccount();
    alert("打赏成功", `你向这条动态打赏了 ✨${formatEnergyFull(amount)} 能量！`);
  });
  return isDone;
}
