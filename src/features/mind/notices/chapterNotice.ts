import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { DAY_MS, localClock, rollCivilDays } from "@/core/time";
import { watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import { getSleepNightsSync } from "@/features/nights/sleep/nightStore";
import { REPORT_CHANNEL } from "@/features/user/notifications/channels";
import { kv } from "@/platform/kv";
import type { Plan } from "./dailyNotice";
import { countChapters, isAsleepByDay } from "./ownDate";
import { momentOn, nextDateOf } from "./times";

const TIME = { hour: 9, minute: 15 };
export const CHAPTER_ID = "report_chapter_update";

interface LastChapter {
  nightDate: string;
  /** When the night's notice comes. */
  at: number;
}

const last = createStoredState<LastChapter>({
  key: "@velmo_report_chapter_notified",
  storage: kv,
  follows: "account",
  empty: () => ({ nightDate: "", at: 0 }),
  decode(stored) {
    const { nightDate, at } = asRecord(stored) ?? {};
    return { nightDate: asText(nightDate) ?? "", at: asNumber(at) ?? 0 };
  },
});

/** Plans the notice once for each new night, for the next quarter past nine. Answers the ids that are planned now. */
export async function planChapterNotice(plan: Plan, now = Date.now()): Promise<string[]> {
  const newest = getSleepNightsSync().findLast((night) => watchedMinutes(night) > 0)?.nightDate;
  const told = await last.load();
  // What was told under a clock that stood days ahead silences nothing.
  const isOld = newest !== undefined && newest < told.nightDate && told.at - now < 2 * DAY_MS;
  if (!newest || isOld || (newest === told.nightDate && told.at <= now)) return [];
  // One that still waits is planned anew: its user may have flown to another zone.
  const at = momentOn(nextDateOf(TIME, now), TIME);
  const date = localClock(at).date;
  const chapters = countChapters(date);
  if (isAsleepByDay(date) || newest < rollCivilDays(date, -1) || chapters < 1 || chapters > 6) return [];
  const body =
    newest === date ? "Velmo整理了昨夜趋势，打开报告看看分维度评估" : "Velmo整理了近期趋势，打开报告看看分维度评估";
  const planned = await plan("reportChapter", {
    identifier: CHAPTER_ID,
    content: {
      title: `睡眠故事 · 第 ${chapters} 章`,
      body,
      data: { action: "report_chapter" },
      channelId: REPORT_CHANNEL.id,
    },
    trigger: { at },
  });
  if (planned === null) return [];
  await last.change(() => ({ nightDate: newest, at }));
  return [planned];
}
