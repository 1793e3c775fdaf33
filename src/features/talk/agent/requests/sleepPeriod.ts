import { rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { AgentToolArgs } from "../agentTypes";
import { parseSleepDays } from "./numbers";

/** How far Monday lies back. */
const daysSinceMonday = (date: string): number => (new Date(`${date}T00:00:00Z`).getUTCDay() + 6) % 7;

/** Which nights a request speaks of. "上周" is the week before this one, not the last seven days. */
export function readSleepPeriod(text: string): Pick<AgentToolArgs, "days" | "endDate" | "periodName"> {
  const last = getLastNightDate();
  if (/上(?:个?星期|个?礼拜|周)/.test(text)) {
    return { days: 7, endDate: rollCivilDays(last, -daysSinceMonday(last) - 1), periodName: "上周" };
  }
  if (/上个?月/.test(text)) {
    const endDate = rollCivilDays(`${last.slice(0, 8)}01`, -1);
    return { days: Number(endDate.slice(-2)), endDate, periodName: "上个月" };
  }
  return { days: parseSleepDays(text, /(?:这个?|本)月/.test(text) ? 30 : undefined) };
}
