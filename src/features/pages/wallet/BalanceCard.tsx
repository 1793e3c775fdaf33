/*
 * Draws the head of the wallet: the balance, the totals, the streak and how far today's earning
 * has come. The figures come from the account handed in, and the card changes none of them. Only
 * the current energy day is fetched here, because the streak is measured against it.
 */
import { StyleSheet, View } from "react-native";
import { energyDay } from "@/core/days";
import { livingStreak } from "@/features/user/energy/energyRules";
import { formatEnergy, formatEnergyFull } from "@/features/user/energy/formatEnergy";
import type { EnergyAccount } from "@/features/user/energy/types";
import { AppText, Colors, H5Metric, H5Progress, Spacing, Typography, useLive } from "@/ui";
import { WalletStrokeIcon } from "./WalletStrokeIcon";

export function BalanceCard({ account }: { account: EnergyAccount }) {
  // The bar takes a percentage: 30 earned of a cap of 120 gives 25. A cap of 0 would divide by
  // zero, so the bar then stands at 0. Earning beyond the cap gives more than 100, which is handed
  // on uncut.
  const { balance, totalEarned, totalSpent, dailyEarned, dailyCap } = account;
  // The streak depends on today as much as on the account, so the day is read through useLive and
  // not taken once.
  const today = useLive(() => energyDay());
  return (
    <View style={styles.card}>
      <View style={styles.title}>
        <WalletStrokeIcon name="sparkles" />
        <AppText style={styles.label}>睡眠能量余额</AppText>
      </View>
      <AppText style={styles.balance}>{formatEnergyFull(balance)}</AppText>
      <View style={styles.metrics}>
        <H5Metric label="累计获取" value={formatEnergy(totalEarned)} />
        <H5Metric label="累计消费" value={formatEnergy(totalSpent)} />
        <H5Metric label="连续打卡" value={`${livingStreak(account, today)} 天`} />
      </View>
      <H5Progress value={dailyCap > 0 ? (dailyEarned / dailyCap) * 100 : 0} />
      <AppText style={styles.today}>{`今日已获取 ${dailyEarned}/${dailyCap}`}</AppText>
    </View>
  );
}

const { body, brandBold } = Typography.fontFamily;
const styles = StyleSheet.create({
  card: { gap: Spacing.sm, marginBottom: Spacing.xl },
  title: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  label: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  balance: { ...Typography.styles.display, fontFamily: brandBold, color: Colors.text.primary },
  metrics: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md, marginBottom: Spacing.xs },
  today: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
});
