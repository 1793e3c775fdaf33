/*
 * Draws the home page's card for the evening's class or quest and turns presses into navigation.
 * `useCard` delivers the standing with its extra lines, and the functions of `cardTexts` derive
 * from that standing the heading, the badge, the button's label and the way. One `open` serves
 * both the card's surface and its button, and both are disabled while there is no way. The
 * curriculum sheet stands beside the pressable surface rather than in it, and whether it is open
 * is the one state kept here.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { CHAPTER7_GARDEN_CTA } from "@/features/play/garden/rules/constants";
import { emitDiscoverIntent } from "@/features/talk/intents";
import {
  AppText,
  Button,
  Colors,
  GradientCard,
  H5Progress,
  h5Styles,
  openPage,
  Pressable,
  Radius,
  Spacing,
  TagColors,
  TextLink,
  Typography,
  useLive,
} from "@/ui";
import { buildNightSchoolGraduationIntent } from "../graduation";
import { NightSchoolCurriculumSheet } from "./CurriculumSheet";
import { callToAction, headingOf, statusBadge, wayOfCard } from "./cardTexts";
import { useCard } from "./useCard";

/**
 * The intent goes out before the page is opened, in the same order as in `open` below.
 */
function openSquad() {
  emitDiscoverIntent({ openSquad: true });
  openPage("discover");
}

/** What the evening's class or quest offers now, and the way in. */
export function NightSchoolHomeCard({ visible }: { visible: boolean }) {
  // Null until tonight's episode is loaded, so at first the card takes no room on the home page.
  const card = useCard(visible);
  const [isSheetOpen, setSheetOpen] = useState(false);
  // The label can hold a countdown to the opening, so it is read through `useLive` and not just
  // worked out when something else changes. The guard lets the hook run while there is no card
  // yet.
  const action = useLive(() => card && callToAction(card.standing));
  // Stands below all hooks: returning earlier would change their number between two renders, which
  // React forbids.
  if (!card || !action) return null;
  const { standing, chapter, persona, recentRecords, marks, mateLine, prophecyLine, presenceLine, squadPoolProgress } =
    card;
  const { isQuest, isLab, episode } = standing;
  const { title, subtitle, place } = headingOf(standing);
  const way = wayOfCard(standing);

  // Between seasons the graduation intent, built from the persona and the recent nights, goes to
  // the discover page. Otherwise only an open quest leads to `chapter7`; a quest with a reveal
  // pending still goes to `nightSchool`, as a class does. Without a way nothing happens.
  function open() {
    if (way === "between_seasons") {
      emitDiscoverIntent(buildNightSchoolGraduationIntent({ persona, recentRecords }));
      openPage("discover");
    } else if (way) openPage(way === "open" && isQuest ? "chapter7" : "nightSchool");
  }

  return (
    <>
      {/* The whole card is a button for the finger; a screen reader stops at the button and at each link. */}
      <Pressable
        accessible={false}
        tabIndex={-1}
        disabled={!way}
        onPress={open}
        style={({ pressed }) => pressed && styles.pressed}
      >
        <GradientCard variant="moonlight" style={styles.card}>
          <View style={styles.row}>
            <AppText style={[styles.note, styles.grow]}>
              {[isQuest ? "导游 · Velmo" : "主持人 · Velmo", ...marks].join(" · ")}
            </AppText>
            <AppText style={styles.badge}>{statusBadge(standing)}</AppText>
          </View>
          <AppText style={h5Styles.longLead}>{title}</AppText>
          <AppText style={styles.text}>{subtitle}</AppText>
          {prophecyLine ? (
            <AppText numberOfLines={2} style={styles.text}>
              {prophecyLine}
            </AppText>
          ) : null}
          {presenceLine ? <AppText style={styles.note}>{presenceLine}</AppText> : null}
          {squadPoolProgress > 0 ? (
            <>
              <H5Progress value={squadPoolProgress} />
              <TextLink label="睡眠小队 ›" onPress={openSquad} />
            </>
          ) : null}
          <H5Progress value={(episode.episodeIndex / 7) * 100} />
          <AppText style={styles.note}>
            {[place, mateLine && (isQuest ? mateLine : `同班同学 ${mateLine}`)].filter(Boolean).join(" · ")}
          </AppText>
          <View style={styles.links}>
            {isQuest ? (
              <>
                <TextLink label={`${CHAPTER7_GARDEN_CTA} ›`} onPress={() => openPage("garden")} />
                <TextLink label="粉碎室 ›" onPress={() => openPage("pressureRoom")} />
                <TextLink label="封存瓶 ›" onPress={() => openPage("sealBottle")} />
              </>
            ) : null}
            <TextLink label={isQuest ? "夜表 ›" : "本周课表 ›"} onPress={() => setSheetOpen(true)} />
          </View>
          <Button label={action} disabled={!way} onPress={open} fullWidth />
        </GradientCard>
      </Pressable>
      <NightSchoolCurriculumSheet
        visible={isSheetOpen}
        chapter={chapter}
        concern={persona?.mainConcern}
        isLab={isLab}
        onClose={() => setSheetOpen(false)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.sm },
  pressed: { opacity: 0.88 },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  grow: { flex: 1 },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  badge: {
    ...Typography.styles.caption,
    ...TagColors.primary,
    paddingHorizontal: Spacing.sm,
    paddingVertical: 2,
    borderRadius: Radius.tag,
    overflow: "hidden",
  },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  links: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xl, paddingVertical: Spacing.xs },
});
