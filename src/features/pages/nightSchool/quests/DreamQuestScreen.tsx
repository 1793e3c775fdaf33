/*
 * Shows a quest as a row of pages, one for each phase that `useDreamQuest` reports. The hook holds
 * the phase, the chosen clue and the guiding words; a tap or a finished game calls back into it,
 * and the phase then picks both the content in `show` and the button in `turn`. The smash game has
 * a page of its own without that button. On the last page the button calls `onFinish`.
 */
import { type ReactNode, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { SortThoughtsMinigame } from "@/features/play/garden/ui/SortThoughtsMinigame";
import { PressureSmashMinigame } from "@/features/play/pressure/room/PressureSmashMinigame";
import { mayGoToBed } from "@/features/play/ritual/flow/cues";
import { Button, Layout, Spacing, useLive } from "@/ui";
import { useCramped } from "../useCramped";
import { ClassmateAtDesk, ClueBoard, GuideWords, LastLines, Lesson, SeedCard, SimplePractice } from "./questPages";
import { ScenePicture } from "./ScenePicture";
import type { DreamQuest } from "./types";
import { type DreamQuestPhase, useDreamQuest } from "./useDreamQuest";

interface Props {
  quest: DreamQuest;
  classmateName?: string;
  classmateAvatar?: string;
  /** The evening is being kept. */
  completing?: boolean;
  onFinish: () => void;
}

/**
 * Phases without an entry turn in another way: choosing a clue leaves the board, and the seed and
 * the end have buttons that can be disabled.
 */
const TURNS: Partial<Record<DreamQuestPhase, string>> = {
  enter: "走进走廊",
  lesson: "我明白了",
  classmate: "点亮同学的灯",
  ceremony: "关灯",
};

/** The game takes the whole page, which must not scroll under the finger that cuts. */
function SmashPage({ intro, onDone }: { intro: string; onDone: () => void }) {
  // Zero until the first layout, so the game isn't mounted before its room is known; a measured
  // 612.7 becomes 612 and stays within the page.
  const [height, setHeight] = useState(0);
  return (
    <View style={styles.game} onLayout={({ nativeEvent }) => setHeight(Math.floor(nativeEvent.layout.height))}>
      {height > 0 ? (
        <PressureSmashMinigame intro={intro} height={height} onTouching={() => {}} onComplete={onDone} />
      ) : null}
    </View>
  );
}

/** A page of a picture book, turned by the button under the thumb. Another quest is another book: it takes a new `key`. */
export function DreamQuestScreen(props: Props) {
  const { quest, classmateName = "同班同学", classmateAvatar = "🌙", completing = false, onFinish } = props;
  const { phase, selectedClue, busy, guideLine, advance, selectClue, plantSeed } = useDreamQuest(quest);
  const insets = useSafeAreaInsets();
  const isCramped = useCramped();
  const goodnight = useLive(mayGoToBed) ? "去睡 · 晚安" : "今晚到这里 · 晚安";

  // Stands below the hooks, because React needs the same hooks in the same order on every render.
  if (phase === "minigame" && quest.minigame === "pressure_smash") {
    return <SmashPage intro={quest.minigameIntro} onDone={advance} />;
  }

  const isSorting = phase === "minigame" && quest.minigame === "sort_thoughts";

  function show(): ReactNode {
    switch (phase) {
      case "enter":
        // The first line is left out: of three lines the last two are shown, of a single one none.
        return <LastLines lines={quest.enterLines.slice(1)} />;
      case "clues":
        return <ClueBoard clues={quest.clues} onSelect={selectClue} />;
      case "lesson":
        return selectedClue ? <Lesson clue={selectedClue} /> : null;
      case "classmate":
        return <ClassmateAtDesk name={classmateName} avatar={classmateAvatar} />;
      case "minigame":
        return isSorting ? (
          <SortThoughtsMinigame intro={quest.minigameIntro} onComplete={advance} />
        ) : (
          <SimplePractice />
        );
      case "ceremony":
        return <LastLines lines={quest.ceremonyLines.slice(1)} />;
      case "seed":
      case "done":
        return <SeedCard quest={quest} isDone={phase === "done"} />;
    }
  }

  function turn(): ReactNode {
    // The simple practice gets no callback and needs this button to go on; the sorting game has no
    // label here and turns the page itself through `onComplete`.
    const label = phase === "minigame" && !isSorting ? "完成练习" : TURNS[phase];
    if (label) return <Button label={label} onPress={advance} fullWidth />;
    if (phase === "seed") {
      return (
        <Button label={busy ? "种下中…" : "种下种子"} disabled={busy} onPress={() => void plantSeed()} fullWidth />
      );
    }
    if (phase !== "done") return null;
    return <Button label={completing ? "归档中…" : goodnight} disabled={completing} onPress={onFinish} fullWidth />;
  }

  // The phase as `key` mounts a new scroll view for each page, so a page doesn't open at the
  // scroll position of the one before. The button stands outside it and stays in reach.
  return (
    <View style={[styles.page, { paddingBottom: insets.bottom + Spacing.md }]}>
      <ScrollView key={phase} showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
        {isSorting && isCramped ? null : <ScenePicture quest={quest} isDark={phase === "seed" || phase === "done"} />}
        {isSorting ? null : <GuideWords text={guideLine} />}
        {show()}
      </ScrollView>
      {turn()}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, gap: Spacing.md, paddingHorizontal: Spacing.lg, ...Layout.column },
  content: { gap: Spacing.lg, paddingBottom: Spacing.lg },
  game: { flex: 1, minHeight: 0 },
});
