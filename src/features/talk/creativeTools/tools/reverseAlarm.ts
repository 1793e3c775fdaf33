/*
 * Starts a lying-in session by opening its page, and leaves a fixed message in the conversation.
 */
import { openPage } from "@/ui/pages";
import type { CreativeTool } from "../toolTypes";

export const reverseAlarm: CreativeTool = {
  id: "reverse_alarm",
  name: "反向闹钟",
  shortName: "反向闹钟",
  desc: "陪你安心赖床，不催你起",
  triggers: ["反向闹钟", "赖床闹钟", "陪我赖床", "别叫醒我", "不想起床"],
  guides: ["⏰ 这个闹钟不催人，只负责陪你多躺一会儿。", "被窝刚刚好，外面的世界先让它等等。"],
  tier: "sleep",
  glyph: "AlarmClock",
  form: () => import("./reverseAlarmView"),
  async run() {
    // The start is the moment of the run, not when the form appeared.
    openPage("lyingIn", { startedAt: Date.now() });
    return {
      text: "反向闹钟已启动\n\n安心躺着，我陪你。每过一段时间我会说点鼓励的话。\n\n不着急，再躺会儿...",
    };
  },
};
