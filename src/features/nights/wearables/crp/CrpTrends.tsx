/*
 * Loads the ring's timed measurements of the chosen day and shows each metric as a section with a
 * summary and a curve. Choosing a day or passing midnight starts a load, whose result is stored
 * under its day; the sections are drawn from there once the wait is over. After a failed load they
 * show what that day already had, or that there is no data.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { createLog } from "@/core/log";
import { localClock } from "@/core/time";
import { CollapsibleSection } from "@/features/nights/deviceKit/CollapsibleSection";
import type { TrendChart } from "@/features/nights/deviceKit/types";
import { lowOxygenMark, OXYGEN } from "@/features/nights/devices/lowOxygen";
import type { CrpDay, CrpMetric, CrpTimingSeries } from "@/features/nights/sleep/ingest/crpSeries";
import { AppText, BusyRow, H5ChipGroup, h5Styles, Spacing, showToast, useLive } from "@/ui";
import { RingSingleVitalChart } from "../charts/RingSingleVitalChart";
import { type DayTrends, loadDayTrends } from "./dayTrends";

const CHARTS: readonly { metric: CrpMetric; title: string; unit: string; color: string }[] = [
  { metric: "heartRate", title: "心率", unit: "bpm", color: "#ef4444" },
  { metric: "spo2", title: OXYGEN, unit: "%", color: "#3b82f6" },
  { metric: "hrv", title: "HRV", unit: "ms", color: "#8b5cf6" },
  { metric: "stress", title: "压力", unit: "指数", color: "#ec4899" },
  { metric: "temperature", title: "体温", unit: "°C", color: "#f59e0b" },
];
const DAYS: { value: CrpDay; label: string }[] = [
  { value: "today", label: "今日" },
  { value: "yesterday", label: "昨日" },
];

const log = createLog("CrpRingPanel");

/**
 * Values of 0 or less are no measurements and aren't counted. Heart rates of 62, 0 and 70 give "最近
 * 70 · 2 个采样点"; a single measured value stands without a count.
 */
function summaryOf(series: CrpTimingSeries | undefined, title: string): string {
  const measured = series?.values.filter((value) => value > 0) ?? [];
  if (!measured.length) return "暂无数据，开启定时监测后自动采集";
  const count = measured.length > 1 && `${measured.length} 个采样点`;
  // The chart is recognised by its title, so the entry in CHARTS must keep OXYGEN as its title or
  // the low oxygen mark is lost.
  const low = title === OXYGEN ? lowOxygenMark(measured) : [];
  return [`最近 ${measured.at(-1)}`, count, ...low].filter(Boolean).join(" · ");
}

/** The ring's curves of today or yesterday, one of them open. */
export function CrpTrends({ initialExpandedChart = "heartRate" }: { initialExpandedChart?: TrendChart }) {
  const [day, setDay] = useState<CrpDay>("today");
  const [known, setKnown] = useState<Partial<Record<CrpDay, DayTrends>>>({});
  // True from the start, because the effect runs only after the first render, which would
  // otherwise claim that there is no data.
  const [isLoading, setLoading] = useState(true);
  // Holds one metric at most, so opening a section closes the one before; null means that all are
  // closed.
  const [open, setOpen] = useState<TrendChart | null>(initialExpandedChart);
  const date = useLive(() => localClock().date);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is today's is yesterday's after midnight
  useEffect(() => {
    // Belongs to this run of the effect. A load overtaken by another choice or by unmounting still
    // stores its trends under the day it was asked for, but it may no longer end the newer load's
    // wait or show a toast.
    let isShown = true;
    setLoading(true);
    loadDayTrends(day)
      .then(
        (trends) => setKnown((others) => ({ ...others, [day]: trends })),
        (failure) => {
          log.warn("loadHistory", failure);
          if (isShown) showToast("拉取定时历史失败");
        },
      )
      .finally(() => isShown && setLoading(false));
    return () => {
      isShown = false;
    };
  }, [day, date]);

  return (
    <View>
      <View style={styles.header}>
        <AppText role="heading" style={[h5Styles.cardTitle, styles.title]}>
          体征趋势
        </AppText>
        <H5ChipGroup options={DAYS} value={day} onChange={setDay} />
      </View>
      {isLoading ? (
        <BusyRow text="正在拉取定时历史…" />
      ) : (
        CHARTS.map(({ metric, ...look }) => {
          // Undefined until this day has been loaded; the summary and the chart then get an empty
          // series.
          const series = known[day]?.[metric];
          return (
            <CollapsibleSection
              key={metric}
              title={look.title}
              subtitle={summaryOf(series, look.title)}
              open={open === metric}
              onOpenChange={(isOpen) => setOpen(isOpen ? metric : null)}
            >
              <RingSingleVitalChart
                {...look}
                values={series?.values ?? []}
                startTimeMs={series?.startTimeMs}
                intervalMinutes={series?.intervalMinutes}
              />
            </CollapsibleSection>
          );
        })
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.sm },
  title: { flexGrow: 1 },
});
