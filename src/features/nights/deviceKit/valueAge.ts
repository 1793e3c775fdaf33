import { useEffect, useState } from "react";
import { clockText, DAY_MS, localClock, MINUTE_MS } from "@/core/time";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { useScreenShown } from "@/ui";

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
  const isShown = useScreenShown();
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isShown) return;
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), MINUTE_MS / 2);
    return () => clearInterval(timer);
  }, [isShown]);
  return updatedAtMs === null ? null : describeMoment(updatedAtMs, now);
}
