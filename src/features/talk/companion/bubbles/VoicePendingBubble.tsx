/*
 * Shows a recording that isn't a message yet, with the line and the buttons its state allows.
 * While it waits to be confirmed, Confirmation lets the user mend and send the words; in other
 * states it can be deleted and, if retryable, tried again. The buttons call the actions from the
 * context with the message's id, and without a provider they do nothing. The recording's state
 * comes in through props, and just the edited words are kept here.
 */
import { useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { voiceDurationLabel } from "@/features/sound/voice/hear/recordingLimits";
import { VOICE_DRAFT_MINUTES } from "@/features/sound/voice/hear/voiceMessageQueue";
import type { VoicePending } from "@/features/sound/voice/hear/voicePending";
import { AppText, AppTextInput, LiveText, Pressable, Radius, Spacing, Typography } from "@/ui";
import { Mic } from "@/ui/lineIcons";
import { bubbleStyles, growsWithText } from "./bubbleStyles";
import { useVoiceMessageActions } from "./VoiceMessageActionsContext";

/**
 * The same tint as the time in the user's bubble, for what should stand back on its dark ground.
 */
const FAINT = "#B9BFEF";

/**
 * Typed over every reason, so a new one won't compile until it has a text.
 */
const CONFIRM_TEXTS: Record<NonNullable<VoicePending["confirmReason"]>, string> = {
  short_transcript: "识别内容较短，请确认后发送。",
  transcript_disagreement: "两次识别结果不同，请核对后发送。",
  chat_busy: "上一条还在处理，可以确认后排队发送。",
  context_changed: "对话已继续，请确认这条语音仍要发送。",
};

/** "Try again later" isn't tomorrow: a recording that was not sent is kept nowhere. */
const NOT_KEPT = `这段录音只留${VOICE_DRAFT_MINUTES}分钟，关掉应用就没了。`;

/**
 * A missing reason reads as a short transcript. Whatever status is left at the end shows its
 * error, and with no error the line is left out.
 */
function statusText({ status, confirmReason = "short_transcript", error }: VoicePending): string | undefined {
  if (status === "queued") return "等待识别…";
  if (status === "transcribing") return "识别中…";
  if (status === "ready") return "等待按顺序发送…";
  return status === "confirm" ? CONFIRM_TEXTS[confirmReason] : error;
}

interface ActionProps {
  label: string;
  onPress: () => void;
  /**
   * Only dims the words; the button works as before.
   */
  isQuiet?: boolean;
  disabled?: boolean;
}

/**
 * hitSlop adds 8 on each side, so a button 44 high answers to touches over 60.
 */
const Action = ({ label, onPress, isQuiet, disabled }: ActionProps) => (
  <Pressable
    role="button"
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    hitSlop={8}
    style={({ pressed }) => [styles.action, pressed && bubbleStyles.pressed, disabled && styles.disabled]}
  >
    <AppText style={[styles.actionText, isQuiet && styles.faint]}>{label}</AppText>
  </Pressable>
);

interface ConfirmProps {
  transcript: string;
  /**
   * Gets undefined when the words are sent as they were heard.
   */
  onSend: (edited: string | undefined) => void;
  onDismiss: () => void;
}

/** The words as they were heard, which the user may mend before they are sent. */
function Confirmation({ transcript, onSend, onDismiss }: ConfirmProps) {
  // Undefined means not editing. An emptied field is "" and therefore stays open.
  const [edited, setEdited] = useState<string>();
  const isEditing = edited !== undefined;
  // An emptied field doesn't fall back to the transcript, so it disables sending, and so do blanks
  // alone. The check trims, but what is sent keeps its outer spaces. Editing starts from the words
  // as heard.
  return (
    <>
      {isEditing ? (
        <AppTextInput
          aria-label="编辑语音转写"
          value={edited}
          onChangeText={setEdited}
          multiline
          autoFocus
          maxLength={2000}
          style={styles.input}
        />
      ) : (
        <AppText style={bubbleStyles.text}>{transcript}</AppText>
      )}
      <View style={styles.actions}>
        {isEditing ? null : <Action label="编辑" onPress={() => setEdited(transcript)} />}
        <Action label="发送" disabled={!(edited ?? transcript).trim()} onPress={() => onSend(edited)} />
        <Action label="删除" isQuiet onPress={onDismiss} />
      </View>
    </>
  );
}

interface Props {
  id: string | undefined;
  pending: VoicePending;
}

/** What was spoken, until it is sent. */
export function VoicePendingBubble({ id = "", pending }: Props) {
  // Null where no provider stands above, hence the optional calls below.
  const actions = useVoiceMessageActions();
  const { durationMs, status, transcript = "", retryable } = pending;
  const line = statusText(pending);
  const dismiss = () => actions?.dismiss(id);
  // The transcript is the key of Confirmation: when other words arrive it is mounted anew, and an
  // edit of the old ones can't be sent in their place. A change of anything else keeps the edit.
  // The note on how long a recording is kept appears just where a retry is offered.
  return (
    <View style={[bubbleStyles.user, styles.bubble]}>
      <View style={styles.head}>
        <Mic size={14} color={FAINT} />
        <AppText style={styles.label}>{durationMs ? `语音 ${voiceDurationLabel(durationMs)}` : "语音转写"}</AppText>
        {status === "transcribing" ? <ActivityIndicator size="small" color={FAINT} /> : null}
      </View>
      {line ? <LiveText style={[styles.label, styles.faint]}>{line}</LiveText> : null}
      {status === "confirm" ? (
        <Confirmation
          key={transcript}
          transcript={transcript}
          onSend={(edited) => actions?.confirm(id, edited)}
          onDismiss={dismiss}
        />
      ) : (
        <>
          {transcript ? <AppText style={bubbleStyles.text}>{transcript}</AppText> : null}
          {retryable ? <AppText style={[styles.label, styles.faint]}>{NOT_KEPT}</AppText> : null}
          <View style={styles.actions}>
            {retryable ? <Action label="重试" onPress={() => actions?.retry(id)} /> : null}
            <Action label="删除" isQuiet onPress={dismiss} />
          </View>
        </>
      )}
    </View>
  );
}

/**
 * The input grows with its text up to 160 and scrolls from there. The actions wrap, so a narrow
 * bubble puts them on a second line instead of cutting them off.
 */
const styles = StyleSheet.create({
  bubble: { gap: Spacing.xs, minWidth: 184 },
  head: { flexDirection: "row", alignItems: "center", gap: 6 },
  label: { ...Typography.styles.secondary, color: "#FFFFFF" },
  faint: { color: FAINT },
  input: {
    ...Typography.styles.input,
    ...growsWithText,
    maxHeight: 160,
    marginTop: Spacing.xs,
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.tag,
    backgroundColor: "#1D2256",
    color: "#FFFFFF",
  },
  actions: { flexDirection: "row", flexWrap: "wrap", justifyContent: "flex-end", columnGap: Spacing.lg },
  action: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
  actionText: { ...Typography.styles.secondary, fontWeight: "600", color: "#FFFFFF" },
  disabled: { opacity: 0.45 },
});
