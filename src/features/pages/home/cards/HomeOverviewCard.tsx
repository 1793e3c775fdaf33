/*
 * Decides what the overview card on home shows. HomeOverviewCard first puts a live heart rate into
 * the night and asks the plan mode whether the score has to stay hidden; if so, the plan's card
 * takes over with texts from planOverview. Otherwise DefaultOverviewCard shows a skeleton until
 * the data is ready, an invitation when there is no night, or else the score or told words with
 * metrics from nightOverview. Each of these outcomes is drawn inside OverviewCardShell, so the
 * frame stays while the content changes.
 */
import { StyleSheet, View } from "react-native";
import { getDiaryEntrySync } from "@/features/mind/cbti/store/planStore";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { planBlocks, usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { withBedRates } from "@/features/nights/sleep/bedRates";
import type { HomeNightPresentation } from "@/features/nights/sleep/homeNight";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepNight } from "@/features/nights/sleep/types";
import { isToldByLying, leadSource, nightLead, scoreText } from "@/features/nights/sleepWording/nightLead";
import { syncNightNow } from "@/features/pages/devices/nightSync";
import { AppText, Button, Colors, H5Lead, openPage, Spacing, Typography, useLive } from "@/ui";
import { HomeSleepTrend } from "./HomeSleepTrend";
import { OverviewCardShell, OverviewMetrics, overviewStyles } from "./overviewParts";
import { nightOverview, planOverview } from "./overviewTexts";

interface Props {
  isReady: boolean;
  /** Last night, or the newest one before it. */
  night: SleepNight | null;
  recentNights: readonly SleepNight[];
  homeNight: HomeNightPresentation;
  isDeviceLinked: boolean;
  /** Only the user can tell of last night, and hasn't. */
  asksForCheckIn: boolean;
}

/** While a plan keeps the score out of sight: what the night was for the plan. */
function PlanOverviewCard({ night }: Pick<Props, "night">) {
  const date = useLive(() => getLastNightDate());
  const entry = useCbtiState(() => getDiaryEntrySync(date));
  const fact = useCbtiState(({ nightFacts }) => nightFacts.find(({ nightDate }) => nightDate === date) ?? null);
  // The night handed in may be an older one, so it counts here only if its date is last night's.
  // Otherwise its heart rate would stand beside the diary and facts of another date.
  const { eyebrow, line, metrics } = planOverview({ entry, fact, night: night?.nightDate === date ? night : null });
  return (
    <OverviewCardShell accessibilityLabel="昨晚">
      <AppText style={overviewStyles.eyebrow}>{eyebrow}</AppText>
      <AppText style={[overviewStyles.title, styles.middle]}>{line}</AppText>
      <OverviewMetrics metrics={metrics} />
    </OverviewCardShell>
  );
}

/**
 * Later styles in each array win: the first bar is 18 high instead of 40, the second 104, and the
 * last keeps 40 and the full width.
 */
const Skeleton = () => (
  <OverviewCardShell accessibilityLabel="正在读取睡眠数据">
    <View style={[styles.bar, styles.shortBar]} />
    <View style={[styles.bar, styles.block]} />
    <View style={styles.bar} />
  </OverviewCardShell>
);

const NO_NIGHT = "还没有睡眠记录";

function EmptyOverview({ isDeviceLinked, homeNight }: Pick<Props, "isDeviceLinked" | "homeNight">) {
  const isLinked = isDeviceLinked;
  return (
    <OverviewCardShell accessibilityLabel={NO_NIGHT}>
      <AppText style={overviewStyles.eyebrow}>{homeNight.overviewEyebrow}</AppText>
      <View style={styles.middle}>
        <H5Lead>{NO_NIGHT}</H5Lead>
      </View>
      <AppText style={overviewStyles.text}>
        {isLinked
          ? "设备已绑定。同步昨夜，或先用 30 秒晨间打卡点亮一晚。"
          : "戒指、雷达、手机监测或 30 秒晨间打卡，都可以点亮第一晚。"}
      </AppText>
      <View style={[overviewStyles.buttons, styles.end]}>
        <Button label="晨间打卡" onPress={() => openPage("checkIn")} />
        <Button
          variant="secondary"
          label={isLinked ? "同步设备" : "连接设备"}
          onPress={() => {
            // The sync is started without waiting for it, so the devices page opens at once.
            // Without a linked device the same button only opens the page.
            if (isLinked) void syncNightNow();
            openPage("devices");
          }}
        />
      </View>
    </OverviewCardShell>
  );
}

