/*
 * Shows the current cue of the class: a lesson card, a spoken line, or a waiting note when there
 * is no cue yet. The texts come as a whole and as the part written so far, and one shared piece
 * draws both on top of each other with a blinking cursor. The stage itself takes a plain cue,
 * while a thin wrapper subscribes to the source and passes each new state down. So the frequent
 * changes render this branch and not the parent.
 */
import { useSyncExternalStore } from "react";
import { StyleSheet, type TextStyle, View } from "react-native";
import { VelmoAvatarChip } from "@/features/talk/companion/bubbles/VelmoAvatarChip";
import { AppText, Colors, LiveText, Radius, Spacing, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import type { ClassCue, CueOnStage } from "../player/types";
import { BlinkCursor } from "./BlinkCursor";

interface TypedProps {
  text: string;
  /**
   * The part of text written so far. Its length is compared with that of the whole, so it should
   * be a beginning of it.
   */
  partial: string;
  /**
   * Given to both layers. If their font or line height differed, the written part would no longer
   * fit the room that the whole keeps free.
   */
  style: TextStyle;
  /**
   * Overrides the cursor's own rule, by which it blinks as long as partial is shorter than text.
   */
  isWriting?: boolean;
}

/** A text that is written bit by bit into the room of the whole, so that nothing moves. It is heard once, and whole. */
const Typed = ({ text, partial, style, isWriting }: TypedProps) => (
  <View>
    <LiveText style={[style, styles.unseen]}>{text}</LiveText>
    <View aria-hidden style={StyleSheet.absoluteFill}>
      <AppText style={style}>
        {partial}
        <BlinkCursor active={isWriting ?? partial.length < text.length} />
      </AppText>
    </View>
  </View>
);

function LessonCard({ cue }: { cue: Extract<ClassCue, { kind: "lesson" }> }) {
  const { fullTitle, fullBody, partialTitle, partialBody, cardIndex, totalCards } = cue;
  // The body's cursor waits for the title. With 5 of 8 title characters written, the body is still
  // empty and thus shorter than its whole, so without this check both cursors would blink at once.
  const isTitled = partialTitle.length >= fullTitle.length;
  return (
    <View style={styles.lesson}>
      <AppText style={styles.name}>{`今日课 · ${cardIndex + 1}/${totalCards}`}</AppText>
      <Typed text={fullTitle} partial={partialTitle} style={styles.lessonTitle} />
      <Typed
        text={fullBody}
        partial={partialBody}
        isWriting={isTitled && partialBody.length < fullBody.length}
        style={styles.words}
      />
    </View>
  );
}

/**
 * The user's own words stand in a bubble on the right without a speaker. Of the rest, a classmate
 * appears with emoji and alias, and any other kind is shown as Velmo.
 */
function Spoken({ cue }: { cue: Exclude<ClassCue, { kind: "lesson" }> }) {
  const { text, partial } = cue;
  // Built once, as both layouts below place the same written text.
  const words = <Typed text={text} partial={partial} style={styles.words} />;
  if (cue.kind === "user") return <View style={styles.own}>{words}</View>;
  const isMate = cue.kind === "classmate";
  return (
    <View style={styles.said}>
      <View style={styles.speaker}>
        {isMate ? <DrawnEmoji emoji={cue.avatar} size={24} /> : <VelmoAvatarChip size={32} />}
        <AppText style={styles.name}>{isMate ? cue.alias : "Velmo"}</AppText>
      </View>
      {words}
    </View>
  );
}

interface Props {
  cue?: ClassCue | null;
  segmentLabel: string;
  thinking?: boolean;
}

/** The one thing that is said now. */
export function NightSchoolStageCue({ cue, segmentLabel, thinking = false }: Props) {
  // With neither cue nor thinking, the segment label takes the larger chapter style and fills in
  // for the speaker.
  const isEmpty = !cue && !thinking;
  // At most one of the three blocks shows, and a cue outranks thinking. The cue's id is the key,
  // so the next cue is mounted afresh instead of changing the text of the last one.
  return (
    <View style={styles.stage}>
      {segmentLabel ? <AppText style={[styles.segment, isEmpty && styles.chapter]}>{segmentLabel}</AppText> : null}
      {cue?.kind === "lesson" ? <LessonCard key={cue.id} cue={cue} /> : null}
      {cue && cue.kind !== "lesson" ? <Spoken key={cue.id} cue={cue} /> : null}
      {!cue && thinking ? (
        <View style={styles.thinking}>
          <VelmoAvatarChip size={32} />
          <AppText style={styles.quiet}>Velmo正在说课…</AppText>
        </View>
      ) : null}
    </View>
  );
}

/** The cue as it is written. It alone follows the writing, which changes with every character. */
export function PlayedCue({ source, ...props }: Omit<Props, "cue"> & { source: CueOnStage }) {
  // Subscribe and get are handed over without their object, so they must work without this. Get
  // has to return the same object until the cue really changes, or React would render again and
  // again. The third argument serves server rendering.
  return <NightSchoolStageCue {...props} cue={useSyncExternalStore(source.subscribe, source.get, source.get)} />;
}

/**
 * The unseen style hides the whole text by colour alone, so it still takes up its room and can
 * still be read out.
 */
const styles = StyleSheet.create({
  stage: { gap: Spacing.xl, paddingTop: Spacing.md },
  segment: { ...Typography.styles.caption, color: Colors.text.muted, textAlign: "center" },
  /** The chapter is all that the stage says while nobody speaks. */
  chapter: { ...Typography.styles.screenTitle, paddingTop: Spacing["3xl"], color: Colors.text.muted },
  said: { gap: Spacing.md },
  speaker: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  own: {
    alignSelf: "flex-end",
    maxWidth: "88%",
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderRadius: Radius.card,
    borderTopRightRadius: 4,
    backgroundColor: Colors.brand.primaryGlowStrong,
  },
  name: { ...Typography.styles.secondary, color: Colors.text.muted },
  /** Words so large that they can be read from a desk at the back. */
  words: { fontSize: 20, lineHeight: 32, fontWeight: "500", color: Colors.text.primary },
  unseen: { color: "transparent" },
  lesson: { gap: Spacing.md },
  lessonTitle: { ...Typography.styles.screenTitle, color: Colors.text.primary },
  thinking: { alignItems: "center", gap: Spacing.sm, paddingTop: Spacing.lg },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
});
