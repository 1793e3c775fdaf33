/*
 * Draws the bottles' card: a main row with a badge, a row for echoes while some are unread, and
 * two buttons. The counts and the nudge come from stores, so the card follows them without being
 * told; only whether the badge was seen is kept here. The main row and both buttons go through one
 * wrapper that clears the nudge and hides the badge before opening. The echoes row opens its page
 * directly and leaves both as they are.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamBottles } from "@/features/mind/dreams/diary/bottles";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { AppText, Button, Colors, getIcon, h5Styles, Pressable, Radius, Spacing, Typography } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import type { DiscoverPhaseLayout } from "../phaseLayout";
import { bottleEchoes, bottleNudge, clearBottleNudge, countUnread } from "./echoStore";

interface Props {
  layout: DiscoverPhaseLayout;
  isActive: boolean;
  onOpenBottle: () => void;
  onQuickPick: () => void;
  /**
   * Without it the echoes row isn't drawn, however many are unread.
   */
  onOpenEchoes?: () => void;
}

/** The bottles' card among those of the tab. */
export function BottleStrip({ layout, isActive, onOpenBottle, onQuickPick, onOpenEchoes }: Props) {
  // Beside everybody's sea the phone's own holds only what is being written.
  const drifting = useStored(dreamBottles, ({ length }) => (isApiEnabled() ? 0 : length));
  // Feeds the badge and the echoes row. The row ignores isBadgeSeen, so it stays after the badge
  // has gone, until nothing is unread.
  const unread = useStored(bottleEchoes, countUnread);
  const isNudged = useStored(bottleNudge);
  /** Who went to the bottles has seen the badge, until his next visit or until something new comes. */
  const [isBadgeSeen, setBadgeSeen] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each visit begins anew
  useEffect(() => setBadgeSeen(false), [isActive]);
  // A nudge shows the badge even when it has been seen; unread echoes show it only until then.
  // With 3 unread and no nudge, a press hides the badge although the 3 are still unread.
  const hasBadge = isNudged || (unread > 0 && !isBadgeSeen);
  // A nudge with 3 unread reads "3 条回声", and with none "可回访". The empty string means no badge, and
  // it also drops out of the spoken label.
  const badge = hasBadge ? (unread ? `${unread} 条回声` : "可回访") : "";
  const Bottle = getIcon("dream_bottle");

  // Called while rendering, it returns the handler for a press; nothing is cleared until then.
  const go = (open: () => void) => () => {
    // Not awaited, so the opening doesn't wait for the store.
    void clearBottleNudge();
    setBadgeSeen(true);
    open();
  };
  // The echoes row and the buttons stand beside the main row, not inside it, so a press on them
  // doesn't open the bottle sheet as well.
  return (
    <View style={styles.card}>
      <Pressable
        role="button"
        aria-label={[layout.bottleTitle, badge].filter(Boolean).join("，")}
        onPress={go(onOpenBottle)}
        style={({ pressed }) => [styles.row, pressed && h5Styles.pressed]}
      >
        <View style={h5Styles.iconMark}>
          <Bottle size={20} active />
        </View>
        <View style={styles.texts}>
          <View style={styles.heading}>
            <AppText style={styles.title}>{layout.bottleTitle}</AppText>
            {badge ? <AppText style={styles.badge}>{badge}</AppText> : null}
          </View>
          <AppText style={styles.note}>{layout.bottleSubtitle}</AppText>
          {drifting ? <AppText style={styles.note}>{`本地星海 · ${drifting} 只瓶子在漂`}</AppText> : null}
        </View>
        <ChevronRight size={16} color={Colors.text.muted} />
      </Pressable>
      {unread && onOpenEchoes ? (
        <Pressable role="button" onPress={onOpenEchoes} style={styles.echoes}>
          <AppText style={styles.echoText}>有人在星海捡到了你的梦 · 查看回声</AppText>
          <ChevronRight size={14} color={Colors.brand.secondary} />
        </Pressable>
      ) : null}
      <View style={styles.actions}>
        <Button label="拾取一只" variant="ghost" size="sm" onPress={go(onQuickPick)} style={styles.action} />
        <Button label="写梦投递" size="sm" onPress={go(onOpenBottle)} style={styles.action} />
      </View>
    </View>
  );
}

const { rowTitle, secondary, caption } = Typography.styles;
/**
 * In texts, flex 1 with minWidth 0 lets long titles wrap between the icon and the arrow instead of
 * pushing the arrow out.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  heading: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: Spacing.sm },
  title: { ...rowTitle, fontWeight: "600", color: Colors.text.primary },
  badge: {
    ...caption,
    paddingHorizontal: Spacing.sm,
    paddingVertical: 2,
    borderRadius: Radius.pill,
    overflow: "hidden",
    color: Colors.brand.secondary,
    backgroundColor: Colors.brand.secondaryGlow,
  },
  note: { ...secondary, color: Colors.text.muted },
  echoes: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: Spacing.sm,
    minHeight: 44,
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.secondaryGlow,
  },
  echoText: { ...secondary, flexShrink: 1, color: Colors.brand.secondary },
  actions: { flexDirection: "row", gap: Spacing.sm },
  action: { flex: 1 },
});
