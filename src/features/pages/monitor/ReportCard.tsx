/*
 * Builds the report of a session that can be judged, from the greeting down to the advice and its
 * reward. `ReportCard` gets all its words from one call to `describeInWords`, fed with the
 * session, the plan block and the signs its caller found, and passes them to small parts. The
 * score and the figures appear only if somebody slept; the verdict, the stage bar and the advice
 * are shown either way. A claim goes through `claimNightReward`, while the claimed look of the
 * button is read from the session and not kept here.
 */
import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { ScoreRing } from "@/features/nights/sleepCharts/ScoreRing";
import { getStageColor, type SleepMonitorSession, timesAwake, wholeStages } from "@/features/sound/sleepMonitor";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import {
  AnimatedAppText,
  AppText,
  Button,
  Colors,
  H5SectionHeader,
  H5Surface,
  h5Styles,
  Spacing,
  showToast,
  TextLink,
  Typography,
  useLive,
  useStackedLayout,
} from "@/ui";
import { type Advice, describeInWords, minutesAsleep, type NightSigns } from "./reportTexts";
import { claimNightReward } from "./reward";
import { StageBar } from "./StageBar";

/**
 * How far below its place the greeting starts, in layout points.
 */
const RISE = 12;
const STORY_LINES = 4;

function VelmoGreeting({ text }: { text: string }) {
  // The lazy initial value makes one `Animated.Value` and keeps it over rerenders. The effect
  // depends on it, so a new one in each render would start the entrance again each time.
  const [arrival] = useState(() => new Animated.Value(0));
  useEffect(() => {
    Animated.timing(arrival, { toValue: 1, duration: 500, useNativeDriver: true }).start();
  }, [arrival]);
  // One value drives both styles: at 0.5 the text is half opaque and 6 points below its place.
  // Opacity and transform can both run on the native driver, which the timing above asks for.
  const translateY = arrival.interpolate({ inputRange: [0, 1], outputRange: [RISE, 0] });
  return (
    <AnimatedAppText style={[styles.text, { opacity: arrival, transform: [{ translateY }] }]}>{text}</AnimatedAppText>
  );
}

function MetricBox({ label, value, sub, color }: { label: string; value: string; sub?: string; color?: string }) {
  // In the stacked layout a box starts from 42% of the width instead of 28%, so about two stand in
  // a row rather than three. `accessible` makes a screen reader take value and label as one item.
  const isWide = useStackedLayout();
  return (
    <View accessible style={[styles.metric, isWide && styles.metricWide]}>
      <AppText style={styles.metricValue}>{value}</AppText>
      <AppText style={styles.quiet}>
        {label}
        {sub ? <AppText style={{ color }}>{` ${sub}`}</AppText> : null}
      </AppText>
    </View>
  );
}

/** The figures of a sleep; only where somebody slept. */
function Metrics({ session }: { session: SleepMonitorSession }) {
  // The shares divide by this, so it must not be 0, and it is printed unrounded, so it has to be
  // whole minutes. Of 420 minutes asleep, 84 in deep sleep show as 20%, and the total reads 7h0m.
  // Each share is rounded by itself, so the three may add up to 99 or 101.
  const asleep = minutesAsleep(session);
  const share = (minutes: number) => `${Math.round((minutes / asleep) * 100)}%`;
  const { deepSleepMinutes, lightSleepMinutes, remMinutes } = wholeStages(session);
  const stages = [
    { stage: "deep", label: "深睡", minutes: deepSleepMinutes },
    { stage: "light", label: "浅睡", minutes: lightSleepMinutes },
    { stage: "rem", label: "REM", minutes: remMinutes },
  ] as const;
  return (
    <View style={styles.metrics}>
      <MetricBox label="总时长" value={`${Math.floor(asleep / 60)}h${asleep % 60}m`} />
      {stages.map(({ stage, label, minutes }) => (
        <MetricBox
          key={stage}
          label={label}
          value={`${minutes}min`}
          sub={share(minutes)}
          color={getStageColor(stage)}
        />
      ))}
      <MetricBox label="入睡时间" value={`${session.latencyMinutes}min`} />
      <MetricBox label="觉醒次数" value={`${timesAwake(session)}次`} />
    </View>
  );
}

/**
 * Shows the text folded and offers the link only if something is hidden. At first the text is laid
 * out twice, once visibly with the line limit and once unseen without it, and the two heights are
 * compared.
 */
