/*
 * Shows the creative tools as cards in a sheet, under the headings that `toolTierSections`
 * returns. A press only hands the tool's id to `onSelectTool`; closing the sheet is left to the
 * caller, which owns `visible`. `useStackedLayout` switches the cards from two in a row to one in
 * a row, with the text beside the icon.
 */
import { StyleSheet, View } from "react-native";
import { ToolGlyph } from "@/features/talk/creativeTools/forms/ToolGlyph";
import { toolTierSections } from "@/features/talk/creativeTools/toolTiers";
import { AppSheet, AppText, Colors, h5Styles, Pressable, Spacing, Typography, useStackedLayout } from "@/ui";

interface Props {
  visible: boolean;
  onClose: () => void;
  onSelectTool: (toolId: string) => void;
}

export function AllToolsModal({ visible, onClose, onSelectTool }: Props) {
  const isStacked = useStackedLayout();
  // The section title is also the React key, so two sections must not share one.
  return (
    <AppSheet visible={visible} onClose={onClose} title="创意工具箱" maxHeight="70%" contentStyle={styles.sheet}>
      {toolTierSections().map(({ title, tools }) => (
        <View key={title} style={styles.section}>
          <AppText role="heading" style={styles.title}>
            {title}
          </AppText>
          <View style={styles.grid}>
            {tools.map(({ id, glyph, name, desc }) => (
              <Pressable
                key={id}
                role="button"
                aria-label={name}
                onPress={() => onSelectTool(id)}
                style={({ pressed }) => [styles.tool, isStacked && styles.wide, pressed && h5Styles.pressed]}
              >
                <View style={h5Styles.iconMark}>
                  <ToolGlyph glyph={glyph} size={18} />
                </View>
                <View style={[styles.texts, isStacked && styles.textsBeside]}>
                  <AppText style={h5Styles.hubTitle} numberOfLines={1}>
                    {name}
                  </AppText>
                  <AppText style={styles.desc} numberOfLines={3}>
                    {desc}
                  </AppText>
                </View>
              </Pressable>
            ))}
          </View>
        </View>
      ))}
    </AppSheet>
  );
}

/**
 * Two cards of 45% fit in a row and a third would need 135%, so it wraps. `flexGrow` then widens
 * the cards, and the 49% limit keeps a lone last card from filling the row. `wide` lifts that
 * limit, and has to follow `tool` in the style array to win over it.
 */
const styles = StyleSheet.create({
  sheet: { gap: Spacing["3xl"] },
  section: { gap: Spacing.lg },
  title: { ...h5Styles.cardTitle },
  grid: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg, rowGap: Spacing.xl },
  tool: {
    flexBasis: "45%",
    maxWidth: "49%",
    flexGrow: 1,
    gap: Spacing.sm,
  },
  wide: { flexBasis: "100%", maxWidth: "100%", flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { gap: 2 },
  textsBeside: { flex: 1, minWidth: 0 },
  desc: { ...Typography.styles.caption, color: Colors.text.muted },
});
