import { alert } from "@/platform/alert";

const TEXTS = {
  guest: ["以游客身份继续", "如果那是你的账号，请取消，再用原来的手机号登录。"],
  user: ["登录这个账号", "如果登错了号码，请取消。"],
};

/** Asked before the phone forgets its last user: what no server has would be gone for good. */
export const confirmRemoval = (next: keyof typeof TEXTS): Promise<boolean> =>
  new Promise((resolve) => {
    const [step, hint] = TEXTS[next];
    const message = `本机还保存着上次登录账号的睡眠记录、聊天、记忆和个人资料。${step}会把它们从本机全部删除，没有同步到云端的内容无法找回。\n\n${hint}`;
    alert("删除本机数据并继续？", message, [
      { text: "取消", style: "cancel", onPress: () => resolve(false) },
      { text: "删除并继续", style: "destructive", onPress: () => resolve(true) },
    ]);
  });
