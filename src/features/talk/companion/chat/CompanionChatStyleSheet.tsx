/*
 * Shows the reply styles as a radio group in a sheet, with a way to the consultation history
 * below. The sheet keeps no state: the caller owns both its visibility and the chosen mode, and
 * learns of a choice through onSelect and onClose.
 */
import { StyleSheet, View } from "react-native";
import { COMPANION_CHAT_STYLE_OPTIONS, styleModeLabel } from "@/features/mind/velmo/persona/chatStyles";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import { AppSheet, AppText, Borders, Colors, openPage, Pressable, Radius, Spacing, TextLink, Typography } from "@/ui";
import { Check } from "@/ui/lineIcons";

interface Props {
  visible: boolean;
  value: ChatStyleMode;
  onClose: () => void;
  onSelect: (mode: ChatStyleMode) => void;
  /**
   * Left out, it counts as 0, and the link then shows no number.
   */
  consultHistoryCount?: number;
}

/** How Velmo answers when nothing else is said. */
export function CompanionChatStyleSheet(props: Props) {
  const { visible, value, onClose, onSelect, consultHistoryCount = 0 } = props;
  // Wraps an action so that the sheet is told to close first; otherwise it could still stand over
  // the page that opens.
  const closeAnd = (act: () => void) => () => {
    onClose();
    act();
  };
  // A count of 3 gives 查看咨询历史（3）, a count of 0 the bare label. The link is there in both cases.
  const footer = (
    <View style={styles.footer}>
      <TextLink
        label={`查看咨询历史${consultHistoryCount > 0 ? `（${consultHistoryCount}）` : ""}`}
        onPress={closeAnd(() => openPage("consultHistory"))}
      />
      <AppText style={styles.note}>也可在 设置 → 语音与陪伴 中修改默认风格</AppText>
    </View>
  );
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="对话风格"
      subtitle="设置默认回复方式。每条回复会显示实际采用的方式。"
      maxHeight="72%"
      footer={footer}
    >
      <View style={styles.options} role="radiogroup">
        {COMPANION_CHAT_STYLE_OPTIONS.map(({ value: mode, label, description }) => (
          <Pressable
            key={mode}
            role="radio"
            aria-checked={mode === value}
            onPress={() => {
              // Pressing the mode that is already chosen also reports it and closes the sheet, so
              // onSelect must bear the same value twice.
              onSelect(mode);
              onClose();
            }}
            style={[styles.option, mode === value && styles.selected]}
          >
            <View style={styles.head}>
              <AppText style={styles.label}>
                {label}
                {mode === "auto" ? " · 推荐" : ""}
              </AppText>
              {mode === value ? <Check size={18} color={Colors.brand.primaryLight} /> : null}
            </View>
            <AppText style={styles.description}>{description}</AppText>
          </Pressable>
        ))}
        <AppText style={styles.note}>当前：{styleModeLabel(value)}</AppText>
      </View>
    </AppSheet>
  );
}

/**
 * The selected style stands after the option style in the array, so its border colour and
 * background win while spacing and radius stay.
 */
const styles = StyleSheet.create({
  options: { gap: Spacing.sm },
  option: { gap: 2, padding: Spacing.md, borderRadius: Radius.card, backgroundColor: Colors.bg.card2, ...Borders.card },
  selected: { borderColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  head: { flexDirection: "row", justifyContent: "space-between", alignItems: "center" },
  label: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  description: { ...Typography.styles.secondary, color: Colors.text.secondary },
  footer: { alignItems: "center", gap: Spacing.xs },
  note: { ...Typography.styles.caption, textAlign: "center", color: Colors.text.muted },
});
