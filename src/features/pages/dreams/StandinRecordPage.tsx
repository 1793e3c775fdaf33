/*
 * Gathers the record of the dream letters into one list: the totals, a side note, the progress of
 * three personas, the frequent images and the letters themselves. The page reads the profile and
 * the reports from their stores and passes them down; the parts keep no state and work out their
 * figures while rendering. Totals and progress come from the profile, while counts by kind of
 * letter come from the stored reports. A press on a letter passes on only its id, and the letter
 * page finds the report again by it.
 */
import { StyleSheet, View } from "react-native";
import { localClock, twoDigits } from "@/core/time";
import { useStored } from "@/core/useStored";
import { PERSONA_ARC_STAGES, PERSONA_LABELS } from "@/features/mind/dreams/proxy/personaArcs";
import { getSeasonalContext } from "@/features/mind/dreams/proxy/season";
import { standinProfile, standinReports } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinProfile, StandinReport } from "@/features/mind/dreams/proxy/types";
import { Ink, Paper, paperStyles } from "@/features/talk/dreams/cards/paper";
import { Stamp } from "@/features/talk/dreams/envelope/EnvelopeArt";
import {
  AppText,
  Button,
  Colors,
  EmptyState,
  H5Progress,
  H5SectionHeader,
  h5Styles,
  openPage,
  type PageProps,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useLive,
} from "@/ui";
import { DreamPage } from "./DreamPage";

/** One number of the record. That of the letters leads (`leads`), and the others stand smaller below it. */
const Counter = ({ value, label, leads = false }: { value: number; label: string; leads?: boolean }) => (
  <View accessible style={leads ? styles.leading : styles.counter}>
    <AppText style={leads ? styles.letters : styles.count}>{value}</AppText>
    <AppText style={styles.counted}>{label}</AppText>
  </View>
);

interface RecordProps {
  profile: StandinProfile;
  letters: readonly StandinReport[];
}

/**
 * The number of letters is the profile's own total, while the two counts at the bottom cover just
 * the stored reports, so they need not add up to it.
 */
function Summary({ profile, letters }: RecordProps) {
  const season = useLive(() => getSeasonalContext().label);
  // The defaults stand in for fields that are undefined, so the counters show 0 instead of
  // nothing.
  const { totalDispatches = 0, consecutiveNights = 0, seriesEpisode = 0 } = profile;
  // Counts the kinds of keepsake, not the pieces: the keys are the ids, and the values hold how
  // often each came.
  const keepsakes = Object.keys(profile.collectedKeepsakes ?? {}).length;
  const events = profile.discoveredRareEvents.length ?? 0;
  // This count and the next look at different fields, so one letter can be in both, or in neither.
  const own = letters.filter(({ isAutonomous }) => isAutonomous).length;
  const lazy = letters.filter(({ source }) => source === "lazy_bed").length;
  // Whether the diary is unlocked is read from the profile and not worked out here. The three
  // nights are named only in the text, so a change of the rule elsewhere has to be made in that
  // text too.
  return (
    <Paper style={styles.summary}>
      <View style={styles.counters}>
        <Counter value={totalDispatches} label="梦境来信" leads />
        <Counter value={consecutiveNights} label="连续派遣" />
        <Counter value={seriesEpisode} label="连续剧集" />
      </View>
      <View style={paperStyles.rule} />
      {profile.unlockedDiary ? (
        <AppText style={[paperStyles.note, { color: Ink.accent }]}>已解锁 · Velmo的梦游记</AppText>
      ) : (
        <AppText style={paperStyles.note}>连续 3 晚让Velmo入梦，解锁梦游记</AppText>
      )}
      <AppText style={paperStyles.note}>{`陈列室：${keepsakes} 件物件 · ${events} 个奇遇`}</AppText>
      <AppText style={paperStyles.note}>{`当季梦向：${season} · 续梦 ${own} 封 · 赖床加成 ${lazy} 封`}</AppText>
      <Button label="陈列室" variant="secondary" size="sm" onPress={() => openPage("keepsakeGallery")} />
    </Paper>
  );
}

