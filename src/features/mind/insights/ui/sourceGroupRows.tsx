/*
 * Turns one source group into list rows: a heading with the number of items, then a card per fact.
 * An empty group still gives its heading, counting 0. The cards hold no switch state of their own;
 * a change goes out through `onToggleAi` with the fact's `stableKey`, and the new position comes
 * back in the next `fact`. Rows are keyed by group id and `stableKey`, so those must not collide
 * within a list.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppSwitch, AppText, Colors, H5SectionHeader, h5Styles, Spacing, Typography, useLive } from "@/ui";
import { ClipboardList, MessageCircle, Moon, Sparkles, UserRound } from "@/ui/lineIcons";
import type { ProfileFactCard, ProfileSourceGroup, ProfileSourceGroupId } from "../userContext/userProfileView";
import { formatRelativeTime } from "./relativeTime";

/**
 * Typed by the group id, so adding an id without an icon does not compile.
 */
const ICONS: Record<ProfileSourceGroupId, typeof Moon> = {
  questionnaire: ClipboardList,
  checkin: Moon,
  chat: MessageCircle,
  profile: UserRound,
  insight: Sparkles,
};

/**
 * Shared by the drawn icon and the switch row's left margin: icon width plus the row's gap is
 * where the text starts, so changing one number moves both.
 */
const ICON = 16;

interface FactProps {
  fact: ProfileFactCard;
  /**
   * Chosen by the group, not by the fact, so cards of one source look alike.
   */
  Icon: typeof Moon;
  /**
   * Receives the wanted state, not the current one.
   */
  onToggleAi: (stableKey: string, enabled: boolean) => void;
}

/**
 * A component and not inline markup because `useLive` is a hook: `sourceGroupRows` is a plain
 * function that loops over the items, where a hook could not be called.
 */
function FactCard({ fact, Icon, onToggleAi }: FactProps) {
  const { stableKey, displayText, sourceLabel, confidenceLabel, observedAt, aiEligible } = fact;
  // A fact without an observation time reads 暂无, so the caption keeps its three parts.
  const age = useLive(() => formatRelativeTime(observedAt));
  return (
    <View style={styles.card}>
      <View style={styles.fact}>
        <View style={styles.icon}>
          <Icon size={ICON} color={Colors.brand.primaryLight} />
        </View>
        <View style={h5Styles.hubTexts}>
          <AppText style={styles.text}>{displayText}</AppText>
          <AppText style={h5Styles.hubCaption}>{[sourceLabel, confidenceLabel, age].join(" · ")}</AppText>
        </View>
      </View>
      <View style={styles.switch}>
        <AppText style={styles.switchLabel}>用于 AI 建议</AppText>
        <AppSwitch
          label={`用于 AI 建议：${displayText}`}
          value={aiEligible}
          onChange={(enabled) => onToggleAi(stableKey, enabled)}
        />
      </View>
    </View>
  );
}

/** What one source told of the user, each with the switch that keeps it from the AI: rows for a `PageList`. */
export const sourceGroupRows = (
  { id, title, caption, items }: ProfileSourceGroup,
  onToggleAi: FactProps["onToggleAi"],
): ReactNode[] => [
  <View key={id}>
    <H5SectionHeader title={title} />
    <AppText style={styles.caption}>{`${caption} · ${items.length} 条`}</AppText>
  </View>,
  ...items.map((fact) => <FactCard key={fact.stableKey} fact={fact} Icon={ICONS[id]} onToggleAi={onToggleAi} />),
];

const { body } = Typography.fontFamily;
const styles = StyleSheet.create({
  caption: { ...Typography.styles.secondary, fontFamily: body, marginBottom: Spacing.md, color: Colors.text.muted },
  card: { marginBottom: Spacing.lg },
  fact: { flexDirection: "row", gap: Spacing.sm },
  icon: { height: 24, justifyContent: "center" },
  text: { ...Typography.styles.body, fontFamily: body, color: Colors.text.primary },
  switch: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: Spacing.md,
    /** Below the text, not below its icon. */
    marginLeft: ICON + Spacing.sm,
  },
  switchLabel: { ...Typography.styles.secondary, fontFamily: body, flexShrink: 1, color: Colors.text.secondary },
});
