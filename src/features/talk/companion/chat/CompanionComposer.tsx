/*
 * Gives the user one bar with two modes, a text field or a hold-to-speak bar, and above it the
 * style pill and suggested chips. What is typed lives in the draft store and not in this
 * component, so it outlasts the switch between modes, and an uncertain transcript can be added to
 * it while the field is not there. Sending, clips and errors are handed to the caller. Focus and
 * the keyboard's height together decide whether the chips have room.
 */
import { useState } from "react";
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { chatStyleModeDisplayLabel } from "@/features/mind/velmo/persona/chatStyles";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import { HoldToSpeakBar } from "@/features/sound/voice/hear/HoldToSpeakBar";
import { prepareVoiceInput } from "@/features/sound/voice/hear/prepareVoiceInput";
import type { VoiceClip } from "@/features/sound/voice/hear/voiceClip";
import { dismissKeyboard } from "@/platform/keyboard";
import {
  AppText,
  AppTextInput,
  Colors,
  LiveText,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useReadingWindow,
} from "@/ui";
import { ArrowUp, ChevronDown, Keyboard, Mic, Plus } from "@/ui/lineIcons";
import { growsWithText } from "../bubbles/bubbleStyles";
import { AllToolsModal } from "../tools/AllToolsModal";
import { CompanionChatStyleSheet } from "./CompanionChatStyleSheet";
import { addToDraft, useDraft, writeDraft } from "./composerDraft";

export interface ComposerProps {
  /** What is to be known of speech just now. */
  voiceHint: string | undefined;
  /**
   * Each string is the label, the React key and the text reported on a press, so the strings must
   * differ from one another.
   */
  contextualChips: readonly string[];
  /** Help stands above and asks something: there is place for the answer alone, and nothing moves under the finger. */
  isAnswerWanted: boolean;
  /** Points that the keyboard covers. */
  keyboardOffset: number;
  /** The tab is not seen: its microphone stays closed. */
  disabled: boolean;
  chatStyleMode: ChatStyleMode;
  onSelectChatStyleMode: (mode: ChatStyleMode) => void;
  onSend: () => void;
  onSendChip: (text: string) => void;
  onVoiceClip: (clip: VoiceClip) => void;
  onVoiceTranscript: (text: string) => void;
  onVoiceError: (message: string) => void;
  /** No further recording until one of those that wait is gone. */
  voiceQueueFull: boolean;
  onFocusInput: (isFocused: boolean) => void;
  onSelectTool: (toolId: string) => void;
  consultHistoryCount?: number;
}

/**
 * Chips after the third are not drawn, so the order in which the caller passes them decides what
 * is seen.
 */
const MAX_CHIPS = 3;
/**
 * The usual limit for typing, in characters. A draft that is already longer raises it: with 620
 * characters the field allows 620, with 20 it allows 500.
 */
const LONGEST = 500;
/** Narrower than that for its letters, the field's hint would take two lines from the talk. */
const ROOM_FOR_NAME = 270;

type StylePillProps = Pick<ComposerProps, "chatStyleMode" | "onSelectChatStyleMode" | "consultHistoryCount">;

/**
 * The composer spreads all its props into this pill, so at run time the rest object holds more
 * than the history count its type names. It is spread last onto the sheet: a composer prop named
 * visible, value, onClose or onSelect would replace the one set here.
 */
function StylePill({ chatStyleMode, onSelectChatStyleMode, ...history }: StylePillProps) {
  const [isOpen, setOpen] = useState(false);
  const label = chatStyleModeDisplayLabel(chatStyleMode);
  return (
    <>
      <Pressable
        role="button"
        aria-label={`对话风格，当前${label}`}
        onPress={() => setOpen(true)}
        style={[styles.chip, styles.pill]}
      >
        <AppText style={styles.pillText} numberOfLines={1}>
          {label}
        </AppText>
        <ChevronDown size={14} color={Colors.brand.primaryLight} />
      </Pressable>
      <CompanionChatStyleSheet
        visible={isOpen}
        value={chatStyleMode}
        onClose={() => setOpen(false)}
        onSelect={onSelectChatStyleMode}
        {...history}
      />
    </>
  );
}

/**
 * Each mode of the bar mounts its own button, so the open state of the toolbox does not carry over
 * when the user switches between typing and speaking.
 */
