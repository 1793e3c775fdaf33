/*
 * Picks one night's latest snore observation from the pillow and turns its loosely typed payload
 * into figures, without adding up several observations.
 */
import { asArray, asNumber } from "@/core/read";
import type { PillowHistoryReport } from "@/features/nights/beds/snorePillow/historyReports";
import { observations } from "@/features/nights/sleep/observationStore";
import type { NightDate, SleepObservation } from "@/features/nights/sleep/types";

/** What the snore pillow told of a night; null when it told nothing. */
export function getPillowNightSummary(night: NightDate, list: readonly SleepObservation[] = observations.get()) {
  // filter returns a new array, so sorting it leaves the given list in its order. Of two
  // observations from 02:00 and 07:00 the later one comes first and is taken.
  const [told] = list
    .filter(
      ({ nightDate, type, source }) => nightDate === night && type === "snore" && source.kind === "device_pillow_ble",
    )
    .sort((a, b) => Date.parse(b.observedAt) - Date.parse(a.observedAt));
  if (!told) return null;
  // A missing count becomes 0, so a zero here doesn't prove that the pillow counted nothing.
  const { source, payload } = told;
  return {
    snoreMinutes: asNumber(payload.snoreMinutes) ?? 0,
    snoreEvents: asNumber(payload.snoreEvents) ?? 0,
    stopEvents: asNumber(payload.stopEvents) ?? 0,
    moveTimes: asNumber(payload.moveTimes) ?? 0,
    reports: (asArray(payload.reports) ?? []) as PillowHistoryReport[],
    deviceId: source.deviceId,
  };
}
