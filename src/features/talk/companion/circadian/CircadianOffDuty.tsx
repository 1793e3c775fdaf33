/*
 * Draws the screen on which a sleeping Velmo can be left a note or be woken early. The note pad
 * keeps no text of its own: typing goes to the shared draft, and useNote gives back that text, the
 * phase of saving and the submit function. Control returns to the parent through two callbacks,
 * one when waking is pressed and one after the field was asked to take focus. The keyboard's
 * height steers the layout, since it replaces the sleeper with room for the note and lifts the end
 * of the scroll view.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { Animated, ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import { FORCED_WAKE_COST, getForcedWakeDurationMinutes } from "@/features/mind/velmo/persona/forcedWake";
import { mustNotHurryToBed } from "@/features/nights/sleep/lyingAwake";
import {
  AppText,
  AppTextInput,
  Button,
  Colors,
  h5Styles,
  LiveText,
  Pressable,
  Radius,
  Spacing,
  type TextField,
  Typography,
  useLive,
  useScreenShown,
} from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import { Check } from "@/ui/lineIcons";
import { useKeyboardHeight } from "@/ui/sheetHooks";
import { writeDraft } from "../chat/composerDraft";
import { PHASE_ICONS } from "./phaseIcons";
import { LONGEST_NOTE, useNote } from "./useNote";
import { ZzzBubbles } from "./ZzzBubbles";

interface Props {
  state: CircadianState;
  /** Asks for the keyboard, once. */
  focusNoteInput: boolean;
  /**
   * Runs straight after focus is requested, which lets the parent withdraw its wish. While
   * focusNoteInput merely stays true, no second request follows; it has to turn false and then
   * true again.
   */
  onNoteInputFocused: () => void;
  onForceWake: () => void;
  offDutyQuote?: string;
}

/**
 * Handed to useNote as the time the acknowledgement stands before the phase goes from "saved" back
 * to "writing".
 */
const SAVED_MS = 3000;
const FOCUS_MS = 400;

type NotePadProps = Pick<Props, "focusNoteInput" | "onNoteInputFocused">;

/**
 * The button and the keyboard's send key share one submit. Neither is locked while a note is being
 * saved, because useNote itself ignores a second submit in that phase.
 */
function NotePad({ focusNoteInput, onNoteInputFocused }: NotePadProps) {
  const { note, phase, submit } = useNote(SAVED_MS);
  const input = useRef<TextField>(null);
  // An effect event sees the latest callback without being a dependency, so a parent that passes a
  // new function on each render doesn't restart the delay below.
  const focus = useEffectEvent(() => {
    input.current?.focus();
    onNoteInputFocused();
  });
  useEffect(() => {
    if (!focusNoteInput) return;
    const timer = setTimeout(() => focus(), FOCUS_MS);
    // Cancels the pending focus when the wish is withdrawn or the pad unmounts within the 400 ms;
    // the callback then isn't called either.
    return () => clearTimeout(timer);
  }, [focusNoteInput]);

  // The draft may come from elsewhere and be longer than a note, so the limit is the larger of
  // LONGEST_NOTE and the present length. With 130 characters it is 130, and the text can shrink
  // but not grow; with 40 it is 100.
  return (
    <View style={styles.card}>
      <AppText style={h5Styles.cardTitle}>写便签给Velmo</AppText>
      <View style={styles.state}>
        {phase === "saved" ? <Check size={14} color={Colors.semantic.success} /> : null}
        <LiveText standing style={styles.hint}>
          {phase === "saved" ? "便签已留下，Velmo醒来后会看到" : "她现在在休息，留言是最自然的互动方式"}
        </LiveText>
      </View>
      <View style={styles.noteRow}>
        <AppTextInput
          ref={input}
          aria-label="写便签给Velmo"
          value={note}
          onChangeText={writeDraft}
          placeholder="想对Velmo说什么？"
          maxLength={Math.max(LONGEST_NOTE, note.length)}
          returnKeyType="send"
          submitBehavior="submit"
          onSubmitEditing={submit}
          style={[h5Styles.field, styles.input]}
        />
        <Button label="留下便签" onPress={submit} disabled={!note.trim()} style={styles.send} />
      </View>
    </View>
  );
}

