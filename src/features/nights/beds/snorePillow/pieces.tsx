/*
 * Holds the building blocks of the pillow's panel: a small drawing, figures with labels, a choice
 * between levels and a row that starts some upkeep. None of them keeps state or talks to the
 * pillow. Values and flags come in as props, and a press goes back out through onChoose or
 * onPress, so that a new choice shows once the caller passes the new value. They share one style
 * sheet, in which a later style in a list overrides an earlier one.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, h5Styles, Pressable, Radius, Spacing, Typography } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";

/**
 * Decoration made of plain boxes, hidden from screen readers.
 */
export const PillowGlyph = () => (
  <View aria-hidden style={styles.pillow}>
    <View style={styles.cushion}>
      <View style={styles.button} />
      <View style={styles.button} />
    </View>
  </View>
);

interface StatProps {
  label: string;
  value: number | string;
  accent?: boolean;
}

/**
 * The number comes before its label, an order the panel's test relies on when it looks up a figure
 * by its label.
 */
export const Stat = ({ label, value, accent = false }: StatProps) => (
  <View style={styles.stat}>
    <AppText style={[styles.number, accent && styles.accent]}>{value}</AppText>
    <AppText style={styles.note}>{label}</AppText>
  </View>
);

interface LiveStatProps {
  label: string;
  value: number;
  /**
   * Changes the colour and nothing else; which value deserves it is for the caller to decide.
   */
  highlight?: boolean;
}

export const LiveStat = ({ label, value, highlight = false }: LiveStatProps) => (
  <View style={styles.stat}>
    <AppText style={[styles.live, highlight && styles.warning]}>{value}</AppText>
    <AppText style={styles.note}>{label}</AppText>
  </View>
);

export interface Choice {
  /**
   * Also what a screen reader says; the subLabel is left out of that name.
   */
  label: string;
  /**
   * Serves as the key in the list, so two choices of one setting must not share a level.
   */
  level: number;
  subLabel?: string;
}

/**
 * Keeps the earlier choice on a tie: between 4 and 8 a value of 6 gives 4. With levels 2, 5 and 8
 * it gives 5, one step away against two. An empty list gives undefined, and then nothing is
 * checked.
 */
const nearest = (choices: readonly Choice[], value: number): Choice | undefined =>
  choices.reduce<Choice | undefined>(
    (best, choice) => (best && Math.abs(best.level - value) <= Math.abs(choice.level - value) ? best : choice),
    undefined,
  );

interface CapsuleProps {
  title: string;
  caption: string;
  choices: readonly Choice[];
  /**
   * What the pillow has now. It need not equal a level, and is not changed to the nearest one by
   * being shown.
   */
  value: number;
  disabled: boolean;
  /**
   * Called on a press of the chosen level too, so the caller may be asked to set what is already
   * set.
   */
  onChoose: (level: number) => void;
}

/** One setting; a value between two choices shows as the nearer one. */
export function SegmentedCapsule({ title, caption, choices, value, disabled, onChoose }: CapsuleProps) {
  // One of the objects in choices itself, which is why the comparisons below can go by identity.
  const chosen = nearest(choices, value);
  return (
    <View style={styles.setting}>
      <View style={styles.titles}>
        <AppText style={h5Styles.hubTitle}>{title}</AppText>
        <AppText style={styles.note}>{caption}</AppText>
      </View>
      <View role="radiogroup" aria-label={title} style={[styles.capsule, disabled && styles.faded]}>
        {choices.map((choice) => (
          <Pressable
            key={choice.level}
            role="radio"
            aria-label={choice.label}
            aria-checked={choice === chosen}
            aria-disabled={disabled}
            disabled={disabled}
            onPress={() => onChoose(choice.level)}
            style={({ pressed }) => [styles.choice, choice === chosen && styles.chosen, pressed && h5Styles.pressed]}
          >
            <AppText style={[styles.choiceText, choice === chosen && styles.accent]}>{choice.label}</AppText>
            {choice.subLabel ? <AppText style={styles.small}>{choice.subLabel}</AppText> : null}
          </Pressable>
        ))}
      </View>
    </View>
  );
}

interface MaintProps {
  title: string;
  subtitle: string;
  disabled: boolean;
  /**
   * Swaps the arrow for a spinner and marks the row as busy, but does not block presses: whoever
   * sets it must set disabled as well to keep a second start out.
   */
  isRunning: boolean;
  /**
   * Colours the title; the row asks no question before it calls onPress.
   */
  danger?: boolean;
  /**
   * Leaves out the dividing line beneath the row.
   */
  last?: boolean;
  onPress: () => void;
}

/**
 * A disabled row fades, except while it runs itself: among several rows that are locked together,
 * the one at work stays at full strength.
 */
export function MaintRow({ title, subtitle, disabled, isRunning, danger = false, last = false, onPress }: MaintProps) {
  return (
    <Pressable
      role="button"
      aria-label={title}
      aria-disabled={disabled}
      aria-busy={isRunning}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        !last && Borders.dividerBottom,
        pressed && h5Styles.pressed,
        disabled && !isRunning && styles.faded,
      ]}
    >
      <View style={h5Styles.hubTexts}>
        <AppText style={[h5Styles.hubTitle, danger && styles.danger]}>{title}</AppText>
        <AppText style={h5Styles.hubCaption}>{subtitle}</AppText>
      </View>
      {isRunning ? (
        <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
      ) : (
        <ChevronRight size={16} strokeWidth={1.7} color={Colors.text.muted} />
      )}
    </Pressable>
  );
}

/**
 * Each choice has a transparent border of the same width as the chosen one's, so that nothing
 * shifts when the choice moves. The large numbers use digits of equal width and keep their place
 * while they count. Choices and upkeep rows have a least height, which lets longer texts grow
 * them.
 */
const styles = StyleSheet.create({
  pillow: {
    width: 84,
    height: 50,
    padding: 5,
    borderRadius: 20,
    borderWidth: 1.5,
    borderColor: Colors.brand.primaryLight,
    backgroundColor: Colors.brand.primaryGlow,
  },
  cushion: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-evenly",
    borderRadius: 14,
    borderWidth: 1,
    borderColor: Colors.brand.primaryGlowStrong,
  },
  button: { width: 5, height: 5, borderRadius: 3, backgroundColor: Colors.brand.primaryLight },

  stat: { flexGrow: 1, flexBasis: 76, gap: 2 },
  number: { ...Typography.styles.displaySecondary, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
  live: { ...Typography.styles.metric, color: Colors.text.secondary },
  accent: { color: Colors.brand.primaryLight },
  warning: { color: Colors.semantic.warning },
  danger: { color: Colors.semantic.error },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  small: { ...Typography.styles.caption, color: Colors.text.muted },

  setting: { gap: Spacing.sm },
  titles: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: Spacing.sm },
  capsule: { flexDirection: "row", padding: 4, gap: 4, borderRadius: Radius.input, backgroundColor: Colors.bg.card2 },
  choice: {
    flex: 1,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    paddingVertical: Spacing.xs,
    borderRadius: 11,
    borderWidth: 1,
    borderColor: "transparent",
  },
  chosen: { borderColor: "rgba(139,157,255,0.55)", backgroundColor: Colors.brand.primaryGlow },
  choiceText: { ...Typography.styles.secondaryAction, color: Colors.text.secondary },
  faded: { opacity: 0.45 },

  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 60,
    paddingVertical: Spacing.sm,
  },
});
