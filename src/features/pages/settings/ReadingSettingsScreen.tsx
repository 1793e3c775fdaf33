/*
 * Lets the user choose text size and weight, with a sample card above the choices that shows the
 * effect. The choices are not held here: they come from the shared reading preferences, and each
 * press sends a patch there, after which the hook brings the new values back. The only local state
 * is whether the last save failed. Large text or a narrow window switches both the sample figures
 * and the choices to a stacked layout.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  AppText,
  Button,
  Colors,
  DEFAULT_READING_PREFERENCES,
  H5Metric,
  H5SectionHeader,
  H5Surface,
  h5Styles,
  LiveText,
  PageFrame,
  Pressable,
  READING_SIZE_LABELS,
  READING_SIZE_ORDER,
  type ReadingPreferences,
  Spacing,
  Typography,
  updateReadingPreferences,
  useReadingPreferences,
  useReadingWindow,
} from "@/ui";

interface ChoiceProps {
  label: string;
  selected: boolean;
  /**
   * Gives the choice a full row of its own, so a long or enlarged label has room.
   */
  wide: boolean;
  onPress: () => void;
}

/**
 * One option of a radio group. It calls onPress even when it is already selected, and the retry
 * after a failed save depends on that.
 */
const Choice = ({ label, selected, wide, onPress }: ChoiceProps) => (
  <Pressable
    role="radio"
    aria-checked={selected}
    onPress={onPress}
    style={[h5Styles.chip, styles.choice, wide && styles.wideChoice, selected && h5Styles.chipSelected]}
  >
    <AppText style={[h5Styles.chipLabel, selected && h5Styles.chipLabelSelected]}>{label}</AppText>
  </Pressable>
);

export function ReadingSettingsScreen({ onBack }: { onBack: () => void }) {
  const preferences = useReadingPreferences();
  const { width, readingScale } = useReadingWindow();
  const [saveFailed, setSaveFailed] = useState(false);
  // Either condition is enough. A scale of 1.6 stacks at any width, and a width of 335 stacks at
  // any scale, while 336 at a scale of 1.5 stays side by side.
  const wide = readingScale >= 1.6 || width < 336;

  // Takes only the preference that changes: a size press leaves the weight out of its patch. The
  // reset button passes the whole set of defaults through the same path, so its failures are
  // reported too.
  async function choose(patch: Partial<ReadingPreferences>) {
    // Clears the old message first, so that after a retry the message stands only if that attempt
    // failed as well.
    setSaveFailed(false);
    // The rejection is caught here because the press handlers do not wait for this promise; it
    // would otherwise go unhandled.
    await updateReadingPreferences(patch).catch(() => setSaveFailed(true));
  }

  return (
    <PageFrame title="显示与阅读" onBack={onBack}>
      <H5SectionHeader title="预览" />
      <H5Surface style={styles.preview}>
        <AppText style={h5Styles.cardTitle}>昨夜睡眠</AppText>
        <View style={[styles.metrics, wide && styles.metricsStacked]}>
          <H5Metric label="总睡眠" value="7 小时 26 分" />
          <H5Metric label="深睡" value="1 小时 12 分" />
        </View>
        <AppText style={styles.previewText}>昨晚入睡比平时早。今晚也可以在相近时间上床。</AppText>
      </H5Surface>
      <H5SectionHeader title="字号" />
      <View role="radiogroup" aria-label="字号" style={styles.choices}>
        {READING_SIZE_ORDER.map((size) => (
          <Choice
            key={size}
            label={READING_SIZE_LABELS[size]}
            selected={size === preferences.size}
            wide={wide}
            onPress={() => choose({ size })}
          />
        ))}
      </View>
      <AppText style={styles.help}>标准档跟随系统。安卓系统字号也会应用到其他档位。</AppText>
      <H5SectionHeader title="字体粗细" />
      <View role="radiogroup" aria-label="字体粗细" style={styles.choices}>
        {(["standard", "bold"] as const).map((weight) => (
          <Choice
            key={weight}
            label={weight === "bold" ? "加粗" : "标准"}
            selected={weight === preferences.weight}
            wide={wide}
            onPress={() => choose({ weight })}
          />
        ))}
      </View>
      {saveFailed ? <LiveText style={styles.error}>当前样式已应用，保存失败。再点一次当前选项可重试。</LiveText> : null}
      <Button
        label="恢复默认"
        variant="ghost"
        onPress={() => choose(DEFAULT_READING_PREFERENCES)}
        style={styles.reset}
      />
    </PageFrame>
  );
}

const { body } = Typography.fontFamily;
/**
 * Choices start from a basis of 64 and grow to fill their row, wrapping when it is full. The wide
 * variant raises the basis to 100%, which puts one on each row.
 */
const styles = StyleSheet.create({
  preview: { gap: Spacing.md },
  previewText: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary },
  metrics: { flexDirection: "row", gap: Spacing.md },
  metricsStacked: { flexDirection: "column" },
  choices: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  choice: { flexGrow: 1, flexBasis: 64 },
  wideChoice: { flexBasis: "100%" },
  help: { ...Typography.styles.secondary, fontFamily: body, marginTop: Spacing.sm, color: Colors.text.muted },
  error: { ...Typography.styles.secondary, fontFamily: body, marginTop: Spacing.lg, color: Colors.semantic.error },
  reset: { marginTop: Spacing.xl },
});
