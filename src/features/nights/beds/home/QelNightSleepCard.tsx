/*
 * Shows one bed's last night as the cloud worked it out: length, times, stages, depth and vitals.
 * The hook reads summary and epochs together, turns the epochs into strip and bars, and holds the
 * result under the key it was asked for; the card draws from that held night alone. A changed bed,
 * refresh key, date or press of 刷新 makes a new key, which hides the old night at once and starts a
 * new read. A failed read falls back to the held night if bed and date are the same. Duration
 * decides between figures and the empty text, so a summary of 0 minutes counts as no night.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { clockText, parseTimeText } from "@/core/time";
import { CLOUD_OUT_OF_REACH } from "@/features/nights/deviceCore/contract/failures";
import { useLastNightDate } from "@/features/nights/sleep/useLastNightDate";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { tellHomeNight } from "@/features/nights/sleepWording/format";
import { AppText, BusyRow, Colors, LiveText, Spacing, TextLink, Typography, useReadingWindow } from "@/ui";
import { fetchBedNight } from "../nights";
import { fetchSleepEpochs, type IotSleepSummary } from "../qel/iotApi";
import { UNKNOWN } from "../qel/viewFields";
import { hasStages, nightDuration, nightLegend, nightShares, STAGE_COLORS } from "./nightShares";
import { buildDepthBars, buildStrip } from "./nightStrip";
import { rateText } from "./vitalValues";

/**
 * A word that isn't listed here is shown as it came, and an empty or absent one as UNKNOWN.
 */
const CONFIDENCE: Readonly<Record<string, string>> = { low: "低", medium: "中", high: "高" };
/**
 * In percent of the column's height, so that a measured depth of 0 still leaves a stub and differs
 * from a column with no measurement.
 */
const LEAST_BAR = 6;

interface Night {
  sn: string;
  nightDate: string;
  /**
   * Null also without a bed to ask for, and after a failed read with nothing older to show.
   */
  summary: IotSleepSummary | null;
  strip: ReturnType<typeof buildStrip>;
  bars: ReturnType<typeof buildDepthBars>;
  /** Nobody could say how the night was: what shows is what was read before, if anything. */
  isUnread?: boolean;
}

/** `known` stays where the server can't be asked. */
async function loadNight(sn: string, nightDate: string, known: Night | undefined): Promise<Night> {
  // What an empty `sn` gets, without a request and without `isUnread`, so the card then shows its
  // empty text and no failure.
  const nothing = { sn, nightDate, summary: null, strip: [], bars: [] };
  if (!sn) return nothing;
  try {
    // Both or neither: if one request fails, the other's answer is dropped too, so figures and
    // strip come from the same read.
    const [summary, epochs] = await Promise.all([fetchBedNight(sn, nightDate), fetchSleepEpochs(sn, nightDate)]);
    return { sn, nightDate, summary, strip: buildStrip(epochs), bars: buildDepthBars(epochs) };
  } catch {
    // An older night may stand in just for the same bed and the same date; otherwise one bed's
    // figures would appear under another.
    const isSame = known?.sn === sn && known.nightDate === nightDate;
    // The copy keeps the older figures and marks them. It is held in turn, so they outlast several
    // failures in a row until a read succeeds and brings a night without the mark.
    return { ...(isSame ? known : nothing), isUnread: true };
  }
}

/** Null while it is being read. */
function useLastNight(sn: string, refreshKey: string | number | undefined) {
  const [reloads, setReloads] = useState(0);
  // Stays in place during a new read, because `loadNight` may need it as a fallback.
  const [held, setHeld] = useState<{ key: string; night: Night }>();
  // The page may lie open until the next morning.
  const nightDate = useLastNightDate();
  // Everything that calls for a new read, in one string: bed "A", refresh key 3 and two reloads
  // begin "A,3,2,". An absent refresh key joins as an empty piece.
  const key = [sn, refreshKey, reloads, nightDate].join();
  // An effect event sees the latest `held` without making it a dependency. As a dependency, `held`
  // would start another read after each finished one, without end.
  const load = useEffectEvent(() => loadNight(sn, nightDate, held?.night));
  useEffect(() => {
    // Cleared when the key changes or the card goes away, so a slow answer to an earlier question
    // can't overwrite a later one. `loadNight` turns failed requests into a night, hence no catch
    // here.
    let isWanted = true;
    void load().then((night) => isWanted && setHeld({ key, night }));
    return () => {
      isWanted = false;
    };
  }, [key]);
  // Comparing keys while rendering gives null in the very render where the key changes, before the
  // effect has run, so old figures don't flash up under a new bed or date.
  return { night: held?.key === key ? held.night : null, reload: () => setReloads((count) => count + 1) };
}

