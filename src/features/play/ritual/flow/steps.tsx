/*
 * Draws the bodies of the ritual's steps, without their footer buttons. The components keep no
 * copy of the evening: they read the session and the draw from the ritual they are handed, and
 * send choices back through go, patch and write. Picking a mood moves on at once, whereas a choice
 * in FeelStep is only stored, and the footer leads on from there. Seed and Told are shared pieces
 * that the flow also uses for its endings and for steps that lack something.
 */
import { useRef } from "react";
import { Image, StyleSheet, useWindowDimensions, View } from "react-native";
import { OWN_LINE_CARD, RESIDUE_CARDS, RESIDUE_CUSTOM_MAX_LEN } from "@/features/mind/seeds/cards";
import { seedHeroArt, seedThumbArt } from "@/features/play/garden/art/plantArt";
import { CHAPTER7_BRAND, CHAPTER7_TAGLINE } from "@/features/play/garden/rules/constants";
import {
  AppText,
  BusyRow,
  Colors,
  choiceState,
  h5Styles,
  Pressable,
  Radius,
  ShortLineField,
  Spacing,
  type TextField,
  Typography,
} from "@/ui";
import { ChevronRight, Circle, CircleCheck } from "@/ui/lineIcons";
import { readableReason } from "../tonight/draw";
import { MOOD_OPTIONS } from "../tonight/moods";
import type { Ritual } from "./useRitual";

/**
 * One colour for each mood id. They have to stay six-digit hex, because MoodStep appends two
 * digits for the opacity.
 */
const ACCENTS = { tight: "#F87171", stuffy: "#A78BFA", flat: "#8B9DFF", soft: "#FFB74D", empty: "#5EEAD4" } as const;

/** Some of the seeds that an evening brings. */
const SEEDS = ["last_lamp_seed", "seal_bottle", "window_star_seed"];

/** The height of a low screen, on which the words below the seed count more. */
const LOW = 700;

export function Seed({ id }: { id: string }) {
  // Read from the window at each render, so a rotation changes the size, too. At a height of 667
  // the seed is 84 wide, at 844 it is 148.
  const isLow = useWindowDimensions().height < LOW;
  return (
    <Image
      {...seedHeroArt(id)}
      aria-hidden
      resizeMode="contain"
      style={[styles.alone, isLow ? styles.smallSeed : styles.seed]}
    />
  );
}

/**
 * The pictures are hidden from screen readers, which go straight to the brand and the tagline. The
 * row aligns its seeds at the bottom, so large and small ones stand on the same ground.
 */
export const IntroStep = () => (
  <View style={styles.centred}>
    <View aria-hidden style={styles.seeds}>
      {SEEDS.map((id, index) => (
        <Image
          key={id}
          {...seedThumbArt(id)}
          resizeMode="contain"
          style={index === 1 ? styles.seed : [styles.smallSeed, styles.aside]}
        />
      ))}
    </View>
    <AppText style={[h5Styles.lead, styles.middle]}>{CHAPTER7_BRAND}</AppText>
    <AppText style={styles.quiet}>{CHAPTER7_TAGLINE}</AppText>
  </View>
);

/**
 * A tap stores the mood and goes to "smash" in one call, so there is no separate confirmation. On
 * a return to this step the stored mood is marked, and another tap replaces it.
 */
