import { nightMetrics, rollingWindow } from "@/features/user/planMode/diaryRules";
import { VERY_SHORT_SLEEP_MIN } from "@/features/user/planMode/planRules";
import type { CbtiDiaryEntry, CbtiNightFact } from "../types";

interface Nights {
  diary: readonly CbtiDiaryEntry[];
  nightFacts?: readonly CbtiNightFact[];
}

/** Which nights were very short, by the diary, or by the device that tells them in its place. */
function veryShortNights({ diary, nightFacts = [] }: Nights): { nightDate: string }[] {
  const told = [
    ...diary.map((entry) => ({ ...entry, minutes: nightMetrics({ ...entry, deviceMetrics: undefined })?.tstMin })),
    ...nightFacts.map(({ nightDate, metrics }) => ({ nightDate, minutes: metrics?.tstMin })),
  ];
  const dates = told.flatMap(({ nightDate, minutes = Infinity }) => (minutes < VERY_SHORT_SLEEP_MIN ? nightDate : []));
  return [...new Set(dates)].map((nightDate) => ({ nightDate }));
}

/**
 * What is said after less than three hours of sleep, in place of all praise: the way through the day, and from the second
 * such night of a week on, whom to ask. Null after every other night.
 */
export function warnOfShortNight(nights: Nights, nightDate: string, isPlanRunning: boolean, isLast = true) {
  const short = veryShortNights(nights);
  if (!short.some((night) => night.nightDate === nightDate)) return null;
  const warning = isLast ? "睡得太少了，今天别开车，也别碰危险的机器。" : "这晚睡得太少了。";
  const { length } = rollingWindow(short, nightDate);
  if (length < 2) return warning;
  const pause = isPlanRunning ? "先在计划管理里暂停计划，" : "";
  return `${warning}七天里有 ${length} 晚不到 3 小时，${pause}去看看医生。`;
}