function ToolsButton({ onSelectTool }: Pick<ComposerProps, "onSelectTool">) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Pressable role="button" aria-label="打开创意工具箱" onPress={() => setOpen(true)} style={styles.tools}>
        <Plus size={22} color={Colors.text.secondary} />
      </Pressable>
      <AllToolsModal
        visible={isOpen}
        onClose={() => setOpen(false)}
        onSelectTool={(toolId) => {
          // The toolbox closes before the choice is reported, so that it does not cover what the
          // tool brings up.
          setOpen(false);
          onSelectTool(toolId);
        }}
      />
    </>
  );
}

type TextInputProps = Pick<ComposerProps, "onSend" | "onSelectTool"> & { onFocus: () => void; onBlur: () => void };

/**
 * Reads the draft here and not in the composer, so that a keystroke redraws the field and its
 * buttons but not the chips and the style pill.
 */
function TextControls({ onSend, onSelectTool, ...focus }: TextInputProps) {
  const draft = useDraft();
  // Spaces and line breaks alone do not count as a message; the button then stays grey and takes
  // no press.
  const canSend = draft.trim() !== "";
  // Dividing by the reading scale measures the width in letters rather than points: 360 wide at
  // scale 1.5 gives 240, below 270, so the short hint is used; at scale 1 it gives 360 and the
  // long one fits.
  const { width, readingScale } = useReadingWindow();
  return (
    <>
      <AppTextInput
        aria-label="给Velmo的消息"
        value={draft}
        onChangeText={writeDraft}
        placeholder={width / readingScale < ROOM_FOR_NAME ? "聊点什么..." : "和Velmo聊点什么..."}
        multiline
        // What could not be sent comes back whole, and phones would cut off its end.
        maxLength={Math.max(LONGEST, draft.length)}
        {...focus}
        style={styles.input}
      />
      <ToolsButton onSelectTool={onSelectTool} />
      <Pressable
        role="button"
        aria-label="发送"
        aria-disabled={!canSend}
        disabled={!canSend}
        onPress={onSend}
        style={styles.sendArea}
      >
        <View style={[styles.send, canSend && styles.canSend]}>
          <ArrowUp size={18} color={canSend ? Colors.text.onPrimary : Colors.text.muted} />
        </View>
      </Pressable>
    </>
  );
}