function clockOf(time: string | undefined): string {
  const at = parseTimeText(time);
  // Compared with null and not by truthiness, so a parsed value of 0 would still be told as a
  // time.
  return at === null ? UNKNOWN : clockText(at);
}

const Vital = ({ label, value }: { label: string; value: string }) => (
  <View style={styles.vital}>
    <AppText style={styles.quiet}>{label}</AppText>
    <AppText style={styles.value}>{value}</AppText>
  </View>
);

const Legend = ({ color, label }: { color: string; label: string }) => (
  <View style={styles.entry}>
    <View style={[styles.dot, { backgroundColor: color }]} />
    <AppText style={styles.quiet}>{label}</AppText>
  </View>
);

/** How the night went on, each cell as wide as the others. */
const Strip = ({ cells }: { cells: Night["strip"] }) => (
  <View aria-hidden style={styles.strip}>
    {cells.map((stage, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its place in the night
      <View key={index} style={[styles.cell, { backgroundColor: STAGE_COLORS[stage] }]} />
    ))}
  </View>
);

/**
 * A depth of 50 fills half of the 48 high row at opacity 0.35 + 0.325 = 0.675; a depth of 0 gets
 * 6% at 0.35. A null depth keeps its empty column, so the bars after it stay at their place in the
 * night.
 */
const Depth = ({ bars }: { bars: Night["bars"] }) => (
  <View style={styles.depth}>
    <AppText style={styles.quiet}>睡眠深度指数</AppText>
    <View aria-hidden style={styles.bars}>
      {bars.map((depth, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: as above
        <View key={index} style={styles.column}>
          {depth === null ? null : (
            <View
              style={[styles.bar, { height: `${Math.max(LEAST_BAR, depth)}%`, opacity: 0.35 + (0.65 * depth) / 100 }]}
            />
          )}
        </View>
      ))}
    </View>
  </View>
);

/** Another device may have measured the same night, and every other page shows its figures. */
function useOtherLength({ nightDate, durationMinutes = 0 }: IotSleepSummary): string | null {
  const { lastNight } = useSleepConsumption(true, nightDate);
  // With no other figure this is 0, which the check below takes as nothing to tell.
  const told = lastNight?.durationMinutes ?? 0;
  // A minute's difference passes as rounding: against 452 here, 453 stays untold and 454 is shown.
  return lastNight && told > 0 && Math.abs(told - durationMinutes) > 1 ? tellHomeNight(lastNight) : null;
}

/**
 * Mounted just for a night with a duration, so the second lookup in `useOtherLength` isn't made
 * while the card is busy or empty.
 */
function NightBody({ summary, strip, bars }: { summary: IotSleepSummary } & Pick<Night, "strip" | "bars">) {
  const { width, readingScale } = useReadingWindow();
  const otherLength = useOtherLength(summary);
  const { durationMinutes, sleepStart, sleepEnd, awakenings, confidence = "", avgHeartRate, avgBreathRate } = summary;
  // Large text or a narrow window puts the times below the duration, where they would otherwise
  // have to share one row.
  const isStacked = readingScale >= 1.2 || width < 360;
  // The minutes become flexGrow on a basis of 0, so widths follow them: 90 of 452 minutes take
  // about a fifth of the bar, gaps aside. No shares, no bar.
  const shares = nightShares(summary);
  return (
    <>
      <View style={[styles.main, isStacked && styles.stacked]}>
        <View>
          <AppText style={styles.duration}>{nightDuration(durationMinutes)}</AppText>
          <AppText style={styles.quiet}>睡眠时长</AppText>
        </View>
        <View style={styles.times}>
          <AppText style={styles.time}>{`入睡 ${clockOf(sleepStart)}`}</AppText>
          <AppText style={styles.time}>{`起床 ${clockOf(sleepEnd)}`}</AppText>
        </View>
      </View>
      {otherLength ? <AppText style={styles.quiet}>{otherLength}</AppText> : null}
      <AppText style={styles.quiet}>
        {`夜醒 ${awakenings ?? UNKNOWN} 次 · 置信 ${(CONFIDENCE[confidence] ?? confidence) || UNKNOWN}`}
      </AppText>
      {shares.length ? (
        <View aria-hidden style={styles.shares}>
          {shares.map(({ key, minutes, color }) => (
            <View key={key} style={{ flexGrow: minutes, flexBasis: 0, backgroundColor: color }} />
          ))}
        </View>
      ) : null}
      <View style={styles.legend}>
        {nightLegend(summary).map(({ key, label, color }) => (
          <Legend key={key} color={color} label={label} />
        ))}
        {hasStages(summary) ? <AppText style={styles.quiet}>分期为估算</AppText> : null}
      </View>
      {strip.length ? <Strip cells={strip} /> : null}
      {bars.some((depth) => depth !== null) ? <Depth bars={bars} /> : null}
      <View style={styles.vitals}>
        {(avgHeartRate ?? null) === null ? null : <Vital label="平均心率" value={perMinute(avgHeartRate)} />}
        <Vital label="平均呼吸" value={perMinute(avgBreathRate)} />
      </View>
    </>
  );
}

