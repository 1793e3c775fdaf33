/*
 * Shows worries one at a time and counts into which of three bins the user puts them. The counts
 * are also the position: their sum picks the next worry, so no separate index can drift from them.
 * When the worries run out, a closing page shows the tally, and its button hands the result to the
 * caller; from a set number of sorted worries on, a link hands it over early.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Button, Colors, h5Styles, LiveText, PressedPageContext, Spacing, TextLink, Typography } from "@/ui";

const THOUGHTS = [
  "明天的会还没准备好",
  "刚才那条消息要不要回",
  "今天是不是又睡晚了",
  "身体有点紧但不想动",
  "会不会又失眠",
  "那件事会不会被念叨",
];

const BINS = [
  { id: "release", label: "今晚放下", feedback: "先放下也好。" },
  { id: "tomorrow", label: "明天再处理", feedback: "留给白天的你。" },
  { id: "note", label: "值得记下", feedback: "记下了，今晚不用再转。" },
] as const;
type BinId = (typeof BINS)[number]["id"];

export interface SortThoughtsResult extends Record<BinId, number> {
  /**
   * Absent until a bin has been pressed, so a result handed over without any sorting lacks it.
   */
  lastThought?: string;
}

interface Props {
  intro?: string;
  thoughts?: readonly string[];
  /** From then on one may stop. */
  minRequired?: number;
  total?: number;
  onComplete: (result: SortThoughtsResult) => void;
}

/** One worry after another goes into a bin; there is no wrong one. */
export function SortThoughtsMinigame({
  intro = "把念头拖进盒子，没有错箱。",
  thoughts = THOUGHTS,
  minRequired = 3,
  total = 6,
  onComplete,
}: Props) {
  const [result, setResult] = useState<SortThoughtsResult>({ release: 0, tomorrow: 0, note: 0 });
  const [feedback, setFeedback] = useState("没有标准答案，选一个放下方式即可。");
  const { release, tomorrow, note } = result;
  // A list shorter than the total shortens the game, and the counter on the page uses this
  // shortened length.
  const used = thoughts.slice(0, total);
  // Two released and one noted make 3, so the worry at index 3, the fourth, is up next and the
  // counter reads 4 of 6.
  const sorted = release + tomorrow + note;
  const thought = used[sorted];
  // An empty list or a total of 0 lands here on the first render, with all three counts at 0.
  if (thought === undefined) {
    return (
      <View style={styles.game}>
        <AppText role="heading" style={styles.title}>
          走廊安静一点了
        </AppText>
        <AppText style={styles.quiet}>{`放下 ${release} · 明天 ${tomorrow} · 记下 ${note}`}</AppText>
        <Button label="继续熄灯" onPress={() => onComplete(result)} />
      </View>
    );
  }
  return (
    <View style={styles.game}>
      <AppText style={styles.quiet}>{intro}</AppText>
      <AppText style={styles.quiet}>{`${sorted + 1} / ${used.length}`}</AppText>
      <View style={[h5Styles.surface, styles.card]}>
        <LiveText style={styles.title}>{thought}</LiveText>
      </View>
      <AppText style={styles.quiet}>{feedback}</AppText>
      <PressedPageContext value={sorted}>
        {BINS.map((bin) => (
          <Button
            key={bin.id}
            variant="secondary"
            label={bin.label}
            onPress={() => {
              // Raising a count moves the game on, so the feedback set with it appears beneath the
              // following worry, not the one just sorted.
              setResult({ ...result, [bin.id]: result[bin.id] + 1, lastThought: thought });
              setFeedback(bin.feedback);
            }}
          />
        ))}
      </PressedPageContext>
      {sorted >= minRequired ? <TextLink label="今晚这样放下" onPress={() => onComplete(result)} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  game: { gap: Spacing.md },
  card: { minHeight: 96, justifyContent: "center" },
  title: { ...Typography.styles.cardTitle, color: Colors.text.primary, textAlign: "center" },
  quiet: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
});
