/*
 * Lays out the home page as one scrolling column. One call of useHomeAdvice yields the nights and
 * the daily advice, which are handed down as props, so the check-in strip, last night's card and
 * the device section speak of the same data. What depends on those nights waits for isReady, while
 * the greeting, the plan and tonight's tasks are placed at once. The screen also passes
 * sleep.reload to useHomeVisits, which calls it on each visit and so keeps the nights current.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { localClock } from "@/core/time";
import { useStored } from "@/core/useStored";
import type { SleepConsumptionState } from "@/features/nights/sleep/consumptionState";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { NightSchoolHomeCard } from "@/features/pages/nightSchool/home/NightSchoolHomeCard";
import { ProphecyRevealStrip } from "@/features/pages/nightSchool/home/ProphecyRevealStrip";
import { useHomeAdvice } from "@/features/pages/report/advice/useHomeAdvice";
import { getGreeting } from "@/features/talk/chat/text/companionContent";
import { chosenSleepType, sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import {
  AppText,
  Colors,
  EmptyState,
  GradientCard,
  Layout,
  openPage,
  type PageProps,
  Pressable,
  Spacing,
  TextLink,
  Typography,
  UserAvatar,
  useLive,
} from "@/ui";
import EnergyBar from "../EnergyBar";
import { useEnergyAccount } from "../HomeHeader";
import { HomePlanCard } from "../HomePlanCard";
import { useHomeVisits } from "../useHomeVisits";
import { toPage } from "../ways";
import { AssistCard } from "./AssistCard";
import { shouldShowMorningCheckInStrip } from "./checkInStrip";
import { DeviceSection } from "./DeviceSection";
import { DreamSection } from "./DreamSection";
import { MorningCheckInStrip } from "./MorningCheckInStrip";
import { SleepWeatherCard } from "./SleepWeatherCard";
import { TonightTasks } from "./TonightTasks";

/**
 * Takes no props: the profile, persona and energy account are read here, so the screen needn't
 * know of them.
 */
function Greeting() {
  const profile = useStored(userProfile);
  const { nickname, avatar, avatarUri, gender } = profile;
  // Worked out from the profile and the stored persona together. When nothing comes of it, the
  // line under the greeting is left out instead of standing empty.
  const sleepType = chosenSleepType(profile, useStored(sleepPersona));
  const account = useEnergyAccount();
  const greeting = useLive(getGreeting);
  return (
    <View style={styles.header}>
      <View style={styles.grow}>
        <AppText role="heading" style={styles.greeting}>
          {`${greeting}，${nickname}`}
        </AppText>
        {sleepType ? <AppText style={styles.note}>{sleepType}</AppText> : null}
      </View>
      <EnergyBar compact account={account} onPress={toPage("energyWallet")} />
      <Pressable role="button" aria-label="设置" onPress={() => openPage("settings")} style={styles.area}>
        <UserAvatar avatar={avatar} avatarUri={avatarUri} gender={gender} size={43} />
      </Pressable>
    </View>
  );
}

/**
 * Kept outside the components because the first-night card and the check-in strip share it.
 */
const openCheckIn = () => openPage("checkIn");
const openReport = () => openPage("report");

/**
 * Gets the whole sleep state spread into its props. The record alone decides the form: without one
 * it offers the check-in first and tracking second, with one it shows the weather card.
 */
function LastNight({ lastRecord, recentRecords, scoreLabel }: SleepConsumptionState) {
  // toPage gives back a handler, so nothing opens here; the page opens when onSecondary is called.
  const startTracking = toPage("sleepMonitor");
  if (!lastRecord) {
    return (
      <GradientCard variant="moonlight">
        <EmptyState
          icon="sleep_monitor"
          title="第一晚，从这里开始"
          subtitle="无戒指也能写连载：30 秒晨间打卡点亮第一格；开启监测后，明早会有更完整的结构"
          actionLabel="晨间打卡"
          onAction={openCheckIn}
          secondaryLabel="今晚开始追踪"
          onSecondary={startTracking}
        />
      </GradientCard>
    );
  }
  // From here on lastRecord is known to exist. The card and the link below it lead to the same
  // report.
  return (
    <View style={styles.night}>
      <AppText style={styles.note}>{scoreLabel}</AppText>
      <SleepWeatherCard record={lastRecord} recentRecords={recentRecords} onPress={openReport} />
      <TextLink label="查看睡眠报告 ›" onPress={openReport} />
    </View>
  );
}

/** Home as it was before its present layout. */
export default function OlderHomeScreen({ visible }: PageProps<"home">) {
  // The bottom inset is added to the fixed padding, so the last section can be scrolled clear of
  // the screen's lower edge: an inset of 34 gives 150.
  const insets = useSafeAreaInsets();
  const { sleep, isReady, daily } = useHomeAdvice(true);
  const { lastNight, recentRecords } = sleep;
  // Feeds the strip's rule: nothing before 5; from 22 on the strip stays only if the week holds no
  // night. At 21 it shows with any week, at 23 only with an empty one.
  const hour = useLive(() => localClock().hour);
  const isCheckedIn = useLive(hasMorningCheckInToday);
  // Does nothing while the page isn't visible, hence the flag is passed on and the hook itself is
  // called on each render.
  useHomeVisits(visible, sleep.reload);
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 116 }]}
    >
      <Greeting />
      <HomePlanCard />
      {isReady && shouldShowMorningCheckInStrip(isCheckedIn, hour, recentRecords) ? (
        <MorningCheckInStrip records={recentRecords} onPress={openCheckIn} />
      ) : null}
      {NIGHT_SCHOOL_ENTRY_ENABLED ? <ProphecyRevealStrip lastNight={sleep.lastRecord} /> : null}
      {isReady ? <LastNight {...sleep} /> : null}
      {NIGHT_SCHOOL_ENTRY_ENABLED ? <NightSchoolHomeCard visible={visible} /> : null}
      <AssistCard bundle={daily.bundle} isLoading={!isReady} />
      <TonightTasks />
      <DreamSection />
      <DeviceSection night={lastNight} records={recentRecords} />
    </ScrollView>
  );
}

/**
 * In the header, flex 1 with minWidth 0 makes the greeting give way to the energy bar and the
 * avatar when a nickname is long. The avatar is 43 wide, so area widens what can be pressed to 44.
 */
const styles = StyleSheet.create({
  content: { gap: Spacing.lg, padding: Spacing.lg, ...Layout.column },
  header: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  grow: { flex: 1, minWidth: 0 },
  area: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
  greeting: { ...Typography.styles.navigationTitle, color: Colors.text.primary },
  note: { ...Typography.styles.caption, color: Colors.text.secondary },
  night: { gap: Spacing.sm },
});
