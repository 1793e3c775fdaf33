/*
 * Renders a help sheet with one row for each entry of `CIRCADIAN_HELP_PHASES` and marks the row
 * whose phase equals the caller's `currentPhase`. A row takes its words and its chat permission
 * from the help entry, and its icon from `PHASE_ICONS`. Nothing here keeps state: the caller owns
 * the visibility and hears of a close through `onClose`.
 */
import { StyleSheet, View } from "react-native";
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import { FORCED_WAKE_COST, getForcedWakeDurationMinutes } from "@/features/mind/velmo/persona/forcedWake";
import { AppSheet, AppText, Colors, h5Styles, Radius, Spacing, Typography } from "@/ui";
import { Check, X } from "@/ui/lineIcons";
import { CIRCADIAN_HELP_PHASES, type PhaseHelp } from "../circadian/phaseHelp";
import { PHASE_ICONS } from "../circadian/phaseIcons";

function PhaseRow({ help, isCurrent }: { help: PhaseHelp; isCurrent: boolean }) {
  const { phase, name, timeRange, summary, canChat } = help;
  // There is no fallback icon: a phase in the help list without an entry in `PHASE_ICONS` would
  // make React throw when the row renders.
  const Icon = PHASE_ICONS[phase];
  // `canChat` picks this glyph, its colour and the words beside it; change the three together, so
  // that a check never stands next to the refusal.
  const Glyph = canChat ? Check : X;
  const color = canChat ? Colors.semantic.success : Colors.text.muted;
  return (
    <View style={[styles.row, isCurrent && styles.current]}>
      <View style={h5Styles.iconMark}>
        <Icon size={18} color={Colors.brand.primaryLight} />
      </View>
      <View style={styles.texts}>
        <View style={styles.head}>
          <AppText style={[styles.name, isCurrent && styles.accent]}>{name}</AppText>
          <AppText style={styles.caption}>{timeRange}</AppText>
          {isCurrent ? <AppText style={styles.badge}>当前</AppText> : null}
        </View>
        <AppText style={styles.summary}>{summary}</AppText>
        <View style={styles.head}>
          <Glyph size={14} color={color} />
          <AppText style={styles.caption}>{canChat ? "可以聊天" : "只能留便签 / 轻轻唤醒"}</AppText>
        </View>
      </View>
    </View>
  );
}

interface Props {
  visible: boolean;
  /**
   * Matched by equality with the entries' phases; a phase that has no entry leaves all rows
   * unmarked.
   */
  currentPhase: CircadianPhase;
  onClose: () => void;
}

export function CircadianHelpSheet({ visible, currentPhase, onClose }: Props) {
  // Cost and minutes come from the forced-wake rules, so the sentence follows them. The 5 days are
  // plain text, and a change to that rule has to be made here by hand.
  const footer = `休班 / 浅眠时可写便签；消耗 ${FORCED_WAKE_COST} 点能量可「轻轻唤醒」${getForcedWakeDurationMinutes()} 分钟半梦半醒模式。 新用户前 5 天白天也可正常聊天。`;
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="Velmo的昼夜节律"
      subtitle="Velmo按真实时间切换状态。不能聊天时不是 Bug，留便签或傍晚再来～"
      maxHeight="78%"
      footer={<AppText style={styles.footer}>{footer}</AppText>}
    >
      <View style={styles.rows}>
        {CIRCADIAN_HELP_PHASES.map((help) => (
          <PhaseRow key={help.phase} help={help} isCurrent={help.phase === currentPhase} />
        ))}
      </View>
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  rows: { gap: Spacing.xs },
  row: { flexDirection: "row", gap: Spacing.md, padding: Spacing.md, borderRadius: Radius.card },
  current: { backgroundColor: Colors.brand.primaryGlow },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  head: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 6 },
  name: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  accent: { color: Colors.brand.primaryLight },
  caption: { ...Typography.styles.caption, color: Colors.text.muted },
  badge: { ...Typography.styles.caption, fontWeight: "600", color: Colors.brand.secondary },
  summary: { ...Typography.styles.secondary, color: Colors.text.secondary },
  footer: { ...Typography.styles.caption, textAlign: "center", color: Colors.text.muted },
});
