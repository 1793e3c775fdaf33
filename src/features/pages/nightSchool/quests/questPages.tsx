/*
 * The pieces a quest's pages are put together from: the guide's sentence, the clues, the lesson,
 * the classmate, the closing lines and the seed. They keep no state; what varies comes in through
 * props, and a tapped clue goes back through onSelect. A lesson is split in two: its second line
 * is drawn here, while its first is the guide's sentence for that phase.
 */
import type { ReactNode } from "react";
import { Image, StyleSheet, View } from "react-native";
import { seedHeroArt } from "@/features/play/garden/art/plantArt";
import { VelmoAvatarChip } from "@/features/talk/companion/bubbles/VelmoAvatarChip";
import { AppText, Colors, h5Styles, LiveText, Pressable, Spacing, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import { ChevronRight } from "@/ui/lineIcons";
import type { DreamQuest, DreamQuestClue } from "./types";

/**
 * Shared by Lesson and LastLines, so that both read alike.
 */
const Line = ({ children }: { children: ReactNode }) => <AppText style={styles.line}>{children}</AppText>;

/** The sentence of the page. */
export const GuideWords = ({ text }: { text: string }) => (
  <View style={styles.guide}>
    <View style={styles.guideName}>
      <VelmoAvatarChip size={28} />
      <AppText style={styles.heading}>Velmo</AppText>
    </View>
    <LiveText style={styles.sentence}>{text}</LiveText>
  </View>
);

/**
 * The label joins title and body, because a button's own label replaces the texts inside it for a
 * screen reader. The whole clue goes to onSelect and not just its id, so the receiver needs no
 * lookup.
 */
export const ClueBoard = ({
  clues,
  onSelect,
}: Pick<DreamQuest, "clues"> & { onSelect: (clue: DreamQuestClue) => void }) => (
  <View style={styles.list}>
    <AppText role="heading" style={styles.heading}>
      线索板
    </AppText>
    {clues.map((clue) => (
      <Pressable
        key={clue.id}
        role="button"
        aria-label={`${clue.title}，${clue.body}`}
        onPress={() => onSelect(clue)}
        style={({ pressed }) => [styles.card, pressed && h5Styles.pressed]}
      >
        <View style={styles.texts}>
          <AppText style={styles.title}>{clue.title}</AppText>
          <AppText style={styles.note}>{clue.body}</AppText>
        </View>
        <ChevronRight size={18} color={Colors.text.muted} />
      </Pressable>
    ))}
  </View>
);

/** What a clue teaches. The guide says its first line. */
export const Lesson = ({ clue: { title, lessonLines } }: { clue: DreamQuestClue }) => (
  <View style={styles.list}>
    <AppText style={styles.heading}>{title}</AppText>
    <Line>{lessonLines[1]}</Line>
  </View>
);

/**
 * The avatar is an emoji that DrawnEmoji draws, not a picture's address. Both props are required,
 * so whoever has no classmate must settle on a name and an avatar first.
 */
export const ClassmateAtDesk = ({ name, avatar }: { name: string; avatar: string }) => (
  <View style={styles.mate}>
    <DrawnEmoji emoji={avatar} size={44} />
    <AppText style={styles.title}>{name}</AppText>
  </View>
);

/** For games that aren't to be played here yet: the intro alone is the practice. */
export const SimplePractice = () => <AppText style={styles.note}>本夜练习稍后开放完整交互，今晚先记一笔。</AppText>;

/**
 * The text itself is the key, so the lines of one quest have to differ: two equal ones would give
 * React the same key twice. The result is a bare array, and the gaps between lines are up to the
 * parent.
 */
export const LastLines = ({ lines }: { lines: readonly string[] }) =>
  lines.map((line) => <Line key={line}>{line}</Line>);

/**
 * The seed's art is spread first, so the props written after it win over any of the same name.
 */
export const SeedCard = ({
  quest: { seedId, seedLabel, nextTease },
  isDone,
}: {
  quest: DreamQuest;
  /**
   * Holds back the tease for the next evening until it is true.
   */
  isDone: boolean;
}) => (
  <View style={styles.seed}>
    <Image {...seedHeroArt(seedId)} resizeMode="contain" aria-hidden style={styles.seedPicture} />
    <View style={styles.texts}>
      <AppText style={styles.title}>{seedLabel}</AppText>
      {isDone ? <AppText style={styles.note}>{nextTease}</AppText> : null}
    </View>
  </View>
);

/**
 * With flex 1 and minWidth 0, texts can shrink and wrap inside its row and doesn't push the
 * chevron out.
 */
const styles = StyleSheet.create({
  guide: { gap: Spacing.sm },
  guideName: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  sentence: { fontSize: 20, lineHeight: 31, color: Colors.text.primary },
  list: { gap: Spacing.sm },
  heading: { ...Typography.styles.secondaryAction, color: Colors.text.muted },
  line: { ...Typography.styles.body, lineHeight: 26, color: Colors.text.secondary },
  title: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.secondary },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 60,
    paddingVertical: Spacing.sm,
  },
  mate: { alignItems: "center", gap: Spacing.sm, paddingVertical: Spacing.lg },
  seed: { flexDirection: "row", alignItems: "center", gap: Spacing.lg },
  seedPicture: { width: 84, height: 84 },
});
