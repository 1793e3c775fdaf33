/*
 * Shows the comments of one post above a field for a new one. Both come from the shared feed: the
 * sheet finds the post by id at each change, so what loadComments or submitComment puts there
 * appears without being passed in. The number of comments that the post claims is held against
 * those at hand, and the difference decides between a busy row, a retry and the words for an empty
 * list.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useOpening } from "@/features/pages/dreams/useOpening";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Borders,
  BusyRow,
  Colors,
  getIcon,
  h5Styles,
  type PageProps,
  Pressable,
  Spacing,
  TextLink,
  Typography,
} from "@/ui";
import { loadComments, submitComment } from "../comments";
import { useFeed, useRunning } from "../feedState";

const SendIcon = getIcon("send");

/**
 * Keeps the typed text to itself, so typing doesn't draw the list of comments again.
 */
function CommentField({ postId }: { postId: number }) {
  const [draft, setDraft] = useState("");
  // "comment" with the post's id stands for sending; the sheet below watches "comments" with the
  // same id, which stands for loading. The two keys differ by one letter and must not be mixed up.
  const isSending = useRunning(`comment ${postId}`);
  const isDisabled = !draft.trim() || isSending;
  async function send() {
    // draft is the text as it was at the press, typed the text as it is now. If "Good" was sent
    // and "Good night" stands there by the time it arrives, the field keeps it. A failed send
    // clears nothing.
    if (await submitComment(postId, draft)) setDraft((typed) => (typed === draft ? "" : typed));
  }
  return (
    <View style={styles.footer}>
      <AppTextInput
        aria-label="你的评论"
        value={draft}
        onChangeText={setDraft}
        placeholder="写下你的评论..."
        returnKeyType="send"
        onSubmitEditing={() => void send()}
        style={[h5Styles.field, styles.field]}
      />
      <Pressable
        role="button"
        aria-label="发送评论"
        aria-disabled={isDisabled}
        aria-busy={isSending}
        disabled={isDisabled}
        onPress={() => void send()}
        style={[styles.send, isDisabled && styles.disabled]}
      >
        <SendIcon size={18} color={Colors.text.onPrimary} />
      </Pressable>
    </View>
  );
}

/** What others said of a post, and what the user says to it. */
export default function DiscoverCommentSheet({ visible, onClose, postId }: PageProps<"postComments">) {
  // Serves as the key of the field: when it changes, React mounts the field anew and an unsent
  // text is gone.
  const opening = useOpening(visible);
  // Undefined when the feed no longer holds the post; the defaults below then show an empty list
  // instead of failing.
  const post = useFeed(({ posts }) => posts.find(({ id }) => id === postId));
  const isLoading = useRunning(`comments ${postId}`);
  const { comments = [], commentCount = 0 } = post ?? {};
  // With 5 counted and 2 at hand the title says 5, the two are shown, and below them stands the
  // busy row or the offer to load the others. With a count of 0 the title falls back to the number
  // at hand.
  const isMissing = comments.length < commentCount;
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={`评论 (${commentCount || comments.length})`}
      keyboardAvoiding
      maxHeight="75%"
      footer={<CommentField key={opening} postId={postId} />}
    >
      {comments.map(({ name, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they only ever grow at the end
        <View key={index} style={[styles.comment, index > 0 && Borders.dividerTop]}>
          <AppText style={styles.name}>{name}</AppText>
          <AppText style={styles.text}>{text}</AppText>
        </View>
      ))}
      {isMissing && isLoading ? <BusyRow text="正在打开评论…" /> : null}
      {isMissing && !isLoading ? (
        <View style={styles.lost}>
          <AppText style={styles.quiet}>{`${comments.length ? "其他" : ""}评论没有加载出来`}</AppText>
          <TextLink label="重试" onPress={() => void loadComments(postId)} />
        </View>
      ) : null}
      {comments.length || isMissing ? null : <AppText style={styles.quiet}>暂无评论，来说点什么吧</AppText>}
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  comment: { gap: 2, paddingVertical: Spacing.md },
  name: { ...Typography.styles.secondaryAction, fontWeight: "600", color: Colors.brand.primaryLight },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, paddingVertical: Spacing.lg, textAlign: "center", color: Colors.text.muted },
  lost: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: Spacing.md },
  footer: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  field: { flex: 1 },
  send: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: Colors.brand.primaryButton,
  },
  disabled: { opacity: 0.4 },
});