function DefaultOverviewCard({ isReady, night, recentNights, homeNight, isDeviceLinked, asksForCheckIn }: Props) {
  // This has to come before the check for a missing night, or a user with records would be told
  // that there are none while they are still loading.
  if (!isReady) return <Skeleton />;
  if (!night || homeNight.kind === "empty") return <EmptyOverview {...{ isDeviceLinked, homeNight }} />;
  const { score, metrics } = nightOverview(night);
  // Who tells of his nights himself has no scores to compare.
  const hasTrend = recentNights.some((one) => nightOverview(one).score !== null);
  // Words replace the figure only where there is no score, with nightLead as the fallback for
  // scoreText. The test is for null, so a score of 0 is still shown as a number with its unit. The
  // dash below is left for a night that has neither score nor words.
  const told = score === null ? (scoreText(night) ?? nightLead(night)) : undefined;
  return (
    <OverviewCardShell accessibilityLabel={homeNight.overviewEyebrow}>
      <AppText style={overviewStyles.eyebrow}>{homeNight.overviewEyebrow}</AppText>
      <View style={styles.night}>
        <View style={[styles.panel, hasTrend && styles.besideTrend]}>
          <View style={styles.figure}>
            <AppText style={told ? styles.told : styles.score}>{score ?? told ?? "—"}</AppText>
            {score === null ? null : <AppText style={overviewStyles.text}>分</AppText>}
          </View>
          <View style={styles.pill}>
            <AppText style={styles.source}>
              {homeNight.missedLastNight && !isToldByLying(night) ? "历史记录" : leadSource(night)}
            </AppText>
          </View>
        </View>
        {hasTrend ? (
          <View style={styles.trend}>
            <HomeSleepTrend nights={recentNights} />
          </View>
        ) : null}
      </View>
      {asksForCheckIn ? (
        <Button size="sm" label="晨间打卡" onPress={() => openPage("checkIn")} style={styles.start} />
      ) : null}
      <OverviewMetrics metrics={metrics} />
    </OverviewCardShell>
  );
}

/** The night that home shows, at one look. */
export function HomeOverviewCard({ night: given, ...props }: Props) {
  // The result is null both without a night and without a rate. Null then means below that the
  // night is passed on as it came.
  const heart = useLive(() => (given && withBedRates(given).avgHeartRate) ?? null);
  // The rate goes into a shallow copy, so the night object owned by the caller is not changed.
  const night = given && heart !== null ? { ...given, avgHeartRate: heart } : given;
  const mode = usePlanMode();
  // In a pause no diary is asked for, so the plan has no night to show.
  const isPaused = mode.status === "paused" || mode.status === "safety_paused";
  // Until the data is ready the plan's card must wait, so that the skeleton shows instead of a
  // plan without its night. In a pause the normal card comes back, even if the plan mode would
  // still block the score.
  const isScoreHidden = props.isReady && !isPaused && planBlocks("sleepScorePrimary", mode);
  if (isScoreHidden) return <PlanOverviewCard night={night} />;
  // After the six weeks the plan's own card still asks for the diary: one question a morning is enough.
  const asksForCheckIn = props.asksForCheckIn && mode.level !== "partial";
  // The spread of props comes first because it still holds the caller's asksForCheckIn; in the
  // other order that value would overwrite the one narrowed above. The night was taken out of
  // props, so it has to be handed on here.
  return <DefaultOverviewCard {...props} {...{ night, asksForCheckIn }} />;
}

const grey = "rgba(255,255,255,0.07)";
const styles = StyleSheet.create({
  start: { alignSelf: "flex-start" },
  /** Middle and end each take half of the room that a short card leaves. */
  middle: { marginTop: "auto" },
  end: { marginTop: "auto" },
  bar: { height: 40, borderRadius: 12, backgroundColor: grey },
  shortBar: { width: "34%", height: 18 },
  block: { width: "66%", height: 104 },
  night: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  panel: { flexShrink: 1, minWidth: 104, alignItems: "flex-start", gap: Spacing.xs },
  besideTrend: { maxWidth: "55%" },
  figure: { flexDirection: "row", alignItems: "baseline", gap: 2 },
  score: {
    fontSize: 72,
    lineHeight: 78,
    letterSpacing: -2,
    fontWeight: "300",
    color: Colors.text.primary,
    fontVariant: ["tabular-nums"],
  },
  told: { ...Typography.styles.display, fontFamily: Typography.fontFamily.brandBold, color: Colors.text.primary },
  pill: {
    paddingHorizontal: Spacing.sm,
    paddingVertical: 3,
    borderRadius: 99,
    backgroundColor: "rgba(139,157,255,0.2)",
  },
  source: { ...Typography.styles.caption, fontFamily: Typography.fontFamily.bodyMedium, color: "#C3C9F2" },
  trend: { flex: 1, minWidth: 0 },
});
