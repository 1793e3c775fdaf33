/*
 * Draws the sleep report in two forms: as a tab with plan, school and experiment cards, and as the
 * page of one requested night with a back button and a way to the full report. useSleepConsumption
 * delivers the nights, reportView turns them into texts and a mode, the pipeline adds insight and
 * advice, and the cards draw what they are handed. The mode "zero" holds back the pipeline and the
 * extras. Two effects follow visibility and night: one logs the opening, the other scrolls to the
 * top.
 */
import { type ComponentRef, useEffect, useEffectEvent, useRef } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { openNightEntry } from "@/features/mind/cbti/openNightEntry";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { isUrgent } from "@/features/mind/insights/advice/selection";
import { logAdviceAnalytics } from "@/features/mind/insights/adviceAnalytics";
import { useSleepDailyPipeline } from "@/features/mind/insights/pipeline/useDailyPipeline";
import {
  buildWeekNarrativePresentation,
  buildZeroDataNarrativePresentation,
} from "@/features/mind/insights/rollingWeek";
import { hasNightDevice, userDevices } from "@/features/nights/devices/userDevices";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { buildReportStageTrends } from "@/features/nights/sleepCharts/stageTrends";
import { sleepRadarPoints } from "@/features/nights/sleepWording/sleepRadar";
import { ExpertMatches, useExpertMatches } from "@/features/pages/experts/ExpertMatches";
import { emitCompanionIntent } from "@/features/talk/intents";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { sleepPersona } from "@/features/user/profile/personaStore";
import {
  AppText,
  Button,
  Colors,
  H5IconTile,
  H5SecondaryHeader,
  H5TabHeader,
  type KitIcon,
  Layout,
  ListRow,
  openPage,
  type PageProps,
  Pressable,
  Spacing,
  TabBarHeight,
  useLive,
} from "@/ui";
import { Brain, History, MessageCircle, MoonStar, Stethoscope, Sunrise } from "@/ui/lineIcons";
import { cardStyles } from "./cards/cardStyles";
import { InsightCard } from "./cards/InsightCard";
import { NightSchoolCards } from "./cards/nightSchoolCards";
import { AnomalyCard, CorrelationCard } from "./cards/observationCards";
import { PillowBreathReportCard } from "./cards/PillowBreathReportCard";
import { SoundAttributionCard } from "./cards/SoundAttributionCard";
import { WeekExperimentCard } from "./cards/WeekExperimentCard";
import { EmptyWeekCard, WeeklyNarrativeCard } from "./cards/WeeklyNarrativeCard";
import { BreathingSection, ScoreBlock, StructureSection, TrendsSection } from "./nightSections";
import { PlanSection } from "./PlanSection";
import { WeeklyPortraitCard } from "./portrait/WeeklyPortraitCard";
import { buildWeeklyPortrait } from "./portrait/weeklyPortrait";
import { reportView } from "./reportView";
import { useLatestExperiment } from "./useLatestExperiment";
import { useReportExtras } from "./useReportExtras";

/**
 * The question travels as an intent and not as a page parameter, so the two calls belong together:
 * opening the page alone would bring no message.
 */
function askVelmo(initialMessage: string): void {
  emitCompanionIntent({ initialMessage });
  openPage("companion");
}

/**
 * Takes the icon as a component, not as a drawn element, so that size, stroke and color are set
 * here once for both rows.
 */
const Way = ({ Icon, label, onPress }: { Icon: KitIcon; label: string; onPress: () => void }) => (
  <ListRow
    label={label}
    icon={<Icon size={19} strokeWidth={1.7} color={Colors.brand.primaryLight} />}
    iconBg={Colors.brand.primaryGlow}
    showChevron
    onPress={onPress}
    style={cardStyles.plainRow}
  />
);