/** How far she has come in one of her shapes; `next` is missing at the last level. */
interface PersonaArc {
  label: string;
  /**
   * Title of the highest stage reached, not its level.
   */
  stage: string;
  nights: number;
  /**
   * The level that comes next, counted in nights from zero and not from the current stage.
   */
  next?: number;
}

/**
 * The order of this list is the order on the page. A persona without stored progress counts as 0
 * nights.
 */
const personaArcs = ({ personaArcProgress }: StandinProfile): PersonaArc[] =>
  (["adventurer", "child_self", "cat"] as const).map((persona) => {
    const nights = personaArcProgress[persona] ?? 0;
    const stages = PERSONA_ARC_STAGES[persona];
    // Both searches need the stages in rising order of level. With levels 0, 3 and 7, four nights
    // give the stage at 3 as the last one reached and 7 as the next. Below the first level the
    // first stage is shown anyway, and at 7 or more nights there is no next.
    const stage = stages.findLast(({ level }) => level <= nights) ?? stages[0];
    const next = stages.find(({ level }) => level > nights)?.level;
    return { label: PERSONA_LABELS[persona], stage: stage?.title ?? "", nights, next };
  });

function Arc({ arc: { label, stage, nights, next } }: { arc: PersonaArc }) {
  // There are three cases: a next level gives the fraction, no next level with some nights means
  // the top, and no next level without nights adds nothing.
  const level = next ? ` · ${nights}/${next} 晚` : nights ? " · 已满级" : "";
  // The share is taken of all nights up to the next level, not of those since the last one. With
  // levels 3, 7 and 14, four nights show 57 and six show 86, and the seventh brings the bar back
  // to 50 because it now aims at 14.
  const percent = next ? Math.min(100, Math.round((100 * nights) / next)) : nights ? 100 : 0;
  return (
    <View style={styles.arc}>
      <View style={styles.arcTexts}>
        <AppText style={h5Styles.hubTitle}>{label}</AppText>
        <AppText style={h5Styles.hubCaption}>{stage + level}</AppText>
      </View>
      <H5Progress value={percent} />
    </View>
  );
}

const MOST_IMAGERY = 6;

/**
 * Object.entries makes a new array, so sorting it in place leaves the profile untouched. Equal
 * counts keep the order of the entries. Without any images the heading disappears along with the
 * pills.
 */
function Imagery({ profile }: Pick<RecordProps, "profile">) {
  const often = Object.entries(profile.topImagery ?? {}).sort(([, a], [, b]) => b - a);
  if (!often.length) return null;
  return (
    <>
      <H5SectionHeader title="常出现的意象" />
      <View style={styles.pills}>
        {often.slice(0, MOST_IMAGERY).map(([keyword, count]) => (
          <AppText key={keyword} style={styles.pill}>{`${keyword} ×${count}`}</AppText>
        ))}
      </View>
    </>
  );
}

/**
 * Number drops the leading zeros of the date, so month 05 and day 09 read 5月9日, while the hour and
 * minute go through twoDigits instead. The year is skipped.
 */
function arrival(at: number): string {
  const { date, hour, minute } = localClock(at);
  const [, month, day] = date.split("-").map(Number);
  return `${month}月${day}日 ${twoDigits(hour)}:${twoDigits(minute)}`;
}

/**
 * The mark of a rare event is a text inside the line of the arrival time, so the two wrap
 * together. The message is cut after two lines here.
 */
