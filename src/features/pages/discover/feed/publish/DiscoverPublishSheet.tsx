/*
 * Shows the sheet in which a post is written, with a preview that is itself the text field. The
 * draft lives in a store outside the component: every input sends its change there, and the sheet
 * is redrawn from what the store then holds. While the draft is being published its inputs are
 * locked and the form is dimmed. Closing stops the draft's upload and leaves the draft before the
 * sheet is told to go.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { userProfile } from "@/features/user/profile/profileStore";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Borders,
  Button,
  Colors,
  h5Styles,
  type PageProps,
  Radius,
  Spacing,
  Typography,
} from "@/ui";
import { useRunning } from "../feedState";
import { DiscoverHpBar, isScored } from "../post/DiscoverHpBar";
import { PostAuthor, PostBadge } from "../post/DiscoverPostCard";
import { changeDraft, drafts, leaveDraft, type PublishDraft } from "./drafts";
import { LONGEST_TEXT, PUBLISH_TYPES } from "./options";
import { PublishPhotos } from "./PublishPhotos";
import { stopUpload } from "./photos";
import { MoodDots, TypeTabs } from "./publishChoices";
import { badgeOf, publishPost, scoreOf } from "./publishPost";

/**
 * The least height of the text field, so that an empty post still offers room to touch.
 */
const SHORTEST_FIELD = 100;

/** The post as others will see it, while it is being written. */
function Preview({ draft, isSending }: { draft: PublishDraft; isSending: boolean }) {
  // Read from the stored profile, so a new nickname or avatar shows here without reopening the
  // sheet.
  const { nickname, avatar, avatarUri, gender, sleepType } = useStored(userProfile);
  const { publishType, publishText } = draft;
  // An unknown type falls back to the first one, whose hint is then shown.
  const { placeholder } = PUBLISH_TYPES.find(({ key }) => key === publishType) ?? PUBLISH_TYPES[0]!;
  const score = scoreOf(draft);
  // A browser's field doesn't grow by itself.
  const [height, setHeight] = useState(0);
  // The field is at least as high as its content: 60 of text still gives 100, 240 gives 240. The
  // length limit rises to that of the text already there, because a draft longer than LONGEST_TEXT
  // would otherwise be cut. The badge has the check-in colours whatever type is chosen.
  return (
    <View style={styles.post}>
      <View style={styles.author}>
        <PostAuthor
          avatarEmoji={avatar}
          avatarUri={avatarUri}
          gender={gender}
          name={nickname}
          sleepType={sleepType}
          time="刚刚"
        />
      </View>
      <AppTextInput
        aria-label="动态内容"
        multiline
        editable={!isSending}
        value={publishText}
        onChangeText={(text) => changeDraft({ publishText: text })}
        placeholder={placeholder}
        isDream={publishType === "dream"}
        maxLength={Math.max(LONGEST_TEXT, publishText.length)}
        onContentSizeChange={({ nativeEvent }) => setHeight(nativeEvent.contentSize.height)}
        style={[styles.field, { minHeight: Math.max(SHORTEST_FIELD, height) }]}
      />
      <PostBadge badge={badgeOf(draft)} badgeStyle="checkin" />
      {isScored(score) ? <DiscoverHpBar score={score} /> : null}
    </View>
  );
}

/**
 * The value is text and not a number, so that a half-typed "7." isn't changed under the user's
 * fingers.
 */
interface FigureProps {
  label: string;
  unit: string;
  placeholder: string;
  inputMode: "decimal" | "numeric";
  value: string;
  isSending: boolean;
  onChangeText: (text: string) => void;
}

/**
 * Placeholder, inputMode, value and onChangeText go straight to the input through the rest props;
 * the style comes after them.
 */
const Figure = ({ label, unit, isSending, ...field }: FigureProps) => (
  <View style={styles.figure}>
    <AppText style={styles.figureLabel}>{label}</AppText>
    <AppTextInput
      aria-label={label}
      editable={!isSending}
      returnKeyType="done"
      {...field}
      style={[h5Styles.field, styles.figureField]}
    />
    <AppText style={styles.figureLabel}>{unit}</AppText>
  </View>
);

/** Where a post is written. What was to be published once stays when it closes. */
export default function DiscoverPublishSheet({ visible, onClose }: PageProps<"publisher">) {
  // Only the open draft is taken from the store; the sheet has no copy of its own to keep in step.
  const draft = useStored(drafts, ({ open }) => open);
  const { id, publishType, publishText, publishMood, sleepDuration, sleepScoreInput } = draft;
  // The key carries the draft's id, so the sending of another draft doesn't lock this one. It must
  // match the key under which the publishing runs.
  const isSending = useRunning(`publish ${id}`);
  // Both the cancel button and the sheet's own closing come through here, so neither can skip a
  // step. The id belongs to the draft that was last drawn, and the upload is stopped by it before
  // that draft is left.
  function close() {
    stopUpload(id);
    leaveDraft();
    onClose();
  }
  // Text of nothing but spaces keeps the publish button disabled, even when photos have been
  // chosen. The cancel button stays usable during sending, as the way to break it off. The two
  // sleep figures are offered for a check-in only; switching the type sends just the new type to
  // the draft.
  return (
    <AppSheet
      visible={visible}
      onClose={close}
      title="发布到zu"
      keyboardAvoiding
      maxHeight="90%"
      footer={
        <View style={styles.buttons}>
          <Button label="取消" variant="ghost" onPress={close} style={styles.button} />
          <Button
            label="发布"
            disabled={!publishText.trim()}
            loading={isSending}
            onPress={() => void publishPost()}
            style={styles.button}
          />
        </View>
      }
    >
      <View style={[styles.form, isSending && styles.sending]}>
        <TypeTabs value={publishType} isSending={isSending} onChange={(type) => changeDraft({ publishType: type })} />
        <Preview draft={draft} isSending={isSending} />
        {publishType === "checkin" ? (
          <View style={styles.figures}>
            <Figure
              label="睡眠时长"
              unit="小时"
              placeholder="7"
              inputMode="decimal"
              value={sleepDuration}
              isSending={isSending}
              onChangeText={(text) => changeDraft({ sleepDuration: text })}
            />
            <Figure
              label="睡眠评分"
              unit="分"
              placeholder="75"
              inputMode="numeric"
              value={sleepScoreInput}
              isSending={isSending}
              onChangeText={(text) => changeDraft({ sleepScoreInput: text })}
            />
          </View>
        ) : null}
        <PublishPhotos photos={draft.selectedPhotos} isSending={isSending} />
        <MoodDots value={publishMood} isSending={isSending} onChange={(mood) => changeDraft({ publishMood: mood })} />
      </View>
    </AppSheet>
  );
}

/**
 * Android centres the text of a tall multiline field unless textAlignVertical says "top". The
 * field has no padding of its own, since the card around it already gives the distance.
 */
const styles = StyleSheet.create({
  form: { gap: Spacing.lg },
  sending: { opacity: 0.6 },
  buttons: { flexDirection: "row", gap: Spacing.md },
  button: { flex: 1 },
  post: {
    gap: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.card,
    ...Borders.card,
    backgroundColor: Colors.bg.card,
  },
  author: { flexDirection: "row", alignItems: "center", gap: 10 },
  field: {
    ...Typography.styles.body,
    fontFamily: Typography.fontFamily.body,
    padding: 0,
    textAlignVertical: "top",
    color: Colors.text.primary,
  },
  figures: { gap: Spacing.sm },
  figure: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  figureLabel: { ...Typography.styles.secondary, color: Colors.text.secondary },
  figureField: { flex: 1 },
});
