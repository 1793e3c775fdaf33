import { styleModeLabel } from "@/features/mind/velmo/persona/chatStyles";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import { saveCompanionChatStyleMode } from "@/features/talk/chat/routing/styleModeStore";
import { showToast } from "@/ui";

export async function chooseStyle(next: ChatStyleMode): Promise<void> {
  try {
    await saveCompanionChatStyleMode(next);
    showToast(`已切换·${styleModeLabel(next)}`);
  } catch {
    showToast("对话风格保存失败，请重试");
  }
}