function perMinute(rate: number | null | undefined): string {
  // An absent rate goes in as 0 and is left to `rateText`; the unit is added just to a real
  // figure, never behind UNKNOWN. A rate of 14.6 is told as 15.
  const text = rateText(Math.round(rate ?? 0));
  return text === UNKNOWN ? text : `${text} 次/分`;
}

interface Props {
  sn: string;
  /** The night is read anew whenever this changes. */
  refreshKey?: string | number;
}

/** What the server makes of last night, for one bed. */
export function QelNightSleepCard({ sn, refreshKey }: Props) {
  const { night, reload } = useLastNight(sn, refreshKey);
  const summary = night?.summary;
  // Covers a missing summary, a missing duration and 0 alike. Together with `night` and `isUnread`
  // it picks what shows: busy row, figures, figures with a notice, notice alone, or empty text.
  const hasNight = (summary?.durationMinutes ?? 0) > 0;
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <AppText role="heading" style={styles.eyebrow}>
          昨夜睡眠
        </AppText>
        <View style={styles.aside}>
          {summary ? <AppText style={styles.quiet}>{summary.nightDate}</AppText> : null}
          <TextLink label="刷新" onPress={reload} />
        </View>
      </View>
      {night ? null : <BusyRow text="正在读取云端睡眠推算…" />}
      {night?.isUnread ? (
        <LiveText style={styles.quiet}>
          {hasNight
            ? `${CLOUD_OUT_OF_REACH}。这是刚才读到的。`
            : `昨夜睡眠没有读到。${CLOUD_OUT_OF_REACH}，再点“刷新”。`}
        </LiveText>
      ) : null}
      {night && summary && hasNight ? <NightBody summary={summary} strip={night.strip} bars={night.bars} /> : null}
      {night && !night.isUnread && !hasNight ? (
        <View style={styles.empty}>
          <AppText style={styles.time}>今晚入睡后自动生成</AppText>
          <AppText style={styles.quiet}>枕头/床垫每 30 秒聚合一次，凌晨起即可查看昨夜结果</AppText>
        </View>
      ) : null}
    </View>
  );
}

/**
 * Digits of equal width keep figures from shifting when they change. The inner `as const` holds
 * the literal type, which would widen to string and no longer fit a text style.
 */
const TABULAR = { fontVariant: ["tabular-nums" as const] };

/**
 * The shares bar and the strip clip their children, which gives the square segments at both ends
 * the round corners of the row.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  header: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", justifyContent: "space-between", gap: 4 },
  eyebrow: { ...Typography.styles.secondaryAction, color: Colors.brand.primaryLight },
  aside: { flexDirection: "row", alignItems: "center", gap: Spacing.lg },
  quiet: { ...Typography.styles.caption, ...TABULAR, color: Colors.text.muted },
  empty: { gap: Spacing.xs, paddingVertical: Spacing.sm },
  main: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: Spacing.md },
  stacked: { flexDirection: "column", alignItems: "flex-start" },
  duration: { ...Typography.styles.displaySecondary, ...TABULAR, color: Colors.text.primary },
  times: { gap: 2 },
  time: { ...Typography.styles.rowTitle, ...TABULAR, color: Colors.text.secondary },
  shares: {
    flexDirection: "row",
    gap: 2,
    height: 12,
    borderRadius: 6,
    overflow: "hidden",
    backgroundColor: Colors.bg.card3,
  },
  legend: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.md, rowGap: Spacing.xs },
  entry: { flexDirection: "row", alignItems: "center", gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  strip: { flexDirection: "row", height: 20, borderRadius: 6, overflow: "hidden" },
  cell: { flex: 1 },
  depth: { gap: Spacing.xs },
  bars: { flexDirection: "row", gap: 1, height: 48 },
  column: { flex: 1, justifyContent: "flex-end" },
  bar: { borderRadius: 1, backgroundColor: Colors.semantic.success },
  vitals: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xl },
  vital: { gap: 2 },
  value: { ...Typography.styles.rowTitle, ...TABULAR, color: Colors.text.primary },
});
