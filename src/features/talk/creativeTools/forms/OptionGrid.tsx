/*
 * Lays a tool's options out as a radio group of pressable cards. The component holds no choice of
 * its own: the caller passes the chosen key in and hears of a press through onChange, so a card
 * lights up only once the new key comes back as value. An option's glyph and caption take up room
 * only when it has them.
 */
import { StyleSheet, View } from "react-native";
import { AppText, h5Styles, Pressable, Spacing, useStackedLayout } from "@/ui";
import type { ToolOption } from "../toolTypes";
import { optionStyles } from "./optionStyles";
import { ToolGlyph } from "./ToolGlyph";

interface Props {
  label: string;
  options: readonly ToolOption[];
  value: string;
  onChange: (key: string) => void;
}

/** Cards side by side, of which one can be chosen. */
export function OptionGrid({ label, options, value, onChange }: Props) {
  const isStacked = useStackedLayout();
  return (
    <View role="radiogroup" aria-label={label} style={styles.grid}>
      {options.map(({ key, label: name, caption, glyph }) => {
        // The empty string that StandardForm passes before a choice is made lights no card, as
        // long as no option has an empty key.
        const isChosen = key === value;
        return (
          <Pressable
            key={key}
            role="radio"
            aria-checked={isChosen}
            onPress={() => onChange(key)}
            style={({ pressed }) => [
              styles.option,
              isStacked && styles.wide,
              isChosen && optionStyles.chosen,
              pressed && h5Styles.pressed,
            ]}
          >
            {glyph ? <ToolGlyph glyph={glyph} size={22} /> : null}
            <AppText style={[h5Styles.tileTitle, isChosen ? optionStyles.chosenName : optionStyles.name]}>
              {name}
            </AppText>
            {caption ? <AppText style={h5Styles.tileCaption}>{caption}</AppText> : null}
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * Two cards fit a row: 2 * 45% leaves room for the gap, while a third wraps. flexGrow then fills
 * the row, so an odd last card takes the full width.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  option: {
    ...optionStyles.card,
    flexGrow: 1,
    flexBasis: "45%",
    alignItems: "center",
    justifyContent: "center",
    gap: Spacing.xs,
    minHeight: 52,
    padding: 10,
    borderRadius: 12,
  },
  wide: { flexBasis: "100%" },
});
