import { SHARE_ORIGIN } from "@/core/buildSettings";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import { alert } from "@/platform/alert";
import { copyText } from "@/platform/clipboard";
import { shareLink } from "@/platform/share";
import { showToast } from "@/ui/Toast";

/** Shares a link that is the same for every post: who isn't in the circle doesn't read it. */
export async function sharePost(): Promise<void> {
  const link = `${SHARE_ORIGIN || API_BASE_URL}/share/post`;
  const isShared = await shareLink(link, "来看看我在CorvanVelmo的睡眠记录 🌙").catch(() => false);
  if (isShared) return;
  try {
    await copyText(link);
    alert("分享", "链接已复制到剪贴板，快去分享给好友吧～");
  } catch {
    showToast("没有分享成功，请再试一次");
  }
}
