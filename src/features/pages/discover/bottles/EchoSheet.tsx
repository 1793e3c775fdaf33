/*
 * Shows the stored replies to the user's bottles as cards, newest first. A card can mark its own
 * echo read by id, while every way out of the sheet marks the whole list. With no echoes an
 * invitation takes the place of the cards, and its button appears only when the caller passed a
 * way to open the bottles.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { AppSheet, AppText, Button, Colors, Spacing, TextLink, Typography } from "@/ui";
import { bottleEchoes, markAllEchoesRead, markEchoRead, newestFirst } from "./echoStore";
import type { BottleEcho } from "./types";

const WHEN = { month: "short", day: "numeric", hour: "2-digit", minute: "2-digit" } as const;
function timeText(createdAt: string): string {
  const at = new Date(createdAt);
  // A date that can't be parsed has NaN as its time. Without this check the card would print
  // "Invalid Date"; now the separator goes as well and the label stands alone.
  return Number.isNaN(at.getTime()) ? "" : ` · ${at.toLocaleString("zh-CN", WHEN)}`;
}

function EchoCard({ echo, onRead }: { echo: BottleEcho; onRead: () => void }) {
  const { bottleSnippet, replyText, createdAt, read } = echo;
  return (
    <View style={styles.echo}>
      <View style={styles.row}>
        {read ? null : <View style={styles.dot} />}
        <AppText numberOfLines={1} style={[styles.note, styles.grow]}>{`你的瓶：${bottleSnippet}`}</AppText>
      </View>
      <AppText style={styles.reply}>{replyText}</AppText>
      <View style={styles.row}>
        <AppText style={[styles.note, styles.grow]}>{`旅人回信${timeText(createdAt)}`}</AppText>
        {read ? null : <TextLink label="标为已读" onPress={onRead} />}
      </View>
    </View>
  );
}

interface Props {
  visible: boolean;
  onOpenBottle?: () => void;
  onClose: () => void;
}

/** What strangers answered. Whoever closes it has read them all. */
export function EchoSheet({ visible, onOpenBottle, onClose }: Props) {
  // newestFirst sorts a copy, so drawing never reorders the stored list.
  const echoes = newestFirst(useStored(bottleEchoes));
  // Serves the sheet's own close and the button alike. The marking isn't awaited: the sheet closes
  // without waiting for storage.
  function leave() {
    void markAllEchoesRead();
    onClose();
  }
  function toBottles() {
    // Goes first, so that onClose has run before the caller is asked to open the bottles.
    leave();
    onOpenBottle?.();
  }
  return (
    <AppSheet visible={visible} onClose={leave} title="星海回声" maxHeight="88%" contentStyle={styles.content}>
      {echoes.map((echo) => (
        <EchoCard key={echo.id} echo={echo} onRead={() => void markEchoRead(echo.id)} />
      ))}
      {echoes.length ? null : (
        <View style={styles.empty}>
          <AppText style={styles.title}>还没有回声漂回来</AppText>
          <AppText style={[styles.note, styles.centred]}>投递一只梦瓶，或拾取他人的瓶子，星海里会慢慢有回响。</AppText>
          {onOpenBottle ? <Button label="去漂流瓶" onPress={toBottles} /> : null}
        </View>
      )}
      <AppText style={[styles.note, styles.centred]}>
        这里只展示真实旅人回信；还没有回声时，可以继续等待或再投递一只梦瓶。
      </AppText>
    </AppSheet>
  );
}

const { secondary, cardTitle } = Typography.styles;
const styles = StyleSheet.create({
  content: { gap: Spacing["2xl"] },
  echo: { gap: Spacing.xs },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  grow: { flex: 1 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: Colors.brand.secondary },
  reply: { ...cardTitle, lineHeight: 30, fontWeight: "500", color: Colors.text.primary },
  note: { ...secondary, color: Colors.text.muted },
  centred: { textAlign: "center" },
  empty: { alignItems: "center", gap: Spacing.md, paddingVertical: Spacing["3xl"] },
  title: { ...cardTitle, color: Colors.text.primary },
});
