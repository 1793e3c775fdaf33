/*
 * Shows a page of ranking boards on which the user can switch, with a notice in place of any
 * ranking. The chosen value picks one entry of the table, and that entry supplies the heading, the
 * description and the icon. Nothing is loaded, and the choice lives in this component's state
 * alone.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppModal, AppText, Colors, H5ChipGroup, h5Styles, PageFrame, type PageProps, Spacing, Typography } from "@/ui";
import { getWalletLineIcon } from "./WalletStrokeIcon";

/**
 * The constant assertion keeps the values as literals, so the state below accepts these four and
 * no other text. The order here is also the order of the chips.
 */
const BOARDS = [
  { value: "early", label: "早睡榜", description: "按真实睡眠记录统计平均入睡时间", icon: "moon" },
  { value: "deep", label: "深睡榜", description: "按真实睡眠记录统计深睡占比", icon: "deepsleep" },
  { value: "energy", label: "能量榜", description: "按真实能量流水统计本周获取", icon: "sparkles" },
  { value: "streak", label: "打卡榜", description: "按真实任务记录统计连续打卡", icon: "sun" },
] as const;
type Board = (typeof BOARDS)[number];

/** Four boards that rank nobody yet: invented names would be taken for real ones. */
export default function EnergyLeaderboardScreen({ visible, onClose }: PageProps<"energyLeaderboard">) {
  const [value, setValue] = useState<Board["value"]>("energy");
  // The lookup may be undefined by its type, so it falls back to the third entry, the energy board
  // the page also starts with. Reordering the table changes that fallback.
  const { label, description, icon } = BOARDS.find((board) => board.value === value) ?? BOARDS[2];
  // Both names are capitalised because JSX takes a lower-case tag for a built-in element, not for
  // a variable.
  const [Icon, Note] = [getWalletLineIcon(icon), getWalletLineIcon("note")];
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="排行榜">
      <PageFrame eyebrow="COMMUNITY RANKING" title="排行榜" onBack={onClose}>
        <H5ChipGroup options={BOARDS} value={value} onChange={setValue} />
        <View style={styles.card}>
          <Icon size={24} strokeWidth={2} color={Colors.brand.primaryLight} />
          <AppText style={h5Styles.cardTitle}>{`${label}数据暂未开放`}</AppText>
          <AppText style={styles.text}>{description}</AppText>
          <View style={styles.note}>
            <Note size={15} strokeWidth={1.7} color={Colors.text.muted} />
            <AppText style={styles.noteText}>
              排行榜服务尚未接入。为避免把演示名单误认为真实用户，当前不展示模拟排名。
            </AppText>
          </View>
        </View>
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  card: { alignItems: "center", gap: Spacing.sm, marginTop: Spacing.lg, paddingVertical: Spacing["2xl"] },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
  note: {
    flexDirection: "row",
    gap: Spacing.sm,
    marginTop: Spacing.md,
  },
  noteText: { ...Typography.styles.caption, flexShrink: 1, color: Colors.text.muted },
});
