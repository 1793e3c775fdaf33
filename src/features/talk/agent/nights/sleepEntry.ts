import { plainText } from "@/core/plainText";
import { hasNightDiary, openNightEntry } from "@/features/mind/cbti/openNightEntry";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { isNightMeasured } from "@/features/nights/sleep/nightMeasured";
import type { NightDate } from "@/features/nights/sleep/types";
import { openPage } from "@/ui/pages";
import type { AgentTool, ToolAnswer } from "../agentTypes";
import { whole } from "../requests/phrases";
import { LAY_STILL, nightOf, tellUnknownNight } from "./askedNights";
import { nightsGoOn } from "./nightFollowUps";
import { sleepMonitorTool } from "./sleepMonitor";
import { readSleepPeriod } from "./sleepPeriod";
import { readSleepTimes } from "./sleepTimes";

const NOTE = "(?:我要)?(?:手动|补)?(?:记(?:[录下住]|一?[下笔])?(?:一下|下?来)?吧?|录入?|登记|填)(?:一下)?";
const NIGHT = "(?:昨[晚夜]|昨天(?:晚上|夜里)?|今[早天]|今天早上)";
const TIME = "(?:\\d|[一二两三四五六七八九十半])\\s*(?:点|[:：]\\d|个?半?小时)";

/** "Twelve to seven, last night": times of sleep, and neither a dream nor a habit. */
const NOTES_NIGHT = whole(
  `${NOTE}我?的?(?:${NIGHT}我?的?)?睡眠(?:数据|情况|时间|时长)?`,
  `${NOTE}(?!.*(?:梦|每[天晚]|明[天早晚]|平时|一般))(?=.*${TIME})我?${NIGHT}.*(?:睡|醒|起床).*`,
);

/** "Record tonight's sleep" asks for a watch, and nobody can type in hours that he hasn't slept. */
export const OF_TONIGHT = /(?:今[晚夜]|今天(?:晚上|夜里)|待会|等[下会])(?!.*(?:睡了|醒|起床))/;

/** "The ring got it wrong", "how do I correct that?", as the tools for nights put it in full. */
const IS_WRONG = /^.{2,12}的睡眠记录(?:不对|有没有错|怎么改)$/;

/** What can be done about a night that wasn't so: what was measured stays, and his own word goes beside it. */
function answerWrong(text: string, nightDate: NightDate): ToolAnswer {
  const night = nightOf(nightDate);
  const wantsPage = text.endsWith("怎么改");
  const isMeasured = isNightMeasured(nightDate);
  const payload = wantsPage
    ? ({ kind: "action", action: "open_sleep_entry" } as const)
    : ({ kind: "text", markdown: "" } as const);
  if (!isMeasured) {
    const way = wantsPage ? "「录入睡眠」打开了，照实填好，点保存就行。" : "可以自己录入，想改就问我「怎么改」。";
    return {
      summary: `${night}没有完整测到。${way}`,
      payload,
      ...(wantsPage && { open: () => openNightEntry({ nightDate }) }),
    };
  }
  const doubt = text.endsWith("不对") ? "那以你说的为准。" : "有可能。";
  const summary = wantsPage
    ? "测到的数改不了，也不能单独删掉一晚。晨间打卡打开了，实际怎样写在那里，会和这一晚记在一起。"
    : `${doubt}${LAY_STILL}。想记下${night}实际怎样，问我「怎么改」。`;
  return { summary, payload, ...(wantsPage && { open: () => openPage("checkIn", { nightDate }) }) };
}

/** A night, typed in by hand. */
export const sleepEntryTool: AgentTool = {
  id: "sleep.entry",
  request: {
    labels: ["enter_sleep"],
    finds: (text) => NOTES_NIGHT.test(text) || IS_WRONG.test(text),
    plainly: new RegExp(`${NOTES_NIGHT.source}|${IS_WRONG.source}`, "i"),
    mayBeLong: true,
  },
  wording: "exact",
  goesOn: (message, last) => (IS_WRONG.test(last.asked) ? nightsGoOn(message, last) : null),
  async run({ text = "" }) {
    const wrong = IS_WRONG.test(text) ? (readSleepPeriod(text).endDate ?? getLastNightDate()) : undefined;
    if (wrong && !(text.endsWith("怎么改") && hasNightDiary(wrong))) return answerWrong(text, wrong);
    const { nightDate, isNap, ...times } = readSleepTimes(text);
    if (!times.bedtime && OF_TONIGHT.test(plainText(text))) return sleepMonitorTool.run({});
    const nothing = { kind: "text", markdown: "" } as const;
    if (isNap) {
      return { summary: "白天睡的，我没法单独记。早上打卡会问「昨天午睡」，答在那里就好。", payload: nothing };
    }
    if (nightDate && nightDate > getLastNightDate()) {
      return { summary: tellUnknownNight(nightDate)[0], payload: nothing };
    }
    const payload = { kind: "action", action: "open_sleep_entry" } as const;
    const open = () => openNightEntry({ nightDate, ...times });
    const night = nightDate ? nightOf(nightDate) : "昨晚";
    if (hasNightDiary(nightDate)) return { summary: `${night}写过睡眠日记，打开它了，在那里改就好。`, payload, open };
    const rest =
      times.bedtime && times.wakeTime ? "看一眼时间对不对，点保存就记下了" : `${night}睡得怎么样，填在那里就好`;
    return { summary: `好，打开「录入睡眠」了${nightDate ? `，记的是${night}` : ""}。${rest}。`, payload, open };
  },
};
