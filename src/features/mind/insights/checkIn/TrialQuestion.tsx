/*
 * Draws the card that asks whether a trial's action was done. It holds no state of its own: the
 * question, the answer and the saving all come from the trial hook that the sheet calls. The
 * card's button and the sheet's button therefore share one save, and an answer stored here is not
 * stored again with the check-in.
 */
import { StyleSheet, View } from "react-native";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { alert } from "@/platform/alert";
import { AppText, Button, Colors, H5ChipGroup, H5SectionHeader, Spacing, Typography } from "@/ui";
import type { TrialAnswer } from "./useTrialQuestion";

const ANSWERS = [
  { value: "done", label: "做到了" },
  { value: "missed", label: "没做到" },
  { value: "not_applicable", label: "不适用" },
] as const;

/** The question of a running trial, whose answer is saved with the check-in, or alone. */
export function TrialQuestion({ trial }: { trial: TrialAnswer }) {
  const { asked, answer, setAnswer, isSaved, isSaving, save } = trial;
  // Without a question save gives true, so the sheet's own saving is not held up by a card that
  // isn't there.
  if (!asked) return null;

  // False means that storing failed. Success needs no message, since the button then reads as
  // recorded.
  async function saveAlone() {
    if (!(await save())) alert("暂时无法记录尝试", "请稍后重试，睡眠打卡可以单独保存。");
  }
  return (
    <View>
      <H5SectionHeader title="尝试回访 · 可选" />
      <View style={styles.card}>
        <AppText style={styles.question}>{asked.question}</AppText>
        <AppText style={styles.date}>{`${formatNightDateLabel(asked.opportunity.actionDate)}的行动`}</AppText>
        <H5ChipGroup options={ANSWERS} value={answer} onChange={setAnswer} />
        <Button
          label={isSaving ? "保存中…" : isSaved ? "已记录" : "单独保存回访"}
          variant="secondary"
          disabled={!answer || isSaving || isSaved}
          onPress={() => void saveAlone()}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  question: { ...Typography.styles.body, color: Colors.text.primary },
  date: { ...Typography.styles.secondary, color: Colors.text.muted },
});
