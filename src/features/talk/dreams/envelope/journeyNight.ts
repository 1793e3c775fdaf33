import { getLastNightDate, getTonightDate } from "@/features/nights/sleep/lastNight";

/** Whether she went last night: a letter may have waited for days. The mission's id ends with the moment she left. */
export function wasOnHerWayLastNight(missionId: string): boolean {
  const leftAt = Number(missionId.split("_")[1]);
  return leftAt > 0 && getTonightDate(leftAt) === getLastNightDate();
}
