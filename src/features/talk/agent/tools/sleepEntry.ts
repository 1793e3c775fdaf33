/*
 * Recognises a request to write down a night of sleep and answers with an action that opens the
 * night's diary entry, filled in with whatever date and times could be read from the text. A nap,
 * or a night later than the last one, is turned away first with an empty text payload and no open
 * callback.
 */
import { hasNightDiary, openNightEntry } from "@/features/mind/cbti/openNightEntry";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { AgentTool } from "../agentTypes";
import { whole } from "../requests/phrases";
import { readSleepTimes } from "../requests/sleepTimes";
import { nightOf, tellUnknownNight } from "./askedNights";

const NOTE = "(?:我要)?(?:手动|补)?(?:记(?:[录下住]|一?[下笔])?(?:一下|下?来)?吧?|录入?|登记|填)(?:一下)?";
const NIGHT = "(?:昨[晚夜]|昨天(?:晚上|夜里)?|今[早天]|今天早上)";
/**
 * Needs a number directly before the unit: 7点, 7:30 and 7个半小时 all pass. The pattern below uses it
 * as a lookahead, so the time may stand anywhere after the verb.
 */
const TIME = "(?:\\d|[一二两三四五六七八九十半])\\s*(?:点|[:：]\\d|个?半?小时)";

/** "Twelve to seven, last night": times of sleep, and neither a dream nor a habit. */
const NOTES_NIGHT = whole(
  `${NOTE}我?的?(?:${NIGHT}我?的?)?睡眠(?:数据|情况|时间|时长)?`,
  `${NOTE}(?!.*(?:梦|每[天晚]|明[天早晚]|平时|一般))(?=.*${TIME})我?${NIGHT}.*(?:睡|醒|起床).*`,
);

/** A night, typed in by hand. */
export const sleepEntryTool: AgentTool = {
  id: "sleep.entry",
  request: {
    labels: ["enter_sleep"],
    finds: (text) => NOTES_NIGHT.test(text),
    plainly: NOTES_NIGHT,
    mayBeLong: true,
  },
  wording: "exact",
  async run({ text = "" }) {
    const { nightDate, isNap, ...times } = readSleepTimes(text);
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
    // One time alone is not enough for the short check-and-save text; both must have been read.
    const rest =
      times.bedtime && times.wakeTime ? "看一眼时间对不对，点保存就记下了" : `${night}睡得怎么样，填在那里就好`;
    return { summary: `好，打开「录入睡眠」了${nightDate ? `，记的是${night}` : ""}。${rest}。`, payload, open };
  },
};
