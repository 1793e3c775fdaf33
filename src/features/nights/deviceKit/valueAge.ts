import { clockText, DAY_MS, localClock, MINUTE_MS } from "@/core/time";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { useLive } from "@/ui/useLive";

/** "刚刚" for a minute, then the time, with its day once that is over. */
export function describeMoment(at: number, now: number): string {
  if (at > now - MINUTE_MS) return "刚刚";
  const { date } = localClock(at);
  if (date === localClock(now).date) return clockText(at);
  const day = date === localClock(now - DAY_MS).date ? "昨天" : formatNightDateLabel(date);
  return `${day} ${clockText(at)}`;
}

/** How old the snapshot's values are; null when that is unknown. */
export function useValueAge({ updatedAtMs }: Pick<LiveSensorSnapshot, "updatedAtMs">): string | null {
  return useLive(() => (updatedAtMs === null ? null : describeMoment(updatedAtMs, Date.now())));
}
