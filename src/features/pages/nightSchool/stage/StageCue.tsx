import { useSyncExternalStore } from "react";
import { StyleSheet, type TextStyle, View } from "react-native";
import { VelmoAvatarChip } from "@/features/talk/companion/bubbles/VelmoAvatarChip";
import { AppText, Borders, Colors, LiveText, Radius, Spacing, Typography } from "@/ui";
import type { ClassCue, CueOnStage } from "../player/types";
import { BlinkCursor } from "./BlinkCursor";

interface TypedProps {
  text: string;
  partial: string;
  style: TextStyle;
  isWriting?: boolean;
}

/** Written bit by bit into the room that the whole text takes, so that nothing moves. It is heard once, and whole. */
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

function Spoken({ cue }: { cue: Exclude<ClassCue, { kind: "lesson" }> }) {
  const { text, partial } = cue;
  const words = <Typed text={text} partial={partial} style={styles.words} />;
  if (cue.kind === "user") return <View style={[styles.bubble, styles.own]}>{words}</View>;
  const isMate = cue.kind === "classmate";
  return (
    <View style={styles.row}>
      {isMate ? <AppText style={styles.face}>{cue.avatar}</AppText> : <VelmoAvatarChip size={32} />}
      <View style={[styles.bubble, styles.other]}>
        <AppText style={styles.name}>{isMate ? cue.alias : "Velmo"}</AppText>
        {words}
      </View>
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
  return (
    <View style={styles.stage}>
      {segmentLabel ? <AppText style={styles.segment}>{segmentLabel}</AppText> : null}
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

/** Alone follows the writing, which changes with every character. */
export function PlayedCue({ source, ...props }: Omit<Props, "cue"> & { source: CueOnStage }) {
  return <NightSchoolStageCue {...props} cue={useSyncExternalStore(source.subscribe, source.get, source.get)} />;
}

const styles = StyleSheet.create({
  stage: { gap: Spacing.md },
  segment: { ...Typography.styles.caption, color: Colors.text.muted, textAlign: "center" },
  row: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm },
  face: { width: 32, fontSize: 24, lineHeight: 32, textAlign: "center" },
  bubble: {
    gap: 2,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
    ...Borders.card,
  },
  other: { flexShrink: 1, borderTopLeftRadius: 4 },
  own: {
    alignSelf: "flex-end",
    maxWidth: "88%",
    borderTopRightRadius: 4,
    backgroundColor: Colors.brand.primaryGlowStrong,
  },
  name: { ...Typography.styles.caption, color: Colors.text.muted },
  words: { ...Typography.styles.body, color: Colors.text.primary },
  unseen: { color: "transparent" },
  lesson: {
    gap: Spacing.sm,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
    ...Borders.cardAccent,
  },
  lessonTitle: { ...Typography.styles.cardTitle, color: Colors.text.primary },
  thinking: { alignItems: "center", gap: Spacing.sm, paddingTop: Spacing.lg },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
});
