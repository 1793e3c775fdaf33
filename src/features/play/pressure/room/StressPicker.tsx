/*
 * Offers five chips in a row, from light to heavy, and reports the pressed one as a number. It
 * holds no state: the caller keeps the value and passes it back to mark the chosen chip.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, choiceState, h5Styles, Pressable, Radius, Spacing, Typography } from "@/ui";

/**
 * The order carries the meaning, as a caption's position gives its number. Captions also serve as
 * keys, so they must differ from one another.
 */
const CAPTIONS = ["很轻", "有点沉", "中等", "偏沉", "很沉"];

interface Props {
  title: string;
  /** From 1 to 5. */
  value: number | null;
  /**
   * Also called when the chosen chip is pressed again, with the same number.
   */
  onChange: (value: number) => void;
}

/** How heavy the pressure feels. */
export const StressPicker = ({ title, value, onChange }: Props) => (
  <View style={styles.picker}>
    <AppText keepsClauses style={[h5Styles.longLead, styles.title]}>
      {title}
    </AppText>
    <AppText style={styles.hint}>1 很轻 · 5 很沉（不是打分，是感受）</AppText>
    <View style={styles.chips}>
      {CAPTIONS.map((caption, index) => {
        // Positions count from 0 and the scale from 1: the third chip, at index 2, reports 3.
        const stress = index + 1;
        // Null equals no number, so nothing is marked before the first choice.
        const isChosen = stress === value;
        return (
          <Pressable
            key={caption}
            role="button"
            {...choiceState(isChosen)}
            onPress={() => onChange(stress)}
            style={({ pressed }) => [styles.chip, isChosen && styles.chosen, pressed && styles.pressed]}
          >
            <AppText style={styles.number}>{String(stress)}</AppText>
            <AppText style={[styles.caption, isChosen && styles.chosenCaption]}>{caption}</AppText>
          </Pressable>
        );
      })}
    </View>
  </View>
);

/**
 * A chip has its border from the start, only transparent, so choosing it changes colours and not
 * the layout. `chosen` must come after `chip` in the style list for its border colour to win.
 */
const styles = StyleSheet.create({
  picker: { gap: Spacing.xs },
  title: { textAlign: "center" },
  hint: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
  chips: { flexDirection: "row", gap: 6, marginTop: Spacing.md },
  chip: {
    flex: 1,
    minHeight: 64,
    alignItems: "center",
    justifyContent: "center",
    gap: 2,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: "rgba(170,185,240,0.1)",
    ...Borders.selected,
    borderColor: "transparent",
  },
  chosen: { backgroundColor: Colors.brand.primaryGlowStrong, borderColor: Colors.brand.primaryLight },
  pressed: { opacity: 0.8 },
  number: { ...Typography.styles.metric, color: Colors.text.primary },
  caption: { ...Typography.styles.caption, color: Colors.text.secondary, textAlign: "center" },
  chosenCaption: { color: Colors.text.primary },
});
