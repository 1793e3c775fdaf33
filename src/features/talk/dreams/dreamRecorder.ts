import { whole } from "@/features/talk/agent/requests/phrases";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { openPage } from "@/ui/pages";

const open = (message = "") => openPage("dreamRecorder", { paintsNewest: /插画|梦画/.test(message) });

/** Opens the page where a dream is written down. */
export const dreamRecorder: CreativeTool = {
  id: "dream_recorder",
  before: "dream_interpret",
  name: "Velmo记梦",
  shortName: "记梦",
  desc: "写下梦境，生成插画，可发朋友圈",
  placeholder: "描述你昨晚的梦...",
  triggers: ["记梦", "记录梦境", "梦境记录", "记录梦", "我做了个梦", "我梦到", "我梦见", "昨晚的梦"],
  plainly: whole(
    "记梦|记录梦境|记个梦|打开(?:velmo)?记梦(?:面板)?|生成插画|把?(?:刚才)?(?:[这那]个?)?梦画(?:出来|下来)",
  ),
  guides: [
    "🌙 昨晚梦见什么了？从「我梦见」写起，想起一个画面，就写一个画面。",
    "醒来只剩一点点也没关系，从「我梦见」写起就好。",
  ],
  tier: "core",
  glyph: "NotebookPen",
  page: {
    open,
    asked: "好，打开记梦面板了。写下梦后可以生成插画，还能发朋友圈～",
    picked: "记梦面板打开了～写下梦，点「生成梦境插画」就能看到。",
  },
  // For a card that an older app left in the conversation.
  form: { submit: "打开记梦面板" },
  keepsForm: true,
  async run() {
    open();
    return null;
  },
};
