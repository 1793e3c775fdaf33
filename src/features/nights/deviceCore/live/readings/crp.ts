/*
 * Lays a ring's reading over the snapshot shown before and passes its nights, vitals and
 * measurement on to storage. The night goes in before the vitals, which also set the label and
 * time.
 */
import { asNumber } from "@/core/read";
import { ingestDeviceSensorSnapshot } from "@/features/nights/sleep/ingest/readings";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { storeNightReadings } from "../../nights/deviceNights";
import { ingestNights } from "../../nights/sleepFeeds";
import { type ReadingBranch, start, storeMeasurement } from "./branch";
import { historyOf, measuredAt, measuredBy, sleepMinutesOf, withNight, withVitals } from "./worn";

/**
 * Both bounds belong to the lower word: 30 gives "放松 (30)", 31 gives "正常 (31)" and 61 gives "偏高
 * (61)".
 */
export function formatCrpStressLevel(stress: number): string {
  const word = stress <= 30 ? "放松" : stress <= 60 ? "正常" : "偏高";
  return `${word} (${stress})`;
}

/** The smart ring: what a reading lacks stays as it was. */
export const crpBranch: ReadingBranch = {
  merge(reading, base) {
    const { vitals, activity, sleep, extra } = reading;
    const isFresh = vitals?.heartRate || vitals?.spo2 || sleepMinutesOf(reading) > 0;
    // Compared with undefined below, since a stress of 0 is a value too and must replace the old
    // text.
    const stress = asNumber(extra?.stress);
    return {
      ...withVitals(reading, withNight(reading, base), isFresh ? "刚刚" : "已同步"),
      anxietyLevel: stress === undefined ? base.anxietyLevel : formatCrpStressLevel(stress),
      movementScore: activity?.steps ?? base.movementScore,
      sleepStage: sleep?.stage ?? base.sleepStage,
    };
  },

  passOn(reading) {
    const history = historyOf(reading);
    // With a history the nights come from there; the reading's own summary is stored only when
    // there is none.
    if (history.length) start("CRP nights", ingestNights(reading, history));
    else if (sleepMinutesOf(reading)) start("CRP night", storeNightReadings(reading, [reading]));
    if (!canIngestDeviceHealth()) return;
    start("vitals", ingestDeviceSensorSnapshot(reading));
    const vitals = measuredBy(reading);
    if (vitals) storeMeasurement(reading, vitals, measuredAt(reading));
  },
};
