/*
 * Shows the notices that have arrived, or an explanation while there are none. The inbox hooks
 * supply the items and the unread mark; opening the page marks them as read, while the list itself
 * is only drawn. Repeats are dropped for display alone, and each remaining item becomes a row of
 * the page frame, followed by a hint about the settings.
 */
import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { localClock, twoDigits } from "@/core/time";
import { type InboxItem, inboxActionLabel, markInboxRead, withoutRepeats } from "@/features/user/notifications/inbox";
import { useInboxItems, useInboxUnread } from "@/features/user/notifications/useInbox";
import {
  AppModal,
  AppText,
  Colors,
  h5Styles,
  openPage,
  PageFrame,
  type PageProps,
  Spacing,
  TextLink,
  Typography,
} from "@/ui";
import { BellOff, ShieldCheck } from "@/ui/lineIcons";

/** When a notice arrived, by the phone's own clock. */
function arrivalText(createdAt: string): string {
  // A date that can't be parsed gives an empty text, so the notice still appears, just without its
  // time.
  const at = Date.parse(createdAt);
  if (Number.isNaN(at)) return "";
  const { date, hour, minute } = localClock(at);
  // Turning the parts into numbers drops their leading zeros, while hour and minute keep two
  // digits: "2026-03-07" at 7:05 reads 3月7日 07:05.
  const [, month, day] = date.split("-").map(Number);
  return `${month}月${day}日 ${twoDigits(hour)}:${twoDigits(minute)}`;
}

/**
 * Here `body` is the notice's own text and hides the font of the same name defined further down.
 * Only a `bottle_echo` notice leads on to another page; the others are just read.
 */
function Item({ item: { action, createdAt, title, body } }: { item: InboxItem }) {
  return (
    <View style={styles.item}>
      <View style={styles.top}>
        <AppText style={styles.label}>{inboxActionLabel(action)}</AppText>
        <AppText style={styles.time}>{arrivalText(createdAt)}</AppText>
      </View>
      <AppText style={styles.title}>{title}</AppText>
      {body ? <AppText style={styles.body}>{body}</AppText> : null}
      {action === "bottle_echo" ? <TextLink label="读回声" onPress={() => openPage("bottleEchoes")} /> : null}
    </View>
  );
}

/**
 * The night school is named among the sources only in builds that have its entry, so the text
 * doesn't promise notices from a feature the user can't open.
 */
const Empty = () => (
  <View style={styles.empty}>
    <View style={styles.mark}>
      <BellOff size={26} color={Colors.brand.primaryLight} strokeWidth={1.7} />
    </View>
    <AppText style={h5Styles.cardTitle}>暂无通知</AppText>
    <AppText style={styles.emptyText}>
      {`晨起故事、睡前仪式、打卡、报告${NIGHT_SCHOOL_ENTRY_ENABLED ? "、夜校" : ""}和漂流瓶回声，会统一显示在这里。`}
    </AppText>
    <View style={styles.note}>
      <ShieldCheck size={16} color={Colors.semantic.success} strokeWidth={1.7} />
      <AppText style={styles.noteText}>只收录已经送达的真实提醒，不生成虚构社交消息。开关在设置里。</AppText>
    </View>
  </View>
);

/** Every notice that has arrived, to be read again. */
export default function NotificationScreen({ visible, onClose }: PageProps<"inbox">) {
  const items = useInboxItems();
  const hasUnread = useInboxUnread();
  // The page may be mounted while hidden, and notices must stay unread until it is really shown.
  // As `hasUnread` is a dependency, one that arrives while the page is open is marked as well.
  useEffect(() => {
    if (visible && hasUnread) void markInboxRead();
  }, [visible, hasUnread]);

  // The rows are handed over as an array, so each needs a key, the hint and the empty state
  // included.
  const rows = withoutRepeats(items).map((item) => <Item key={item.id} item={item} />);
  const hint = (
    <AppText key="hint" style={styles.hint}>
      提醒开关可在「设置 → 提醒与通知」里管理。
    </AppText>
  );
  // Without items the explanation is the single row, and the hint is left out because that text
  // already mentions the settings.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="消息通知">
      <PageFrame
        eyebrow="NOTIFICATIONS"
        title="消息通知"
        onBack={onClose}
        rows={items.length ? [...rows, hint] : [<Empty key="empty" />]}
      />
    </AppModal>
  );
}

/**
 * Each `fontFamily` below comes after the spread of a typography style, so it replaces the one
 * that style may bring; put before it, it could be overwritten.
 */
const { body, bodyMedium } = Typography.fontFamily;
const styles = StyleSheet.create({
  item: { gap: Spacing.xs, marginBottom: Spacing["2xl"] },
  top: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md, rowGap: 2 },
  label: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.brand.primaryLight },
  time: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
  title: { ...Typography.styles.rowTitle, fontFamily: bodyMedium, color: Colors.text.primary },
  body: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  hint: {
    ...Typography.styles.caption,
    fontFamily: body,
    marginTop: Spacing.sm,
    textAlign: "center",
    color: Colors.text.muted,
  },
  empty: { alignItems: "center", gap: Spacing.sm, marginTop: Spacing.lg, paddingVertical: Spacing.xl },
  mark: {
    width: 60,
    height: 60,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 20,
    backgroundColor: Colors.brand.primaryGlow,
  },
  emptyText: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary, textAlign: "center" },
  note: { flexDirection: "row", gap: Spacing.sm, marginTop: Spacing.sm },
  noteText: { ...Typography.styles.caption, fontFamily: body, flexShrink: 1, color: Colors.text.muted },
});
