/*
 * Tells the last week as a story: an icon and progress line, the seven cells, headline and body,
 * an observation, and then as many figures as the presentation allows. The texts, flags and mode
 * arrive finished in the presentation; the code here picks icons, formats averages and decides
 * which boxes appear. A separate card with the same title stands in for a week without records.
 */
import { StyleSheet, View } from "react-native";
import type { WeekNarrativePresentation } from "@/features/mind/insights/rollingWeek";
import type { WeekPattern } from "@/features/mind/insights/weeklyNarrative";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import { AppText, Colors, getLineIcon, H5SectionHeader, Radius, Spacing } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import { cardStyles as styles } from "./cardStyles";
import { Stats } from "./Stats";
import { WeekCells } from "./WeekCells";

/**
 * Modes that aren't listed have no line under the cells.
 */
const CELL_HINTS: Partial<Record<WeekNarrativePresentation["mode"], string>> = {
  gapped: "空白格 = 该晚暂无同步数据",
  seed: "每多一页，故事就更完整一分",
};

const MODE_ICONS = { seed: "moon", building: "activity", gapped: "alert", full: "report" } as const;
/**
 * Patterns left out here fall back to the icon of the mode.
 */
const PATTERN_ICONS: Partial<Record<WeekPattern, string>> = {
  steady: "star",
  slipping: "droplet",
  weekend_effect: "clock",
  rollercoaster: "activity",
};

function PatternIcon({ mode, narrative }: WeekNarrativePresentation) {
  // A seed week gets the moon whatever its pattern. Otherwise the pattern goes first: a full week
  // that is steady gets the star, and one with an unlisted pattern gets the report icon.
  const Icon = getLineIcon((mode !== "seed" && PATTERN_ICONS[narrative.pattern]) || MODE_ICONS[mode]);
  return <Icon size={18} color={Colors.brand.icon.lavender} strokeWidth={1.7} />;
}

function statsOf({ narrative }: WeekNarrativePresentation) {
  const { avgScore, avgDuration, avgDeepRatio, sampleCounts: samples } = narrative;
  // Each average has its own number of nights, since a night may have a duration but no score.
  // With a count of 0 the average means nothing, so a dash replaces it and the label drops the
  // count.
  const stat = (name: string, count: number, value: string) => ({
    label: count ? `${name} · ${count} 晚` : name,
    value: count ? value : "—",
  });
  // The deep sleep average is a fraction, so 0.184 becomes 18%.
  return [
    stat("平均评分", samples.score, String(Math.round(avgScore))),
    stat("平均时长", samples.duration, `${decimalHours(avgDuration)}h`),
    stat("平均深睡", samples.deepRatio, `${Math.round(avgDeepRatio * 100)}%`),
  ];
}

/**
 * A day of "—" marks that there is no such night; its line is left out and the text below still
 * says so.
 */
function NightBox({ title, day, text }: { title: string; day: string; text: string }) {
  return (
    <View style={[styles.box, { flex: 1, minWidth: 130 }]}>
      <AppText style={styles.note}>{title}</AppText>
      {day === "—" ? null : <AppText style={styles.text}>{day}</AppText>}
      <AppText style={styles.quiet}>{text}</AppText>
    </View>
  );
}

/** As in "🌱 完成睡眠小问卷": the picture stands beside the words. */
const BEGINS_WITH_PICTURE = /^([^\p{L}\p{N}\p{P}\s]{1,2}) (.+)$/u;

function Observation({ text }: { text: string }) {
  // Without a match the empty array leaves picture undefined and words falls back to the whole
  // text, so nothing is lost. The pattern allows two code points, enough for an emoji followed by
  // a variation selector.
  const [, picture, words = text] = BEGINS_WITH_PICTURE.exec(text) ?? [];
  return (
    <View style={[own.head, own.tinted]}>
      {picture ? <DrawnEmoji emoji={picture} size={18} /> : null}
      <AppText style={[styles.quiet, own.grow]}>{words}</AppText>
    </View>
  );
}

/**
 * Shared by both cards, so the heading stays the same when the first record arrives.
 */
const TITLE = "本周睡眠叙事";

/** Somebody who has slept before isn't told of a beginning. */
export const EmptyWeekCard = () => (
  <View>
    <H5SectionHeader title={TITLE} />
    <View>
      <AppText style={styles.quiet}>近 7 天没有记录</AppText>
    </View>
  </View>
);

/** The week as a story. */
export function WeeklyNarrativeCard({ presentation }: { presentation: WeekNarrativePresentation }) {
  // The mode and the two show flags are read separately: the flags open the figures and the pair
  // of boxes, while the mode picks the hint and the single box.
  const { mode, narrative, timeline, sectionSubtitle, progressLabel, progressHint } = presentation;
  const { headline, body, keyObservation, patternWarning, bestNight, worstNight } = narrative;
  const cellHint = CELL_HINTS[mode];
  // Longest and shortest night go before the single box. That one appears only in a seed week,
  // either with no nights at all or with at least one measured duration. A seed week whose nights
  // lack a duration shows neither.
  return (
    <View>
      <H5SectionHeader title={TITLE} />
      <View style={styles.card}>
        <View style={own.head}>
          <PatternIcon {...presentation} />
          <AppText style={[styles.note, own.grow]}>{`${sectionSubtitle} · ${progressLabel}`}</AppText>
        </View>
        <WeekCells cells={timeline} />
        {cellHint ? <AppText style={styles.note}>{cellHint}</AppText> : null}
        <AppText style={[styles.title, own.headline]}>{headline}</AppText>
        <AppText style={styles.quiet}>{body}</AppText>
        <Observation text={keyObservation} />
        {patternWarning ? <AppText style={[styles.quiet, own.tinted, own.warning]}>{patternWarning}</AppText> : null}
        {presentation.showFullStats ? <Stats stats={statsOf(presentation)} /> : null}
        {presentation.showBestWorst ? (
          <View style={styles.chips}>
            <NightBox title="时长最长" day={bestNight.day} text={`${bestNight.metric}: ${bestNight.value}`} />
            <NightBox title="时长最短" day={worstNight.day} text={`${worstNight.metric}: ${worstNight.value}`} />
          </View>
        ) : mode === "seed" && (presentation.dataNightCount === 0 || narrative.sampleCounts.duration > 0) ? (
          <NightBox title="这一夜" day={bestNight.day} text={bestNight.value} />
        ) : null}
        <AppText style={styles.note}>{progressHint}</AppText>
      </View>
    </View>
  );
}

/**
 * The warning is styled with tinted first and warning after it, so its background replaces the
 * tinted one while padding and radius stay.
 */
const own = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  grow: { flex: 1 },
  headline: { color: Colors.brand.primaryLight },
  tinted: { padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.brand.primaryGlow },
  warning: { backgroundColor: Colors.semantic.warningGlow },
});
