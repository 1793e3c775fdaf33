/*
 * Lays out home from the night data, the daily insight and the advice its parent hands in. Device,
 * monitoring and clock values are read here through hooks and passed down to the cards. Beside the
 * drawing, it feeds sizes and scroll positions to the impression hook, which needs them together
 * with the revisions of the two insight cards. Taps lead to other pages; home itself changes none
 * of the data.
 */
import { useSyncExternalStore } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { localClock } from "@/core/time";
import { useStored } from "@/core/useStored";
import type { HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import type { AdviceExperiment } from "@/features/mind/insights/experiments/types";
import type { SleepDailyPipelineSnapshot } from "@/features/mind/insights/pipeline/dailyPipeline";
import { currentLiveSensor, subscribeLiveSensor } from "@/features/nights/devices/liveSensor";
import { hasNightDevice, userDevices } from "@/features/nights/devices/userDevices";
import type { SleepConsumptionState } from "@/features/nights/sleep/consumptionState";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { getMonitoringState, subscribeMonitoring } from "@/features/sound/sleepMonitor";
import { Layout, openPage, Spacing, useLive } from "@/ui";
import { HomeFunSection, HomeRecommendationsSection, HomeToolsSection } from "./actions/ActionSections";
import { HomeOverviewCard } from "./cards/HomeOverviewCard";
import { HomeAdviceCard, HomeDeepAnalysisCard, HomeSleepWaveCard } from "./cards/insightCards";
import { adviceTexts, analysisTexts } from "./cards/insightTexts";
import { HomeHeader } from "./HomeHeader";
import { HomePlanCard } from "./HomePlanCard";
import { tonightsRitual } from "./joined";
import { useSleepInsightImpressions } from "./useSleepInsightImpressions";
import { toPage } from "./ways";

interface Props {
  sleep: SleepConsumptionState;
  /**
   * While false, the cards get their loading state and no impressions are counted.
   */
  isReady: boolean;
  /** Nothing lies over home. */
  isSeen: boolean;
  /** The account whose nights these are. */
  session: string | null;
  daily: SleepDailyPipelineSnapshot;
  /**
   * Null when there is no advice; its impression then goes by the state of the target night.
   */
  advice: HomeAdviceDetail | null;
  experiment: AdviceExperiment | null;
}

/**
 * Reduced to a boolean, so a change in the sensor's other values doesn't render home again. The
 * same holds for the monitoring state below.
 */
const isDeviceConnected = () => currentLiveSensor().connected;
const isPhoneMonitoring = () => getMonitoringState().isMonitoring;

/**
 * Leads to the best source there is: the report of last night if it exists, else the devices page
 * for a user whose device records nights, else the manual check-in. The order matters, as a user
 * with a device and a night must reach the report.
 */
function openAnalysis({ lastNight }: SleepConsumptionState, bringsNights: boolean): void {
  if (lastNight) openPage("report", { nightDate: lastNight.nightDate });
  else if (bringsNights) openPage("devices");
  else openPage("checkIn");
}

/** Tonight and last night first, then what was made of them, then everything else. */
export function HomeV3({ sleep, isReady, isSeen, session, daily, advice, experiment }: Props) {
  const insets = useSafeAreaInsets();
  const { lastNight: night, homeNight, targetNightState } = sleep;
  // Tells whether the user has a device that records nights, not whether it is connected now;
  // isConnected below answers that.
  const bringsNights = useStored(userDevices, hasNightDevice);
  const { kind } = homeNight;
  // Falls back to empty text, since both the card texts and the impression's revision are built
  // from it.
  const deltaTitle = daily.insight?.deltaTitle ?? "";
  const summary = daily.bundle?.summary ?? "";
  // The hour is read here once and handed down, so home renders again when it changes and the
  // recommendations follow.
  const hour = useLive(() => localClock().hour);
  const isCheckedIn = useLive(hasMorningCheckInToday);
  const isConnected = useSyncExternalStore(subscribeLiveSensor, isDeviceConnected, isDeviceConnected);
  const isMonitoring = useSyncExternalStore(subscribeMonitoring, isPhoneMonitoring, isPhoneMonitoring);
  const ritualLabel = useLive(tonightsRitual);
  // Counting is on only while home is uncovered and ready. The revision tells one content from the
  // next: a new synthesis time, title or state makes another string, and without a night the first
  // part is simply empty. All three returned handlers must stay wired below: the viewport's
  // layout, the scroll position and the layout of both cards.
  const { onCardLayout, onViewportLayout, onScroll } = useSleepInsightImpressions({
    enabled: isSeen && isReady,
    session,
    analysis: {
      revision: [night?.synthesizedAt, deltaTitle, targetNightState].join(":"),
      coarseState: targetNightState,
    },
    advice: {
      revision: advice?.generatedAt ?? targetNightState,
      coarseState: advice ? "ready" : targetNightState,
    },
  });
  // The bottom padding adds the device's inset to 116, so an inset of 34 makes 150, and it
  // overrides the general padding for that side. Scroll events are throttled to 64 ms, which
  // limits how often the impression hook is called.
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={64}
      onLayout={onViewportLayout}
      onScroll={onScroll}
      contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 116 }]}
    >
      <HomeHeader />
      <HomePlanCard />
      <HomeOverviewCard
        isReady={isReady}
        night={night}
        recentNights={sleep.recentNights}
        homeNight={homeNight}
        isDeviceLinked={bringsNights}
        asksForCheckIn={sleep.shouldPromptCheckIn}
      />
      <HomeDeepAnalysisCard
        texts={analysisTexts({
          night,
          kind,
          summary,
          deltaTitle,
          isLoading: !isReady,
          targetNightState,
          isDeviceLinked: bringsNights,
        })}
        onPress={() => openAnalysis(sleep, bringsNights)}
        onLayout={(event) => onCardLayout("analysis", event)}
      />
      <HomeAdviceCard
        texts={adviceTexts(advice, experiment, kind, !isReady)}
        onPress={() => openPage("homeAdvice")}
        onLayout={(event) => onCardLayout("advice", event)}
      />
      <HomeSleepWaveCard open={toPage("sleepWave")} />
      <View style={styles.sections}>
        <HomeRecommendationsSection isCheckedIn={isCheckedIn} hour={hour} />
        <HomeToolsSection isDeviceConnected={isConnected} isMonitoring={isMonitoring} />
        <HomeFunSection ritualLabel={ritualLabel} />
      </View>
    </ScrollView>
  );
}

/**
 * Layout.column is spread last, so its values win over a gap or padding of the same name.
 */
const styles = StyleSheet.create({
  content: { gap: Spacing["2xl"], padding: Spacing.lg, ...Layout.column },
  sections: { gap: Spacing["3xl"] },
});