/** Velmo sleeps by day: a note can be left, or it can be woken for a while. */
export function CircadianOffDuty(props: Props) {
  const { state, onForceWake, offDutyQuote = "zzZ…别吵…我晚上还要上班的…" } = props;
  const PhaseIcon = PHASE_ICONS[state.phase];
  // Low windows get a smaller sleeper, 78 instead of 100, and content that starts at the top
  // instead of being centred.
  const isCompact = useWindowDimensions().height <= 640;
  const keyboard = useKeyboardHeight(useScreenShown());
  // Held in state so that one value lasts as long as the component; a new one on each render would
  // put the screen back to transparent.
  const [opacity] = useState(() => new Animated.Value(0));
  const appear = useEffectEvent(() =>
    Animated.timing(opacity, { toValue: 1, duration: 800, useNativeDriver: true }).start(),
  );
  useEffect(() => appear(), []);
  // Built once for two uses, the visible line and the button's spoken label, so that both name the
  // same cost and duration.
  const hint = `消耗 ${FORCED_WAKE_COST} 点能量 · 醒 ${getForcedWakeDurationMinutes()} 分钟 · 也可摇一摇`;
  // While mustNotHurryToBed holds, the line praises getting up on time and leaves out going to bed
  // early.
  const reward = useLive(mustNotHurryToBed)
    ? "你每天按时起床，Velmo也会越来越有精神。"
    : "如果你连续早睡，Velmo会越来越有精神。";
  // The margin equals the keyboard's height, so the end of the content can still be scrolled into
  // view. With taps set to "handled", a press on a button counts at once even while the keyboard
  // is up.
  return (
    <Animated.View style={[styles.screen, { opacity }]}>
      <ScrollView
        style={{ marginBottom: keyboard }}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.content, isCompact && styles.compact]}
      >
        {/* What is typed stands where she lay: the keyboard takes the lower half. */}
        {keyboard > 0 ? null : (
          <>
            <View>
              <VelmoAnimated expression="sleeping" size={isCompact ? 78 : 100} />
              <ZzzBubbles />
            </View>
            <View style={styles.heading}>
              <PhaseIcon size={26} color={Colors.brand.icon.lavender} />
              <AppText style={styles.title}>Velmo在{state.phaseName}</AppText>
            </View>
            <AppText style={styles.hint}>回来见 · 晚上见</AppText>
            <AppText style={styles.quote}>「{offDutyQuote}」</AppText>
          </>
        )}
        <NotePad {...props} />
        <Pressable
          role="button"
          aria-label={`轻轻摇醒Velmo，${hint}`}
          onPress={onForceWake}
          style={({ pressed }) => [styles.wake, pressed && { opacity: 0.7 }]}
        >
          <AppText style={styles.wakeLabel}>轻轻摇醒Velmo</AppText>
          <AppText style={styles.wakeHint}>{hint}</AppText>
        </Pressable>
        <View style={styles.tips}>
          <AppText style={styles.hint}>{'Velmo白天在"充电"，傍晚 5 点后会自然醒来。'}</AppText>
          <AppText style={styles.hint}>{reward}</AppText>
        </View>
      </ScrollView>
    </Animated.View>
  );
}

/**
 * In the note row, spare width is shared 100 to 1: of 101 spare points the field takes 100 and the
 * button 1. Once they wrap, each grows to fill its own row.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: Spacing.md,
    width: "100%",
    maxWidth: 520,
    alignSelf: "center",
    paddingHorizontal: Spacing.xl,
    paddingVertical: Spacing["3xl"],
  },
  compact: { justifyContent: "flex-start", paddingVertical: Spacing.lg },
  heading: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: Spacing.sm },
  title: { ...h5Styles.lead, flexShrink: 1, textAlign: "center" },
  hint: { ...Typography.styles.secondary, color: Colors.text.muted },
  quote: { ...Typography.styles.body, fontStyle: "italic", textAlign: "center", color: Colors.text.secondary },
  card: { alignSelf: "stretch", gap: Spacing.xs, marginVertical: Spacing.lg },
  state: { flexDirection: "row", alignItems: "center", gap: 6 },
  /** Large print puts the button below. */
  noteRow: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm, marginTop: Spacing.xs },
  send: { flexGrow: 1, paddingHorizontal: Spacing.md },
  input: { flexGrow: 100, flexBasis: 176 },
  wake: {
    alignSelf: "stretch",
    alignItems: "center",
    gap: 2,
    padding: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.brand.secondaryGlow,
  },
  wakeLabel: { ...Typography.styles.action, color: Colors.brand.secondary },
  wakeHint: { ...Typography.styles.caption, textAlign: "center", color: Colors.text.secondary },
  tips: { alignItems: "center", gap: Spacing.xs },
});
