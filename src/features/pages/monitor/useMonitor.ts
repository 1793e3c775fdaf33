/*
 * Feeds React with the monitor's state, its last session and the present minute, and tells how
 * long a report stays due.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { subscribeMinutes } from "@/core/minutes";
import { HOUR_MS, MINUTE_MS } from "@/core/time";
import {
  getLastSession,
  getMonitoringState,
  type MonitoringState,
  type SleepMonitorSession,
  subscribeMonitoring,
} from "@/features/sound/sleepMonitor";

/**
 * Text compares by value, so an equal state built anew causes no render; useSyncExternalStore
 * needs such a steady snapshot.
 */
const stateText = () => JSON.stringify(getMonitoringState());

export const useMonitoringState = (): MonitoringState =>
  JSON.parse(useSyncExternalStore(subscribeMonitoring, stateText, stateText));

export const useLastSession = (): SleepMonitorSession | null =>
  useSyncExternalStore(subscribeMonitoring, getLastSession, getLastSession);

/** The present minute, while somebody looks. */
export function useMinute(isShown: boolean): number {
  const [now, setNow] = useState(() => Date.now());
  useEffect(() => {
    if (!isShown) return;
    const tick = () => setNow(Date.now());
    // Catches up at once, as the minute stood still while hidden.
    tick();
    return subscribeMinutes(tick);
  }, [isShown]);
  return now;
}

/** A night's report is for its morning; a mere try is over with a look. */
const SHOWN_MS = { night: 10 * HOUR_MS, gaps: 10 * HOUR_MS, nap: HOUR_MS, short: 5 * MINUTE_MS, unmoved: HOUR_MS };

export function isReportDue({ kind, endTime = "" }: SleepMonitorSession, now: number): boolean {
  // A nap's report is due 59 minutes after its end, but not at 60.
  return now - Date.parse(endTime) < SHOWN_MS[kind];
}
