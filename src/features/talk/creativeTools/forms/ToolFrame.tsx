/*
 * Draws the card that surrounds a tool's form: a header with glyph, name and badge, a description
 * if there is one, then whatever the form passes as children. ToolSurface is the bare card, which
 * a form can use without the header when it draws a heading of its own, as the meditation form
 * does.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Radius, Spacing, TagColors, Typography } from "@/ui";
import type { ToolWords } from "../toolTypes";
import { ToolGlyph } from "./ToolGlyph";

export const ToolBetaBadge = () => <AppText style={styles.beta}>Beta</AppText>;

/** The card on which a tool lives in the conversation. */
export const ToolSurface = ({ children }: { children: ReactNode }) => <View style={styles.card}>{children}</View>;

interface Props {
  tool: ToolWords;
  /** Left out by forms that show something else below the title. */
  desc?: string;
  /**
   * Takes the place of the Beta badge. Null and undefined fall back to that badge for a tool of
   * the "fun" tier, while false passes through ?? and leaves the header without one.
   */
  badge?: ReactNode;
  children: ReactNode;
}

/** A tool's card with its icon and name on top. */
export function ToolFrame({ tool, desc, badge, children }: Props) {
  return (
    <ToolSurface>
      <View style={styles.header}>
        <ToolGlyph glyph={tool.glyph} size={20} />
        <AppText role="heading" style={styles.title}>
          {tool.name}
        </AppText>
        {badge ?? (tool.tier === "fun" ? <ToolBetaBadge /> : null)}
      </View>
      {desc ? <AppText style={styles.desc}>{desc}</AppText> : null}
      {children}
    </ToolSurface>
  );
}

/**
 * The title may shrink, so that a long name wraps instead of pushing the badge out of the header.
 */
const styles = StyleSheet.create({
  card: {
    flex: 1,
    minWidth: 0,
    maxWidth: "85%",
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    borderTopLeftRadius: 6,
    backgroundColor: Colors.bg.card,
  },
  header: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  title: { ...Typography.styles.cardTitle, flexShrink: 1, color: Colors.text.primary },
  desc: { ...Typography.styles.secondary, color: Colors.text.muted },
  beta: {
    ...Typography.styles.caption,
    paddingHorizontal: 6,
    borderRadius: Radius.tag,
    overflow: "hidden",
    ...TagColors.warning,
  },
});