/** Where the user writes to Velmo, or speaks. */
export function CompanionComposer(props: ComposerProps) {
  const { voiceHint, contextualChips, keyboardOffset, onSend, onSendChip, onFocusInput, onSelectTool } = props;
  const { disabled, voiceQueueFull, onVoiceClip, onVoiceTranscript, onVoiceError } = props;
  const [isSpeaking, setSpeaking] = useState(false);
  // Hides the chips as soon as the field is entered, before the keyboard's height is known.
  const [isFocused, setFocused] = useState(false);
  const [lastOffset, setLastOffset] = useState(0);
  // State set during rendering makes React render again at once, before the children are drawn.
  // The comparison ends this after one round, because the remembered height then equals the new
  // one.
  if (lastOffset !== keyboardOffset) {
    setLastOffset(keyboardOffset);
    // A keyboard can be put away while the field keeps its focus; without this the chips would
    // stay hidden. With a hardware keyboard the height stays 0 and never changes, so the focus
    // holds.
    if (keyboardOffset === 0) setFocused(false);
  }
  // A window 640 points high still counts as compact and gets 6 points above the bar; from 641 on
  // it gets 11.
  const isCompact = useWindowDimensions().height <= 640;

  // The bar changes at once and the microphone is prepared afterwards, so a slow question for
  // permission does not hold up the switch. If preparing fails, the speech bar stays and the
  // caller gets the message.
  async function speak() {
    dismissKeyboard();
    // The text field is about to leave the tree, so its blur is not relied on to bring the chips
    // back.
    setFocused(false);
    setSpeaking(true);
    const answer = await prepareVoiceInput();
    if (!answer.ok) onVoiceError(answer.message);
  }
  // Words heard with doubt are not sent. They join whatever is already in the draft, and the bar
  // returns to the text field where the user can correct them.
  function takeUncertain(text: string) {
    addToDraft(text);
    setSpeaking(false);
    // No failure, but the error channel is the one that puts a line before the user.
    onVoiceError("识别结果较短，请确认后发送");
  }

  // The icon shows the mode a press leads to, not the present one, in step with the button's
  // label.
  const ModeIcon = isSpeaking ? Keyboard : Mic;
  return (
    <View style={{ marginBottom: keyboardOffset }}>
      {voiceHint ? (
        <LiveText standing style={styles.hint} numberOfLines={2}>
          {voiceHint}
        </LiveText>
      ) : null}
      {isFocused || props.isAnswerWanted || keyboardOffset > 0 ? null : (
        <View style={styles.chips}>
          <StylePill {...props} />
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chipRow}>
            {contextualChips.slice(0, MAX_CHIPS).map((chip) => (
              <Pressable key={chip} role="button" onPress={() => onSendChip(chip)} style={styles.chip}>
                <AppText style={styles.chipText} numberOfLines={1}>
                  {chip}
                </AppText>
              </Pressable>
            ))}
          </ScrollView>
        </View>
      )}
      <View style={[styles.dock, isCompact && styles.compact, keyboardOffset > 0 && styles.onKeyboard]}>
        <View style={styles.bar}>
          <Pressable
            role="button"
            aria-label={isSpeaking ? "切换到键盘输入" : "切换到语音输入"}
            onPress={() => (isSpeaking ? setSpeaking(false) : void speak())}
            style={styles.tools}
          >
            <ModeIcon size={20} color={Colors.text.secondary} />
          </Pressable>
          {isSpeaking ? (
            <>
              <HoldToSpeakBar
                onClip={onVoiceClip}
                onTranscript={onVoiceTranscript}
                onUncertainTranscript={takeUncertain}
                onError={onVoiceError}
                disabled={disabled || voiceQueueFull}
                disabledLabel={voiceQueueFull ? "请先处理待发送的语音" : undefined}
              />
              <ToolsButton onSelectTool={onSelectTool} />
            </>
          ) : (
            <TextControls
              onSend={onSend}
              onSelectTool={onSelectTool}
              onFocus={() => {
                // The own state hides the chips; the call below tells the caller, who needs to
                // know whose keyboard it is.
                setFocused(true);
                onFocusInput(true);
              }}
              onBlur={() => {
                setFocused(false);
                onFocusInput(false);
              }}
            />
          )}
        </View>
      </View>
    </View>
  );
}

/**
 * Touch areas keep 44 points of height even where the drawing is smaller: the round send button is
 * 34 wide inside an area of 48 by 44. The bar aligns its children to the bottom, so the buttons
 * stay by the last line while the field grows up to 96. In the pill, which follows the chip style,
 * a maximum width of 92 replaces 260.
 */
const styles = StyleSheet.create({
  hint: { ...Typography.styles.caption, paddingHorizontal: Spacing.lg, paddingVertical: 6, color: Colors.text.muted },
  chips: { flexDirection: "row", alignItems: "center", gap: Spacing.sm, paddingLeft: Spacing.lg },
  chipRow: { gap: Spacing.sm, paddingRight: Spacing.lg },
  chip: {
    justifyContent: "center",
    minHeight: 44,
    maxWidth: 260,
    paddingHorizontal: 14,
    borderRadius: Radius.pill,
    backgroundColor: Colors.bg.card,
  },
  chipText: { ...Typography.styles.secondary, color: Colors.text.secondary },
  pill: { flexDirection: "row", alignItems: "center", gap: 4, maxWidth: 92, backgroundColor: Colors.brand.primaryGlow },
  pillText: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.brand.primaryLight },
  dock: { paddingHorizontal: Spacing.lg, paddingTop: 11, paddingBottom: Spacing.sm },
  compact: { paddingTop: 6 },
  onKeyboard: { paddingBottom: 0 },
  bar: {
    flexDirection: "row",
    alignItems: "flex-end",
    minHeight: 51,
    paddingHorizontal: 2,
    paddingVertical: 3,
    borderRadius: 26,
    backgroundColor: Colors.bg.card2,
  },
  input: {
    ...Typography.styles.input,
    ...growsWithText,
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    maxHeight: 96,
    paddingVertical: 11,
    color: Colors.text.primary,
    outlineWidth: 0,
  },
  tools: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  sendArea: { width: 48, height: 44, alignItems: "center", justifyContent: "center" },
  send: {
    width: 34,
    height: 34,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 17,
    backgroundColor: Colors.bg.card3,
  },
  canSend: { backgroundColor: Colors.brand.primaryButton },
});
