import { useRef } from "react";
import { Image, Pressable, StyleSheet, View } from "react-native";
import { OWN_LINE_CARD, RESIDUE_CARDS } from "@/features/mind/seeds/cards";
import { seedThumbArt } from "@/features/play/garden/art/plantArt";
import { CHAPTER7_BRAND, CHAPTER7_TAGLINE } from "@/features/play/garden/rules/constants";
import { AppText, BusyRow, Colors, choiceState, h5Styles, Radius, Spacing, type TextField, Typography } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { ShortLineField } from "../ShortLineField";
import { readableReason } from "../tonight/draw";
import { MOOD_OPTIONS } from "../tonight/moods";
import type { Ritual } from "./useRitual";

const ACCENTS = { tight: "#F87171", stuffy: "#A78BFA", flat: "#8B9DFF", soft: "#FFB74D", empty: "#5EEAD4" } as const;

/** Some of what an evening brings. */
const SEEDS = ["last_lamp_seed", "seal_bottle", "window_star_seed"];

export const IntroStep = () => (
  <View style={styles.centred}>
    <View aria-hidden style={styles.seeds}>
      {SEEDS.map((id, index) => (
        <Image
          key={id}
          {...seedThumbArt(id)}
          resizeMode="contain"
          style={index === 1 ? styles.seed : styles.smallSeed}
        />
      ))}
    </View>
    <AppText style={styles.large}>{CHAPTER7_BRAND}</AppText>
    <AppText style={styles.quiet}>{CHAPTER7_TAGLINE}</AppText>
  </View>
);

export const MoodStep = ({ ritual: { session, go } }: { ritual: Ritual }) => (
  <View style={styles.list}>
    {MOOD_OPTIONS.map(({ id, label, hint }) => {
      const accent = ACCENTS[id];
      const isChosen = id === session.mood;
      return (
        <Pressable
          key={id}
          role="button"
          aria-label={`${label}，${hint}`}
          {...choiceState(isChosen)}
          onPress={() => void go("smash", { mood: id })}
          style={({ pressed }) => [styles.mood, isChosen && { borderColor: accent }, pressed && h5Styles.pressed]}
        >
          <View style={[styles.stripe, { backgroundColor: accent }]} />
          <AppText style={styles.moodLabel}>{label}</AppText>
          <AppText style={styles.moodHint}>{hint}</AppText>
          <ChevronRight size={18} color={Colors.text.muted} />
        </Pressable>
      );
    })}
  </View>
);

export function FeelStep({ ritual: { session, takenOut, patch } }: { ritual: Ritual }) {
  const [chosen] = session.residueIds;
  const field = useRef<TextField>(null);
  function choose(id: string) {
    void patch({ residueIds: id === chosen ? [] : [id] });
    if (id === OWN_LINE_CARD && id !== chosen) field.current?.focus();
  }
  return (
    <View style={styles.list}>
      <AppText role="heading" style={styles.question}>
        留下今晚的痕迹
      </AppText>
      <ShortLineField
        key={takenOut}
        ref={field}
        label="自己写一句"
        placeholder="也可以自己写一句（选填）"
        initial={session.freeText}
        onChange={(freeText) => void patch({ freeText })}
      />
      {RESIDUE_CARDS.map(({ id, title, body }) => (
        <Pressable
          key={id}
          role="button"
          {...choiceState(id === chosen)}
          onPress={() => choose(id)}
          style={({ pressed }) => [styles.card, id === chosen && h5Styles.chipSelected, pressed && h5Styles.pressed]}
        >
          <AppText style={styles.cardTitle}>{title}</AppText>
          <AppText style={styles.cardBody}>{body}</AppText>
        </Pressable>
      ))}
    </View>
  );
}

export function DrawStep({ ritual: { event, reason, isDrawing } }: { ritual: Ritual }) {
  if (isDrawing) return <BusyRow text="签在夜里翻动…" style={styles.turning} />;
  if (!event) return null;
  return (
    <View style={styles.centred}>
      <AppText style={styles.quiet}>今夜抽中</AppText>
      <AppText role="heading" style={styles.large}>
        {event.name}
      </AppText>
      <AppText style={styles.words}>{event.blurb}</AppText>
      {reason ? <AppText style={styles.quiet}>{readableReason(reason)}</AppText> : null}
    </View>
  );
}

export const Told = ({ title, text }: { title: string; text?: string }) => (
  <View style={styles.centred}>
    <AppText role="heading" style={styles.question}>
      {title}
    </AppText>
    {text ? <AppText style={styles.words}>{text}</AppText> : null}
  </View>
);

const styles = StyleSheet.create({
  list: { gap: Spacing.sm },
  centred: { alignItems: "center", gap: Spacing.sm, paddingVertical: Spacing["3xl"] },
  turning: { justifyContent: "center", paddingVertical: Spacing["4xl"] },
  seeds: { flexDirection: "row", alignItems: "flex-end", gap: Spacing.lg, marginBottom: Spacing.lg },
  seed: { width: 112, height: 112 },
  smallSeed: { width: 76, height: 76, opacity: 0.7 },
  large: { ...Typography.styles.displaySecondary, color: Colors.text.primary, textAlign: "center" },
  question: { ...Typography.styles.sectionTitle, color: Colors.text.primary, textAlign: "center" },
  words: { ...Typography.styles.body, color: Colors.text.secondary, textAlign: "center" },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, textAlign: "center" },
  mood: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 64,
    paddingRight: Spacing.md,
    borderWidth: 1,
    borderColor: "rgba(255,255,255,0.075)",
    borderRadius: Radius.card,
    overflow: "hidden",
    backgroundColor: Colors.bg.card,
  },
  stripe: { alignSelf: "stretch", width: 4, opacity: 0.7 },
  moodLabel: { ...Typography.styles.screenTitle, color: Colors.text.primary },
  moodHint: { ...Typography.styles.secondary, flex: 1, color: Colors.text.secondary },
  card: {
    minHeight: 56,
    justifyContent: "center",
    gap: 2,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderWidth: 1,
    borderColor: "rgba(255,255,255,0.075)",
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  cardTitle: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  cardBody: { ...Typography.styles.secondary, color: Colors.text.muted },
});
