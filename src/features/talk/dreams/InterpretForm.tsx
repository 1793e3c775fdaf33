/*
 * Collects what a dream reading starts from: the dream, the mood on waking and the user's own
 * guess. One state object holds the three, edits are merged into it, useKeptForm receives it, and
 * the button submits it whole. Above the fields stands what this week's dreams share, taken from
 * the diary.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { localClock } from "@/core/time";
import { useStored } from "@/core/useStored";
import { fishedDream } from "@/features/mind/dreams/diary/bottles";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { getWeeklyDreamEcho, ownDreams, recentDreams } from "@/features/mind/dreams/diary/echo";
import { imagesOfStranger } from "@/features/mind/dreams/proxy/imagery";
import { OptionGrid } from "@/features/talk/creativeTools/forms/OptionGrid";
import { ToolField } from "@/features/talk/creativeTools/forms/ToolField";
import { ToolFrame } from "@/features/talk/creativeTools/forms/ToolFrame";
import { useKeptForm } from "@/features/talk/creativeTools/forms/useKeptForm";
import type { ToolFormProps } from "@/features/talk/creativeTools/toolTypes";
import { AppText, Button, Colors, openPage, Radius, Spacing, Typography, useLive } from "@/ui";
import { readToldDream, toldToday, WAKING_MOODS } from "./filledForms";

/**
 * Key and label are the same word, so the mood that is submitted reads as it was shown.
 */
const MOODS = WAKING_MOODS.map((mood) => ({ key: mood, label: mood }));
/**
 * Declared outside the component, so useLive gets the same function on each render.
 */
const getToday = () => localClock().date;

/** What this week's dreams have in common. */
function Echo() {
  const today = useLive(getToday);
  // Narrowed in steps: the user's own dreams, then the recent ones as seen from today, then what
  // they have in common.
  const echo = useStored(dreamDiary, (diary) => getWeeklyDreamEcho(recentDreams(ownDreams(diary), today)));
  // Without an echo there is no card at all, not even its heading.
  if (!echo) return null;
  return (
    <View accessible style={styles.echo}>
      <AppText style={styles.label}>本周梦的回声</AppText>
      <AppText style={styles.text}>{echo}</AppText>
    </View>
  );
}

/**
 * The dream is the one answer the button waits for, and spaces alone don't count; the guess may
 * stay empty.
 */
export function Form({ tool, asked = {}, onFill, onSubmit }: ToolFormProps) {
  // What the conversation asked comes later in the spread, so it wins over today's told dream.
  // This is read on mounting only, and a later change of asked doesn't overwrite what the user
  // typed.
  const [filled, setFilled] = useState(() => readToldDream({ ...toldToday(), ...asked }));
  const { dreamText, mood, userGuess } = filled;
  // Merges into the newest state rather than the one of this render, so two quick changes to
  // different fields both stay.
  const fill = (change: Partial<ReturnType<typeof readToldDream>>) =>
    setFilled((current) => ({ ...current, ...change }));
  // Reduced to yes or no, which decides whether the description mentions the drifting bottle.
  const hasStranger = useStored(fishedDream, (dream) => imagesOfStranger(dream) !== "");
  useKeptForm(filled, onFill);
  return (
    <ToolFrame tool={tool} desc={`三层拆读 · 你猜Velmo猜 · ${hasStranger ? "漂流瓶对照 · " : ""}可派遣验证`}>
      <Echo />
      <ToolField
        value={dreamText}
        onChangeText={(text) => fill({ dreamText: text })}
        placeholder={tool.placeholder ?? ""}
        lines={4}
      />
      <AppText style={styles.label}>醒来时的感受</AppText>
      <OptionGrid
        label="醒来时的感受"
        options={MOODS}
        value={mood}
        onChange={(key) => fill(readToldDream({ ...filled, mood: key }))}
      />
      <ToolField
        value={userGuess}
        onChangeText={(text) => fill({ userGuess: text })}
        placeholder="可选：你觉得最卡你的画面是？（猜错也没关系）"
        lines={2}
      />
      <Button label="开始三层解梦" disabled={!dreamText.trim()} onPress={() => onSubmit(filled)} fullWidth />
      <Button label="打开解梦档案 · 梦境星图" variant="ghost" onPress={() => openPage("dreamArchive")} fullWidth />
    </ToolFrame>
  );
}

const styles = StyleSheet.create({
  echo: { gap: 4, padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.bg.card2 },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  text: { ...Typography.styles.secondary, color: Colors.text.muted },
});