/** The report: the night first, then its week. Of a night that was asked for, only what belongs to that night. */
export default function ReportScreen({ visible, onClose, nightDate }: PageProps<"report">) {
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null);
  const experts = useExpertMatches();
  const persona = useStored(sleepPersona);
  const sleep = useSleepConsumption(visible, nightDate);
  // Two sets of nights are in use: `nights`, the analysis set, feeds the pipeline, the extras and
  // the experiment, while recentNights feeds the trends and the sound card.
  const { lastNight, ready, recentNights, recentRecords, analysisRecentNights: nights, targetNightDate } = sleep;
  // Decides between the two forms. It tests the parameter itself and not the night found, so a
  // requested night without a record still gets its own page.
  const isRequested = nightDate !== undefined;
  const planMode = usePlanMode();
  const last = useLive(() => getLastNightDate());
  const bringsNights = useStored(userDevices, hasNightDevice);
  const view = reportView({ ...sleep, deviceLinked: bringsNights }, last, isRequested);
  // The insight is kept behind the other tabs, where home needs it: taken away, it would be drawn anew at each return.
  const daily = useSleepDailyPipeline({ lastNight, recentNights: nights, planMode }, view.mode !== "zero");
  const { insight, adviceDetail: advice } = daily;
  // Unlike the pipeline above, the extras also wait for the page to be visible.
  const { correlations, anomaly } = useReportExtras(nights, visible && view.mode !== "zero");
  // The experiment card is drawn on the tab alone, so a requested night doesn't ask for it.
  const experiment = useLatestExperiment(nights, visible && !isRequested);
  const trends = buildReportStageTrends(recentNights, 7, nightDate ?? targetNightDate);
  // lastNight can be another night than the target. If the target is night 12 and lastNight is
  // night 11, the insight card gets trends built for night 11, while the trends section stays with
  // night 12. When both agree, or there is no lastNight, one result serves both.
  const insightTrends =
    lastNight && lastNight.nightDate !== targetNightDate
      ? buildReportStageTrends(nights, 7, lastNight.nightDate)
      : trends;
  // A plan can forbid talk of the week's sleep duration. Then narrative and portrait are both
  // false, and the cards below have to test this flag as well, because a false narrative alone
  // would look like an empty week.
  const tellsWeek = useLive(() => !planBlocksNow("weeklyDurationNarrative"));
  // Looks at all records, not just the recent ones: someone with older nights gets the week's
  // narrative, and the zero-data text, built from the persona, is left to those who have none.
  const hasSlept = sleep.allRecords.length > 0;
  const narrative =
    tellsWeek &&
    (hasSlept
      ? buildWeekNarrativePresentation(recentRecords, targetNightDate)
      : buildZeroDataNarrativePresentation(persona, targetNightDate));
  const portrait = tellsWeek && buildWeeklyPortrait(recentRecords, persona, targetNightDate);
  // On a past night's page check-in and night entry both write into that night.
  const night = nightDate ? { nightDate } : {};

  const shownNight = lastNight?.nightDate;
  // Reads the view and the night's state as they are when the effect fires. As an effect event it
  // stays out of the dependencies, so a change of state alone logs nothing more.
  const noteOpening = useEffectEvent(() => {
    const coarseState = view.isHistorical ? "history" : sleep.targetNightState;
    logAdviceAnalytics({ name: "analysis_detail_open", origin: "report", coarseState });
  });
  // Logs once the page is visible, loaded and has a night to show, and again when it is reopened
  // or the night changes. Without a night nothing is logged.
  useEffect(() => {
    if (visible && ready && shownNight) noteOpening();
  }, [visible, ready, shownNight]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: from one night's page to the next it begins at the top, too
  useEffect(() => {
    if (visible) scroll.current?.scrollTo({ y: 0, animated: false });
  }, [visible, nightDate]);

  // Waits for `ready`, or the sync button would flash up while nights are still loading. It also
  // needs a linked night device: without one there is nothing to sync, and the tiles below offer
  // check-in and manual entry.
  const needsSync = ready && !lastNight && bringsNights;
  const history = (
    <Pressable role="button" aria-label="睡眠历史" onPress={() => openPage("sleepHistory")} style={styles.way}>
      <History size={22} color={Colors.text.secondary} />
    </Pressable>
  );
  // The night is the insight card's key, so a change of night mounts it afresh. Without lastNight
  // the card gets no insight, and the companion question falls back to the view's own. Urgent
  // advice is shown for the current night alone, and the advice page receives a night just for a
  // historical view. The breath card needs snore data whose source is the pillow, and the school
  // cards are mounted while the tab is visible and ready.
  return (
    <View style={styles.page}>
      {isRequested ? <H5SecondaryHeader eyebrow={view.eyebrow} title={view.title} onBack={onClose} /> : null}
      <ScrollView
        ref={scroll}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.content, isRequested && styles.below]}
      >
        <View>
          {isRequested ? null : <H5TabHeader eyebrow={view.eyebrow} title={view.title} trailing={history} isIcon />}
          <InsightCard
            key={shownNight ?? targetNightDate}
            insight={lastNight ? insight : null}
            isLoading={!ready}
            trends={insightTrends}
            emptyMessage={view.emptyMessage}
            urgentAdvice={advice && isUrgent(advice) && !view.isHistorical ? advice.title : undefined}
            adviceLabel={view.adviceLabel}
            isSecond={needsSync}
            onOpenAdvice={() => openPage("homeAdvice", view.isHistorical ? { nightDate: shownNight ?? nightDate } : {})}
            onOpenEvidence={() => logAdviceAnalytics({ name: "analysis_evidence_open", origin: "report" })}
          />
        </View>
        {needsSync ? <Button label="前往设备同步" fullWidth onPress={() => openPage("devices")} /> : null}
        {isRequested ? null : <PlanSection />}
        <ScoreBlock view={view} />
        <View style={styles.tiles}>
          <H5IconTile
            plain
            Icon={Sunrise}
            title="打卡"
            style={styles.tile}
            onPress={() => openPage("checkIn", night)}
          />
          <H5IconTile plain Icon={MoonStar} title="录入" style={styles.tile} onPress={() => openNightEntry(night)} />
          <H5IconTile plain Icon={History} title="历史" style={styles.tile} onPress={() => openPage("sleepHistory")} />
          <H5IconTile
            plain
            Icon={MessageCircle}
            title="问Velmo"
            style={styles.tile}
            onPress={() => askVelmo((lastNight && insight?.companionPrompt) || view.question)}
          />
        </View>
        {isRequested ? (
          <Button label="查看完整睡眠报告" variant="ghost" fullWidth onPress={() => openPage("report")} />
        ) : null}
        <StructureSection view={view} night={lastNight} />
        <TrendsSection trends={trends} isEmpty={view.mode === "zero"} />
        <AppText style={cardStyles.note}>{view.hint}</AppText>
        <BreathingSection breathing={view.breathing} />
        {lastNight?.fieldSources?.snore?.source === "pillow_ble" ? (
          <PillowBreathReportCard nightDate={lastNight.nightDate} />
        ) : null}
        {narrative && tellsWeek ? <WeeklyNarrativeCard presentation={narrative} /> : null}
        {!narrative && tellsWeek && !isRequested ? <EmptyWeekCard /> : null}
        {visible && ready && !isRequested ? <NightSchoolCards records={sleep.allRecords} /> : null}
        {portrait && tellsWeek ? (
          <WeeklyPortraitCard portrait={portrait} radarValues={sleepRadarPoints(lastNight, recentRecords)} />
        ) : null}
        <CorrelationCard insights={correlations} />
        <AnomalyCard story={anomaly} />
        <SoundAttributionCard nights={recentNights} />
        {isRequested ? null : <WeekExperimentCard experiment={experiment} />}
        <View>
          <Way Icon={Stethoscope} label="问专家" onPress={experts.match} />
          <Way Icon={Brain} label="我的尝试" onPress={() => openPage("sleepExperiments")} />
        </View>
        <ExpertMatches {...experts} />
      </ScrollView>
    </View>
  );
}

/**
 * The bottom padding lets the last rows scroll clear of the tab bar. Four tiles at a basis of 20%
 * claim 80% of the row, which leaves room for the gaps, and growing fills the rest. Where the row
 * is narrower than 4 × 76 = 304 plus three gaps, the minimum width makes them wrap.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  content: {
    padding: Spacing.lg,
    paddingBottom: TabBarHeight + 100,
    gap: Spacing["2xl"],
    ...Layout.column,
  },
  /** Room below the header; the other one has it already. */
  below: { paddingTop: Spacing.sm },
  way: { width: 48, height: 48, alignItems: "center", justifyContent: "center" },
  tiles: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  tile: { flexGrow: 1, flexBasis: "20%", minWidth: 76 },
});
