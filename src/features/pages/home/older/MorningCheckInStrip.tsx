/*
 * Draws the morning check-in as one large button whose words and progress bar follow the number of
 * archived nights.
 */
import { StyleSheet, View } from "react-native";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { AppText, Colors, getIcon, H5Progress, H5Surface, Pressable, Spacing, Typography } from "@/ui";
import { archivedNights } from "./checkInStrip";

/**
 * Scales the bar; the 7 in the text below is written out separately, so the two have to change
 * together.
 */
const WEEK = 7;

export function MorningCheckInStrip({ records, onPress }: { records: readonly SleepRecord[]; onPress: () => void }) {
  // Zero nights gives the words for a first start. Three nights give chapter 4, 3/7 archived and a
  // bar at 3 / 7 * 100, about 43.
  const nights = archivedNights(records);
  const Sun = getIcon("sun");
  return (
    <Pressable role="button" aria-label="晨间打卡" onPress={onPress}>
      <H5Surface style={styles.strip}>
        <Sun size={26} color={Colors.brand.secondary} active />
        <View style={styles.texts}>
          <AppText style={styles.title}>{`晨间打卡 · ${nights ? `续写第 ${nights + 1} 章` : "点亮第一格"}`}</AppText>
          <AppText style={styles.text}>{nights ? `已归档 ${nights}/7 晚 · 补充醒来感受` : "30 秒补充昨夜感受"}</AppText>
          <H5Progress value={(nights / WEEK) * 100} />
        </View>
        <AppText style={styles.pill}>30秒</AppText>
      </H5Surface>
    </Pressable>
  );
}

/**
 * The flex on texts gives the bar the width left between the sun and the pill.
 */
const styles = StyleSheet.create({
  strip: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { flex: 1, gap: Spacing.xs },
  title: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  text: { ...Typography.styles.caption, color: Colors.text.secondary },
  pill: { ...Typography.styles.caption, color: Colors.brand.secondary },
});
