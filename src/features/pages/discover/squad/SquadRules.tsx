/*
 * Shows the rules of the weekly circle as headed sections in a sheet of their own, drawn from one
 * constant table of text. It computes nothing: whoever opens it holds the visible flag, and both
 * the sheet's own closing and the footer button report through onClose.
 */
import { StyleSheet } from "react-native";
import { AppSheet, AppText, Button, Colors, Spacing, Typography } from "@/ui";

/**
 * Each title and line doubles as a React key, so no two texts within one section may be equal. The
 * figures are plain text, and 50, 120 and 500 are also written out in the invitations of the card
 * and the sheet; a changed rule has to be changed in each place.
 */
const RULES: readonly [title: string, rules: readonly string[]][] = [
  [
    "匹配",
    [
      "• 按睡眠类型随机编入眠友圈，每圈最多 50 人。",
      "• 同类型已有未满员圈子时随机加入；没有则新开一圈。",
      "• 每人每周只能加入 1 个眠友圈。",
    ],
  ],
  ["退出", ["• 退出后本周贡献作废，且本周不能再加入同类型眠友圈。"]],
  [
    "凑进度",
    [
      "• 全圈本周目标 120 次（人不够 50 也不缩小目标）。",
      "• 分享昨夜：每个睡眠夜最多计 1 次。",
      "• 发朋友圈：每个自然日最多计 1 次。",
      "• 同一天两件事最多 2 次。空帖或过短不计。",
    ],
  ],
  [
    "奖励",
    [
      "• 周日 24:00（周一 0 点）结算。周中只显示预计分成，不能中途领取。",
      "• 全圈达到 120 次才开启 500 SE 能量池，按贡献次数比例瓜分。",
      "• 0 次贡献 = 0 SE。余数用最大余数法，总和为 500。",
    ],
  ],
];

/**
 * Each section becomes its own nested array, its heading first and its lines after it, so the
 * sheet receives them in table order without wrapping views.
 */
export const SquadRules = ({ visible, onClose }: { visible: boolean; onClose: () => void }) => (
  <AppSheet
    visible={visible}
    onClose={onClose}
    title="眠友圈规则"
    maxHeight="80%"
    footer={<Button label="知道了" onPress={onClose} fullWidth />}
  >
    {RULES.map(([title, rules]) => [
      <AppText key={title} role="heading" style={styles.title}>
        {title}
      </AppText>,
      ...rules.map((rule) => (
        <AppText key={rule} style={styles.rule}>
          {rule}
        </AppText>
      )),
    ])}
  </AppSheet>
);

const styles = StyleSheet.create({
  title: { ...Typography.styles.rowTitle, marginTop: Spacing.lg, color: Colors.text.primary },
  rule: { ...Typography.styles.secondary, marginTop: Spacing.xs, color: Colors.text.secondary },
});
