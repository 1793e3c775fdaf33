import { toSimplified } from "@/core/simplified";
import { hasNightDiary, openNightEntry } from "@/features/mind/cbti/openNightEntry";
import type { AgentTool } from "../agentTypes";
import { whole } from "../requests/phrases";
import { readSleepTimes } from "../requests/sleepTimes";

const NOTE = "(?:我要)?(?:手动|补)?(?:记(?:[录下住]|一?[下笔])?(?:一下|下?来)?吧?|录入?|登记|填)(?:一下)?";
const NIGHT = "(?:昨[晚夜]|昨天(?:晚上|夜里)?|今[早天]|今天早上)";
const TIME = "(?:\\d|[一二两三四五六七八九十半])\\s*(?:点|[:：]\\d|个?半?小时)";

/** "Twelve to seven, last night": times of sleep, and neither a dream nor a habit. */
const NOTES_NIGHT = whole(
  `${NOTE}我?的?(?:${NIGHT}我?的?)?睡眠(?:数据|情况|时间|时长)?`,
  `${NOTE}(?!.*(?:梦|每[天晚]|明[天早晚]|平时|一般))(?=.*${TIME})我?${NIGHT}.*(?:睡|醒|起床).*`,
);

/** Last night, typed in by hand. */
export const sleepEntryTool: AgentTool = {
  id: "sleep.entry",
  request: { finds: (text) => NOTES_NIGHT.test(text), plainly: NOTES_NIGHT, mayBeLong: true },
  wording: "exact",
  async run({ text = "" }) {
    const times = readSleepTimes(toSimplified(text));
    const payload = { kind: "action", action: "open_sleep_entry" } as const;
    const open = () => openNightEntry(times);
    if (hasNightDiary()) return { summary: "昨晚写过睡眠日记，打开它了，在那里改就好。", payload, open };
    const rest = times.bedtime && times.wakeTime ? "看一眼时间对不对，点保存就记下了" : "昨晚睡得怎么样，填在那里就好";
    return { summary: `好，打开「录入睡眠」了。${rest}。`, payload, open };
  },
};
