/*
 * Fetches one report and a list of the last 7 or 30 nights for a radar while it is shown, then
 * asks for one written reading of them. Two effects follow each other: the first fills `held`, the
 * second runs once `held` belongs to the wanted radar and span and has data for the period. Loads,
 * reports and readings are each stored with what they answer, and that mark is compared on every
 * render, so an outdated result is never taken for the current one.
 */
import { useEffect, useState } from "react";
import { useLastNightDate } from "@/features/nights/sleep/useLastNightDate";
import { fetchRadarReport, fetchRadarReports } from "../radarApi";
import type { RadarReport } from "../types";
import { buildRadarAdviceDataSummary } from "./adviceSummary";
import { type RadarReading, readRadarNights } from "./reading";
import { pickAssessLabels, RADAR_STAGES, type RadarReportPeriod, stageMinutes } from "./reportTrends";

interface Held {
  /** For which radar and how many nights. */
  key: string;
  day: RadarReport | null;
  range: RadarReport[];
}

/**
 * Time asleep is the sum of the stages other than wake: deep 90, light 240 and REM 80 give 410,
 * however long the wake time was.
 */
const sleepOf = (report: RadarReport) => ({
  durationMinutes: RADAR_STAGES.filter((key) => key !== "wake").reduce(
    (sum, key) => sum + stageMinutes(report, key),
    0,
  ),
});

/**
 * The vendor's labels are taken from the single day's report for a week or a month too; only
 * `nights` and the summary follow the period.
 */
function ask(period: RadarReportPeriod, { day, range }: Held): Promise<RadarReading | null> {
  const assessment = day?.assess_result;
  const isDay = period === "day" && day !== null;
  return readRadarNights({
    period,
    summary: buildRadarAdviceDataSummary({ period, dayReport: day, rangeReports: range }),
    vendorHints: [...pickAssessLabels(assessment, "type_name"), ...pickAssessLabels(assessment, "reason_name")],
    vendorPrograms: pickAssessLabels(assessment, "program_name"),
    nights: (isDay ? [day] : range).map(sleepOf),
  });
}

/** The reports of a radar, and one reading of them for the chosen period. */
export function useRadarReport(mac: string, isShown: boolean, period: RadarReportPeriod) {
  // Day and week share the 7 nights, so switching between them keeps the key and loads nothing;
  // switching to the month does load.
  const nights = period === "month" ? 30 : 7;
  const key = `${mac}:${nights}`;
  const [held, setHeld] = useState<Held | null>(null);
  const [round, setRound] = useState(0);
  // The sheet may lie open until the next morning.
  const load = [key, round, useLastNightDate()].join(":");
  /** The last load that has ended. */
  const [ended, setEnded] = useState<{ load: string; isFailed: boolean }>();
  const [readings, setReadings] = useState<{ held: Held; period: RadarReportPeriod; reading: RadarReading | null }>();

  useEffect(() => {
    if (!isShown || !mac) return;
    let isWanted = true;
    const end = (isFailed: boolean) => isWanted && setEnded({ load, isFailed });
    // Forgetting a failed end makes `isLoading` true again when the same load is retried on
    // reopening. A successful end is kept, so that reopening refreshes behind the report already
    // on screen.
    setEnded((last) => (last?.isFailed ? undefined : last));
    const strict = { strict: true };
    // Both requests have to succeed; if either fails, `held` is left as it was.
    Promise.all([fetchRadarReport(mac, undefined, strict), fetchRadarReports(mac, nights, strict)]).then(
      ([day, range]) => {
        if (isWanted) setHeld({ key, day, range });
        end(false);
      },
      () => end(true),
    );
    // The requests run on, but their answers are dropped once the sheet closes or another load
    // begins.
    return () => {
      isWanted = false;
    };
  }, [isShown, mac, nights, key, load]);

  // Reports of another radar or span are hidden, while those of the same key survive a failed
  // reload.
  const current = held?.key === key ? held : null;
  const hasData = current !== null && (period === "day" ? current.day !== null : current.range.length > 0);
  useEffect(() => {
    if (!isShown || !current || !hasData) return;
    let isWanted = true;
    const take = (reading: RadarReading | null) => isWanted && setReadings({ held: current, period, reading });
    // A failed reading is stored as null, which ends `isReading`; otherwise the spinner would
    // stay.
    ask(period, current).then(take, () => take(null));
    return () => {
      isWanted = false;
    };
  }, [isShown, current, hasData, period]);

  // Compared by identity: each successful load makes a new `Held`, so a reading of the earlier one
  // no longer counts.
  const isRead = readings?.held === current && readings?.period === period;
  return {
    day: current?.day ?? null,
    range: current?.range ?? [],
    nights,
    hasData,
    /** The last load has failed; what was read before stays. */
    isFailed: ended?.load === load && ended.isFailed,
    isLoading: Boolean(mac) && ended?.load !== load,
    reading: isRead ? (readings?.reading ?? null) : null,
    isReading: hasData && !isRead,
    // The round is part of `load`, and a changed `load` runs the first effect again.
    reload: () => setRound(round + 1),
  };
}
