/*
 * Offers six moods as chips with a face and a word, and marks the one that equals the mood it is
 * given. It keeps no state: a press reports the word, and the mark moves when the parent passes it
 * back.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, choiceState, h5Styles, Pressable, Spacing, Typography, useStackedLayout } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";

/**
 * The word is at once the key, the label and the stored value, so changing one leaves earlier
 * entries with a mood that matches no chip.
 */
const MOODS = [
  ["愉快", "😊"],
  ["平静", "😌"],
  ["不安", "😰"],
  ["困惑", "🤔"],
  ["惊奇", "😲"],
  ["悲伤", "😢"],
] as const;

/** The moods, all on one line, or on two where they would become too small for a sleepy thumb. */
export function MoodRow({ mood, onChange }: { mood: string; onChange: (mood: string) => void }) {
  const isStacked = useStackedLayout();
  return (
    <View style={styles.row}>
      {MOODS.map(([label, face]) => {
        // A mood that is not in the list, such as an empty one, marks nothing. Pressing the chosen
        // chip reports it again and does not clear it.
        const isChosen = label === mood;
        return (
          <Pressable
            key={label}
            role="button"
            aria-label={label}
            {...choiceState(isChosen)}
            onPress={() => onChange(label)}
            style={[h5Styles.chip, styles.mood, isStacked && styles.wide, isChosen && h5Styles.chipSelected]}
          >
            <DrawnEmoji emoji={face} size={22} color={isChosen ? Colors.brand.primaryLight : Colors.text.secondary} />
            <AppText style={[h5Styles.chipLabel, styles.label, isChosen && h5Styles.chipLabelSelected]}>
              {label}
            </AppText>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * Six chips at 14% take 84% of the line and leave room for the gaps; at 30% only three fit, which
 * makes two lines. flexGrow then fills what is left.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xs + 2 },
  mood: { flexGrow: 1, flexBasis: "14%", flexDirection: "column", gap: 2, minHeight: 64, paddingHorizontal: 2 },
  wide: { flexBasis: "30%" },
  label: { ...Typography.styles.caption },
});
