/*
 * Draws the user's energy balance as one pressable strip in two layouts. The compact one shows the
 * amount and an arrow; the full card adds a caption, today's progress and the streak. The account
 * and the press handler come from the parent, and no state is held here.
 */
import { StyleSheet, View } from "react-native";
import { formatEnergy } from "@/features/user/energy/formatEnergy";
import type { EnergyAccount } from "@/features/user/energy/types";
import { AppText, Colors, EnergyAmount, EnergyGlyph, Pressable, Radius, Spacing, Typography } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";

interface Props {
  account: EnergyAccount;
  onPress: () => void;
  /**
   * Left out, the full card is drawn.
   */
  compact?: boolean;
}

const Today = ({ dailyEarned, dailyCap, streakDays }: EnergyAccount) => {
  // The share of today's cap, held at 1: 30 of 120 gives 0.25, and 150 of 120 gives 1. A cap of 0
  // would mean dividing by zero, so the bar is then full if anything was earned and empty if not.
  // The drawn width is at least 3%, which leaves a sliver to see even at nothing.
  const share = dailyCap > 0 ? Math.min(dailyEarned / dailyCap, 1) : Number(dailyEarned > 0);
  return (
    <>
      <View style={styles.progress}>
        <View style={styles.track}>
          <View style={[styles.fill, { width: `${Math.max(share * 100, 3)}%` }]} />
        </View>
        <AppText style={styles.caption}>{`今日 +${dailyEarned}/${dailyCap}`}</AppText>
      </View>
      <AppText style={styles.streak}>{`🔥 ${streakDays}天`}</AppText>
    </>
  );
};

/** What the user has earned by sleeping; the way to the wallet. */
export default function EnergyBar({ account, onPress, compact }: Props) {
  // Formatted once, so the spoken label and the visible figure agree in both layouts.
  const balance = formatEnergy(account.balance);
  return (
    <Pressable
      role="button"
      aria-label={`睡眠能量 ${balance}，打开能量钱包`}
      onPress={onPress}
      style={({ pressed }) => [compact ? styles.compact : styles.card, pressed && styles.pressed]}
    >
      {compact ? (
        <>
          <EnergyAmount amount={balance} size={15} />
          <ChevronRight size={14} color={Colors.text.muted} />
        </>
      ) : (
        <>
          <EnergyGlyph size={20} />
          <View>
            <AppText style={styles.balance}>{balance}</AppText>
            <AppText style={styles.caption}>睡眠能量</AppText>
          </View>
          <Today {...account} />
        </>
      )}
    </Pressable>
  );
}

/**
 * Must stand before the styles, which read it as soon as the module loads. The components above
 * may use styles already, since they run only later.
 */
const { secondary: energy } = Colors.brand;
const styles = StyleSheet.create({
  compact: { minHeight: 44, flexDirection: "row", alignItems: "center", gap: 2, paddingHorizontal: Spacing.xs },
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  pressed: { opacity: 0.7 },
  balance: { ...Typography.styles.metric, fontWeight: "700", color: energy },
  caption: { ...Typography.styles.caption, color: Colors.text.muted, textAlign: "center" },
  progress: { flex: 1, gap: Spacing.xs },
  track: { height: 6, borderRadius: 3, overflow: "hidden", backgroundColor: Colors.bg.card3 },
  fill: { height: 6, borderRadius: 3, backgroundColor: energy },
  streak: { ...Typography.styles.caption, color: Colors.text.secondary },
});
