/*
 * Draws the last step of the bottle sheet from the page that useBottle holds. A message, or the
 * lack of a bottle, takes the whole page. Otherwise the poem is shown, followed by a button to
 * withdraw it if it is the user's own, or by a field and button to answer a stranger. The typed
 * reply lives in the hook, so this component holds no state.
 */
import { StyleSheet, View } from "react-native";
import { AppText, AppTextInput, Button, Colors, h5Styles, LiveText, Pressable, Spacing, Typography } from "@/ui";
import { Poem } from "./Poem";
import { Sea } from "./Sea";
import type { useBottle } from "./useBottle";

/**
 * Undefined for a time that can't be parsed, upon which Poem shows the mood without a separator or
 * a date.
 */
function dateText(time: string): string | undefined {
  const at = new Date(time);
  return Number.isNaN(at.getTime()) ? undefined : at.toLocaleDateString("zh-CN");
}

/** The user's own bottle on its way, a stranger's to be answered, or why there is none. */
export function ResultPage({ bottle: sheet }: { bottle: ReturnType<typeof useBottle> }) {
  const { page, reply, setReply, isReplying, answer, hideOwn } = sheet;
  const { bottle, isOwn, message } = page;
  // A message wins even if a bottle is there. Past this point bottle is known to be set, which the
  // poem and its date rely on.
  if (message || !bottle) {
    return (
      <Sea>
        <LiveText style={styles.message}>{message ?? ""}</LiveText>
      </Sea>
    );
  }
  return (
    <>
      <Sea>
        {isOwn ? (
          <View style={styles.banner}>
            <LiveText style={styles.success}>已成功投递</LiveText>
            <AppText style={styles.note}>你的梦已改写成诗，正在星海中漂流</AppText>
          </View>
        ) : null}
        <Poem bottle={bottle} date={dateText(bottle.thrownAt)} />
      </Sea>
      {isOwn ? (
        <Pressable role="button" onPress={hideOwn} style={styles.hide}>
          <AppText style={styles.hideText}>撤回我的瓶子</AppText>
        </Pressable>
      ) : (
        <>
          <AppText style={styles.label}>回一句给陌生旅人</AppText>
          <AppTextInput
            aria-label="回一句给陌生旅人"
            placeholder="一句温柔的话…"
            maxLength={80}
            value={reply}
            onChangeText={setReply}
            style={h5Styles.field}
          />
          <Button
            label={isReplying ? "发送中…" : "送出回声"}
            variant="secondary"
            disabled={isReplying || !reply.trim()}
            onPress={() => void answer()}
          />
        </>
      )}
    </>
  );
}

const { body, action, secondary } = Typography.styles;
const styles = StyleSheet.create({
  message: { ...body, lineHeight: 32, textAlign: "center", color: Colors.text.primary },
  banner: { gap: Spacing.xs },
  success: { ...action, textAlign: "center", color: Colors.semantic.success },
  note: { ...secondary, textAlign: "center", color: Colors.text.muted },
  hide: { alignItems: "center", justifyContent: "center", minHeight: 44 },
  hideText: { ...secondary, color: Colors.semantic.error },
  label: { ...secondary, color: Colors.text.secondary },
});
