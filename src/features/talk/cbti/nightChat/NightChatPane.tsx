/*
 * Shows the night talk and passes what is typed or pressed to the session that beginNightChat
 * makes. The session owns the lines and the crisis state; the pane reads them through
 * useSyncExternalStore and keeps only the typed text and the scroll position itself. The newest
 * line from Velmo may bring chips of its own, beside two fixed buttons. In a crisis the text field
 * and the fixed buttons give way to one button that leads to the ordinary conversation.
 */
import { type ComponentRef, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { currentDanger, subscribeDanger } from "@/features/talk/chat/routing/alarmCard";
import { AppText, AppTextInput, LiveText, Radius, Spacing, Typography } from "@/ui";
import { useKeyboardHeight } from "@/ui/sheetHooks";
import { NightButton } from "../NightButton";
import { NightColors } from "../nightLook";
import { beginNightChat, type NightChatHost, type NightLine } from "./nightSession";
import type { NightChatAction } from "./types";

/**
 * Typed as a full record, so a new NightChatAction doesn't compile until it has a label here.
 */
const LABELS: Readonly<Record<NightChatAction, string>> = {
  breathing: "放一段呼吸引导",
  back_to_bed: "我困了，回床",
  note_worry: "记下来，白天再想",
  got_up: "已经起来了",
  still_in_bed: "还在床上",
};
/** Two buttons that always stand at the same place. */
const FIXED: readonly NightChatAction[] = ["breathing", "back_to_bed"];
const LONGEST = 500;

interface Props extends NightChatHost {
  /** Leads to the ordinary conversation. */
  onTalk: () => void;
}

/**
 * Velmo's words are drawn as LiveText, the user's as plain text. onPlace gets the top of the
 * bubble within the list, which is what scrollTo needs.
 */
function Bubble({ line: { role, text, isAlarm }, onPlace }: { line: NightLine; onPlace?: (y: number) => void }) {
  return (
    <View
      style={role === "user" ? styles.mine : isAlarm ? styles.help : styles.velmos}
      onLayout={({ nativeEvent }) => onPlace?.(nativeEvent.layout.y)}
    >
      {role === "ai" ? <LiveText style={styles.text}>{text}</LiveText> : <AppText style={styles.text}>{text}</AppText>}
    </View>
  );
}

/** A short talk in the dark: few words, large buttons, and help that stays. */
export function NightChatPane({ onTalk, ...host }: Props) {
  // The initializer runs once per mount, so one session lasts through all renders; it keeps the
  // host of the first render, and later props don't reach it.
  const [chat] = useState(() => beginNightChat(host));
  const { lines, isAnswering, isCrisis } = useSyncExternalStore(chat.subscribe, chat.getView, chat.getView);
  // Comes from the alarm card and not from the session, so either can hide the fixed buttons
  // without the other.
  const danger = useSyncExternalStore(subscribeDanger, currentDanger, currentDanger);
  const [typed, setTyped] = useState("");
  // Also used as padding below, which lifts the field above the keyboard. With a window of 667 and
  // a keyboard of 260, 407 are left, less than 480, and the fixed buttons go.
  const keyboardHeight = useKeyboardHeight(true);
  /** A small phone under its keyboard has room for the talk alone. */
  const isCramped = useWindowDimensions().height - keyboardHeight < 480;
  const list = useRef<ComponentRef<typeof ScrollView>>(null);
  // A ref, since a new position should scroll the list and not draw it again.
  const newest = useRef(0);
  /** Shows the newest line from its first words, which matter most where it is higher than the list. */
  const showNewest = () => list.current?.scrollTo({ y: newest.current, animated: true });
  useEffect(() => {
    void chat.open();
    // Handed over as the cleanup, so the session closes when the pane goes.
    return chat.close;
  }, [chat]);

  // Only the last line counts: once the user has answered, the chips of the line before are gone.
  const last = lines.at(-1);
  // Leaves out what the fixed row offers already: ["got_up", "breathing"] gives one chip,
  // "got_up".
  const chips = last?.role === "ai" ? last.actions.filter((action) => !FIXED.includes(action)) : [];
  const press = (action: NightChatAction) => (
    <NightButton key={action} label={LABELS[action]} onPress={() => void chat.press(action)} style={styles.action} />
  );

  return (
    <View style={[styles.pane, { paddingBottom: keyboardHeight + Spacing.sm }]}>
      <ScrollView
        ref={list}
        style={styles.list}
        contentContainerStyle={styles.lines}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        onLayout={showNewest}
        onContentSizeChange={showNewest}
      >
        {lines.map((line) => (
          <Bubble
            key={line.id}
            line={line}
            onPlace={(y) => {
              // Older bubbles report their place too whenever the layout shifts, and they must not
              // pull the list back to themselves.
              if (line !== last) return;
              // The content may have changed size before this place was known, so it scrolls again
              // with the right one.
              newest.current = y;
              showNewest();
            }}
          />
        ))}
        {isAnswering ? <AppText style={styles.waiting}>…</AppText> : null}
        {chips.length ? <View style={styles.row}>{chips.map(press)}</View> : null}
      </ScrollView>
      {isCrisis ? <NightButton label="和Velmo说说" onPress={onTalk} /> : null}
      {/* Nobody in danger is sent to bed. */}
      {isCrisis || danger || isCramped ? null : <View style={styles.row}>{FIXED.map(press)}</View>}
      {isCrisis ? null : (
        <AppTextInput
          aria-label="给Velmo的消息"
          value={typed}
          onChangeText={setTyped}
          placeholder="想说什么都可以"
          placeholderTextColor={NightColors.text}
          selectionColor={NightColors.ring}
          maxLength={LONGEST}
          returnKeyType="send"
          submitBehavior="submit"
          onSubmitEditing={() => {
            // Cleared only if the session took the message; otherwise the words stay in the field
            // to be sent again.
            if (chat.send(typed)) setTyped("");
          }}
          style={styles.field}
        />
      )}
    </View>
  );
}

/**
 * The sizes are set for reading in the dark: text and the waiting dots share 18 on 28, so the dots
 * stand as high as a line of text. The lines grow from the bottom, so a short talk sits just above
 * the buttons.
 */
const styles = StyleSheet.create({
  pane: { flex: 1, gap: Spacing.md, paddingHorizontal: Spacing.lg, backgroundColor: NightColors.background },
  list: { flex: 1 },
  lines: { flexGrow: 1, justifyContent: "flex-end", gap: Spacing.md, paddingTop: Spacing.lg },
  /** Without a frame: what has one here is a button. */
  velmos: { maxWidth: "86%" },
  help: {
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: NightColors.face,
  },
  mine: {
    alignSelf: "flex-end",
    maxWidth: "86%",
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderRadius: Radius.card,
    borderBottomRightRadius: 4,
    backgroundColor: NightColors.face,
  },
  text: { ...Typography.styles.body, fontSize: 18, lineHeight: 28, color: NightColors.text },
  waiting: { fontSize: 18, lineHeight: 28, color: NightColors.text },
  /** Large print puts the second button below. */
  row: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  action: { flexGrow: 1 },
  field: {
    fontSize: 18,
    minHeight: 56,
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.card,
    borderWidth: 1,
    borderColor: NightColors.border,
    backgroundColor: NightColors.face,
    color: NightColors.text,
  },
});