export const MoodStep = ({ ritual: { session, go } }: { ritual: Ritual }) => (
  <View style={styles.moods}>
    {MOOD_OPTIONS.map(({ id, label, hint }) => {
      // The bare colour paints the stripe. With "1f" behind it, which is 31 of 255 or about 12%
      // opacity, it tints the chosen row: "#F87171" becomes "#F871711f".
      const accent = ACCENTS[id];
      const isChosen = id === session.mood;
      return (
        <Pressable
          key={id}
          role="button"
          aria-label={`${label}，${hint}`}
          {...choiceState(isChosen)}
          onPress={() => void go("smash", { mood: id })}
          style={({ pressed }) => [
            styles.mood,
            isChosen && { backgroundColor: `${accent}1f` },
            pressed && h5Styles.pressed,
          ]}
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

/**
 * Offers a line of one's own above the cards. Text and card are stored apart: typing goes through
 * write, choosing through patch, so a change of card doesn't clear what was typed.
 */
export function FeelStep({ ritual: { session, takenOut, patch, write } }: { ritual: Ritual }) {
  // Only the first id counts here; an empty list leaves chosen undefined, and no card is marked.
  const [chosen] = session.residueIds;
  const field = useRef<TextField>(null);
  function choose(id: string) {
    // A second tap on the chosen card clears the choice, and a tap on another replaces it, so the
    // list holds one id at most.
    void patch({ residueIds: id === chosen ? [] : [id] });
    // chosen is still the value from before the tap. The field therefore gets the focus when its
    // card is being chosen, but not when the choice is taken back.
    if (id === OWN_LINE_CARD && id !== chosen) field.current?.focus();
  }
  // The field gets its text as an initial value. When takenOut changes, the new key mounts it
  // afresh, and it starts again from session.freeText instead of keeping what was typed.
  return (
    <View style={styles.list}>
      <ShortLineField
        key={takenOut}
        ref={field}
        label="自己写一句"
        longest={RESIDUE_CUSTOM_MAX_LEN}
        placeholder="也可以自己写一句（选填）"
        initial={session.freeText}
        onChange={write}
      />
      {RESIDUE_CARDS.map(({ id, title, body }) => (
        <Pressable
          key={id}
          role="button"
          {...choiceState(id === chosen)}
          onPress={() => choose(id)}
          style={({ pressed }) => [styles.card, id === chosen && styles.chosen, pressed && h5Styles.pressed]}
        >
          <View style={styles.cardTexts}>
            <AppText style={styles.cardTitle}>{title}</AppText>
            <AppText style={styles.cardBody}>{body}</AppText>
          </View>
          {id === chosen ? (
            <CircleCheck size={20} strokeWidth={1.7} color={Colors.brand.primaryLight} />
          ) : (
            <Circle size={20} strokeWidth={1.2} color={Colors.text.muted} />
          )}
        </Pressable>
      ))}
    </View>
  );
}

export function DrawStep({ ritual: { event, reason, isDrawing } }: { ritual: Ritual }) {
  // Asked before the event, so that a second draw hides the first result while it runs.
  if (isDrawing) return <BusyRow text="签在夜里翻动…" style={styles.turning} />;
  // Before the first draw the body stays empty, and the footer's button stands alone.
  if (!event) return null;
  return (
    <View style={styles.centred}>
      <Seed id={event.seedId} />
      <AppText style={styles.quiet}>今夜抽中</AppText>
      <AppText role="heading" style={[h5Styles.lead, styles.middle]}>
        {event.name}
      </AppText>
      <AppText style={styles.words}>{event.blurb}</AppText>
      {reason ? <AppText style={styles.quiet}>{readableReason(reason)}</AppText> : null}
    </View>
  );
}

/**
 * A heading with an optional sentence below it. Left out or empty, the text takes up no row.
 */
export const Told = ({ title, text }: { title: string; text?: string }) => (
  <View style={styles.centred}>
    <AppText role="heading" style={[h5Styles.longLead, styles.middle]}>
      {title}
    </AppText>
    {text ? <AppText style={styles.words}>{text}</AppText> : null}
  </View>
);

/**
 * Rows for moods and cards pair a negative margin with an equal padding: their words line up with
 * the rest of the page, while the tint of a chosen row reaches a little beyond it. Their heights
 * are minimums, so larger text can stretch them. flex: 1 on the hint and on the card's texts
 * pushes the icon to the right edge.
 */
const styles = StyleSheet.create({
  list: { gap: Spacing.sm },
  /** All five moods fit on the smallest screen. */
  moods: { gap: Spacing.xs },
  centred: { alignItems: "center", gap: Spacing.sm, paddingVertical: Spacing.xl },
  turning: { justifyContent: "center", paddingVertical: Spacing["4xl"] },
  seeds: { flexDirection: "row", alignItems: "flex-end", gap: Spacing.lg, marginBottom: Spacing.lg },
  seed: { width: 148, height: 148 },
  smallSeed: { width: 84, height: 84 },
  alone: { alignSelf: "center" },
  aside: { opacity: 0.7 },
  middle: { textAlign: "center" },
  words: { ...Typography.styles.body, color: Colors.text.secondary, textAlign: "center" },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, textAlign: "center" },
  mood: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 58,
    marginHorizontal: -Spacing.sm,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.card,
  },
  stripe: { width: 4, height: 30, borderRadius: 2, opacity: 0.75 },
  moodLabel: { ...Typography.styles.screenTitle, color: Colors.text.primary },
  moodHint: { ...Typography.styles.secondary, flex: 1, color: Colors.text.secondary },
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 56,
    marginHorizontal: -Spacing.sm,
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.card,
  },
  chosen: { backgroundColor: Colors.brand.primaryGlow },
  cardTexts: { flex: 1, minWidth: 0, gap: 2 },
  cardTitle: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  cardBody: { ...Typography.styles.secondary, color: Colors.text.muted },
});
