import { getMonitoringState } from "@/features/sound/sleepMonitor";
import { openPage } from "@/ui/pages";
import type { AgentTool, ToolAnswer } from "../agentTypes";
import { whole } from "../requests/phrases";

const SOFT = "[吧呗啊呀了]*";
const STARTS = whole(
  `(?:你|今晚|就)*(?:开始|开启|打开|启动)(?:今晚的?|手机的?)?(?:睡眠)?(?:监测|监控)(?:我?的?睡眠|我?睡觉)?${SOFT}`,
  `(?:你|今晚|就)*(?:开始|用手机)(?:看着?|盯着?|监测|记录?)(?:一下)?我?(?:今晚)?(?:的睡眠|睡觉|睡眠|怎么睡的?)${SOFT}`,
  `今[晚夜](?:你|帮我|给我|替我)*(?:记录?|测|监测)(?:一?下)?(?:我?的?)(?:睡眠|睡觉|怎么睡的?)${SOFT}`,
);
/** "Can you tell without the ring?", "will the phone beside the pillow do?" */
const ASKS_WHETHER = whole(
  "手机[放搁摆]?在?枕头?[边旁]边?[上儿]?(?:也?[行能可]以?[吗不么]|行不行|可不可以|[能也可以]+[测记看][^，。]{0,6}[吗不么])",
  "(?:我)?(?:没有?|不)[戴带]?(?:戒指|手环|设备|那玩意儿?|那个|东西|它)[^。]{0,6}能[^。]{0,4}(?:知道|测|看|记)[^。]{0,4}睡[^。]{0,8}[吗不么]",
);

/** To whoever has no device, or asks how his nights become known. */
export const tellPhoneWatches = (): ToolAnswer => ({
  summary:
    "戴着戒指或手环睡，就有记录。没有也行：手机放在枕边，靠动作估一估你睡得怎样。想今晚就记，说「开始睡眠监测」。",
  payload: { kind: "text", markdown: "" },
  followUpChips: ["开始睡眠监测"],
});

/** The phone beside the pillow, for whoever has no device. The user starts it himself, on its page. */
export const sleepMonitorTool: AgentTool = {
  id: "sleep.monitor",
  request: {
    finds: (text) => STARTS.test(text) || ASKS_WHETHER.test(text),
    plainly: new RegExp(`${STARTS.source}|${ASKS_WHETHER.source}`, "i"),
  },
  wording: "exact",
  async run({ text = "" }) {
    if (ASKS_WHETHER.test(text)) return tellPhoneWatches();
    const { isMonitoring } = getMonitoringState();
    return {
      summary: isMonitoring
        ? "手机已经在记了，这一页就是。"
        : "睡眠监测打开了。手机放枕边，接上充电器，点「开始睡眠监测」就记。",
      payload: { kind: "action", action: "open_sleep_monitor" },
      open: () => openPage("sleepMonitor"),
    };
  },
};