function Story({ text }: { text: string }) {
  const [isOpen, setOpen] = useState(false);
  // 0 stands for not measured yet and keeps the unseen copy mounted until its layout reports a
  // height.
  const [wholeHeight, setWholeHeight] = useState(0);
  // Follows the visible text, so it grows to the whole height once unfolded; the link then stays
  // only because `isOpen` is asked first. The one point of slack absorbs small layout differences:
  // 96 against 95.5 offers no link, 144 against 96 does.
  const [shownHeight, setShownHeight] = useState(0);
  return (
    <View>
      <H5SectionHeader title="Velmo的守护日记" />
      <View>
        <AppText
          style={styles.text}
          numberOfLines={isOpen ? undefined : STORY_LINES}
          onLayout={({ nativeEvent }) => setShownHeight(nativeEvent.layout.height)}
        >
          {text}
        </AppText>
        {/* The whole text is measured once, to tell whether anything is left to unfold. */}
        {wholeHeight ? null : (
          <AppText
            aria-hidden
            style={[styles.text, styles.measure]}
            onLayout={({ nativeEvent }) => setWholeHeight(nativeEvent.layout.height)}
          >
            {text}
          </AppText>
        )}
      </View>
      {isOpen || wholeHeight > shownHeight + 1 ? (
        <View style={styles.link}>
          <TextLink label={isOpen ? "收起" : "展开守护日记"} onPress={() => setOpen(!isOpen)} />
        </View>
      ) : null}
    </View>
  );
}

/**
 * `isRewarded` belongs to the session, so the button changes to its claimed look when an updated
 * session is passed in, not when the call returns.
 */
function Reward({ session, amount }: { session: SleepMonitorSession; amount: number }) {
  const [isClaiming, setClaiming] = useState(false);
  const { isRewarded } = session;
  async function claim() {
    setClaiming(true);
    // Whatever text the claim resolves to is shown as it is.
    showToast(await claimNightReward(session, amount));
    setClaiming(false);
  }
  return (
    <Button
      label={isRewarded ? "已领取 ✓" : `领取 ${formatEnergyFull(amount)} 能量奖励`}
      variant={isRewarded ? "ghost" : "secondary"}
      disabled={isRewarded}
      loading={isClaiming}
      onPress={claim}
    />
  );
}

/**
 * Also used by the plain report, where a session can't be judged but there is still advice to
 * give. The advice carries the amount of the reward.
 */
export const AdviceCard = ({ session, advice }: { session: SleepMonitorSession; advice: Advice }) => (
  <H5Surface style={styles.advice}>
    <AppText style={h5Styles.cardTitle}>{advice.title}</AppText>
    <AppText style={styles.text}>{advice.text}</AppText>
    <Reward session={session} amount={advice.reward} />
  </H5Surface>
);

/** The morning after: true first, and kind. */
export function ReportCard({ session, ...signs }: { session: SleepMonitorSession } & NightSigns) {
  const isPlanned = useLive(() => planBlocksNow("durationAdviceCopy"));
  const isStacked = useStackedLayout();
  // Without a moment of last sleep the score and the figures are left out, as shares of no sleep
  // would have nothing to divide by.
  const hasSlept = session.lastAsleepAt !== null;
  const { greeting, verdict, story, insight, advice } = describeInWords(session, isPlanned, signs);
  // Made once for two frames: inside the ring, or in a plain view when the layout is stacked. The
  // ring takes a share of 1, so a score of 82 fills 0.82 of it.
  const score = (
    <>
      <AppText style={[styles.score, isStacked && Typography.styles.display]}>{session.score}</AppText>
      <AppText style={styles.quiet}>睡眠评分</AppText>
    </>
  );
  return (
    <View style={styles.report}>
      <VelmoGreeting text={greeting} />
      <View style={[styles.verdict, isStacked && styles.stacked]}>
        {hasSlept ? (
          isStacked ? (
            <View>{score}</View>
          ) : (
            <ScoreRing share={session.score / 100}>{score}</ScoreRing>
          )
        ) : null}
        <AppText role="heading" style={[h5Styles.longLead, styles.judged]}>
          {verdict}
        </AppText>
      </View>
      <StageBar session={session} />
      {story ? <Story text={story} /> : null}
      <View>
        <H5SectionHeader title="Velmo的数据洞察" />
        <AppText style={styles.text}>{insight}</AppText>
      </View>
      {hasSlept ? <Metrics session={session} /> : null}
      <AdviceCard session={session} advice={advice} />
    </View>
  );
}

/**
 * Placed after a spread type style, this family replaces the one the style may bring.
 */
const { body } = Typography.fontFamily;
/**
 * `measure` is out of the flow and pinned to both sides, so the copy wraps at the width of the
 * visible text without pushing anything down. `flexShrink` on `judged` lets a long verdict wrap
 * beside the ring instead of running out of the row.
 */
const styles = StyleSheet.create({
  report: { gap: Spacing.lg },
  verdict: { flexDirection: "row", alignItems: "center", gap: Spacing["2xl"], marginBottom: Spacing.sm },
  stacked: { flexDirection: "column", alignItems: "flex-start", gap: Spacing.md },
  judged: { flexShrink: 1 },
  score: { ...Typography.styles.displaySecondary, color: Colors.text.primary },
  /** The advice stands apart from the report, with its reward. */
  advice: { gap: Spacing.sm, marginTop: Spacing.sm },
  text: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary },
  measure: { position: "absolute", left: 0, right: 0, opacity: 0, pointerEvents: "none" },
  link: { alignSelf: "flex-start" },
  metrics: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.md, rowGap: Spacing.xl, marginTop: Spacing.sm },
  metric: { flexGrow: 1, flexBasis: "28%" },
  metricWide: { flexBasis: "42%" },
  metricValue: { ...Typography.styles.metric, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
});