function LetterRow({ letter }: { letter: StandinReport }) {
  const { id, title, isRareEvent, revealedAt, standinMessage, keywords } = letter;
  return (
    <Pressable
      role="button"
      onPress={() => openPage("dreamLetter", { reportId: id })}
      style={({ pressed }) => [styles.letter, pressed && h5Styles.pressed]}
    >
      <Stamp size={34} />
      <View style={styles.letterTexts}>
        <AppText style={h5Styles.hubTitle}>{title}</AppText>
        <AppText style={paperStyles.label}>
          {isRareEvent ? <AppText style={{ color: Ink.amber }}>{"奇遇 · "}</AppText> : null}
          {arrival(revealedAt)}
        </AppText>
        <AppText numberOfLines={2} style={paperStyles.note}>
          {standinMessage}
        </AppText>
        {keywords.length ? <AppText style={paperStyles.label}>{keywords.join(" · ")}</AppText> : null}
      </View>
    </Pressable>
  );
}

/** All the nights on which Velmo went in the user's place. */
export default function StandinRecordPage({ visible, onClose }: PageProps<"standinRecord">) {
  const profile = useStored(standinProfile);
  const letters = useStored(standinReports);
  const arcs = personaArcs(profile);
  // Parts with nothing to show put null in the list. The letters go in as a nested array, in the
  // order the store gives them; nothing is sorted here. The heading of the letters stays even when
  // there are none, with the notice below it.
  const rows = [
    <Summary key="summary" profile={profile} letters={letters} />,
    profile.lastSideNote ? (
      <View key="note" style={styles.sideNote}>
        <AppText style={paperStyles.note}>Velmo注意到你</AppText>
        <AppText style={styles.said}>{profile.lastSideNote}</AppText>
      </View>
    ) : null,
    <View key="arcs">
      <H5SectionHeader title="入梦形态养成" />
      <View style={styles.arcs}>
        {arcs.map((arc) => (
          <Arc key={arc.label} arc={arc} />
        ))}
      </View>
    </View>,
    <Imagery key="imagery" profile={profile} />,
    <H5SectionHeader key="letters" title="梦境来信" />,
    letters.map((letter) => <LetterRow key={letter.id} letter={letter} />),
    letters.length ? null : (
      <EmptyState key="none" icon="dream_standin" title="还没有来信" subtitle="今晚让Velmo替你入梦，明早回来拆信" />
    ),
  ];
  return <DreamPage visible={visible} onClose={onClose} eyebrow="DREAM STAND-IN" title="夜游记录" rows={rows} />;
}

/**
 * The leading counter grows into the free space and pushes the smaller ones to the side, and
 * flex-end lines them up at the foot despite their different sizes. The pill needs its hidden
 * overflow because iOS otherwise doesn't round the background of a text.
 */
const styles = StyleSheet.create({
  summary: { gap: Spacing.md },
  counters: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "flex-end",
    columnGap: Spacing.xl,
    rowGap: Spacing.md,
  },
  leading: { flexGrow: 1 },
  counter: { gap: 2 },
  letters: { ...Typography.styles.display, fontFamily: Typography.fontFamily.brandBold, color: Ink.text },
  count: { ...Typography.styles.metric, fontFamily: Typography.fontFamily.bodySemibold, color: Ink.soft },
  counted: { ...Typography.styles.caption, color: Ink.soft },
  sideNote: { gap: 6, marginTop: Spacing["2xl"] },
  said: { ...Typography.styles.cardTitle, lineHeight: 30, fontWeight: "500", fontStyle: "italic", color: Ink.text },
  arcs: { gap: Spacing.lg },
  arc: { gap: Spacing.sm },
  arcTexts: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "baseline",
    justifyContent: "space-between",
    columnGap: Spacing.md,
  },
  pills: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  pill: {
    ...Typography.styles.secondary,
    paddingVertical: 6,
    paddingHorizontal: 12,
    borderRadius: Radius.pill,
    overflow: "hidden",
    color: Ink.accent,
    backgroundColor: Colors.bg.card2,
  },
  letter: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: Spacing.md,
    paddingVertical: Spacing.md,
  },
  letterTexts: { flex: 1, minWidth: 0, gap: 4 },
});
