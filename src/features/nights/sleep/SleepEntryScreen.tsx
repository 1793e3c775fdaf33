import { useState } from "react";
import { Modal, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { wait } from "@/core/async";
import {
  AppText,
  AppTextInput,
  Button,
  Colors,
  H5ChipGroup,
  H5SecondaryHeader,
  H5Surface,
  Radius,
  Spacing,
  showToast,
  Typography,
  useStackedLayout,
} from "@/ui";
import { Check } from "@/ui/lineIcons";
import { ingestManualSleepRecord } from "./ingest/nights";
import { clearEntryForm, type EntryForm, isEntryReady, openEntryForm, readEntryForm } from "./manualEntry";

const SCORES = ["60", "70", "80", "90", "100"].map((value) => ({ value, label: value }));
const DONE_MS = 1200;

interface FieldProps {
  label: string;
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
  unit?: string;
  isText?: boolean;
  maxLength?: number;
  /** Takes half of a row. */
  isHalf?: boolean;
}

function Field({
  label,
  placeholder,
  value,
  onChange,
  unit,
  isText = false,
  maxLength = 5,
  isHalf = false,
}: FieldProps) {
  return (
    <View style={[styles.field, isHalf && styles.half]}>
      <AppText style={styles.label}>{label}</AppText>
      <View style={styles.line}>
        <AppTextInput
          aria-label={label}
          value={value}
          onChangeText={onChange}
          placeholder={placeholder}
          inputMode={isText ? "text" : "decimal"}
          maxLength={maxLength}
          style={styles.input}
        />
        {unit ? <AppText style={styles.unit}>{unit}</AppText> : null}
      </View>
    </View>
  );
}

function SavedNotice() {
  return (
    <View style={styles.shade} role="status" aria-live="polite">
      <View style={styles.notice}>
        <Check size={34} color={Colors.semantic.success} />
        <AppText style={styles.noticeTitle}>保存成功</AppText>
        <AppText style={styles.label}>睡眠数据已更新</AppText>
      </View>
    </View>
  );
}

interface Props {
  visible: boolean;
  onClose: () => void;
  onSaved?: () => void;
}

/** Last night, typed in by hand. Says "saved" only when it is. */
export default function SleepEntryScreen({ visible, onClose, onSaved }: Props) {
  const insets = useSafeAreaInsets();
  const isStacked = useStackedLayout();
  const [form, setForm] = useState(openEntryForm);
  const [phase, setPhase] = useState<"editing" | "saving" | "saved">("editing");
  const bind = (key: keyof EntryForm) => ({
    value: form[key],
    onChange: (text: string) => setForm((current) => ({ ...current, [key]: text })),
  });

  async function save() {
    const record = readEntryForm(form);
    if (!record) return showToast("请检查日期和数字是否正确");
    setPhase("saving");
    const night = await ingestManualSleepRecord(record).catch(() => null);
    if (!night) {
      setPhase("editing");
      return showToast("没有保存成功，请再试一次");
    }
    setPhase("saved");
    await wait(DONE_MS);
    setPhase("editing");
    setForm(clearEntryForm);
    onSaved?.();
    onClose();
  }

  const row = [styles.row, isStacked && styles.stacked];
  return (
    <Modal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="录入睡眠">
      <View style={[styles.screen, { paddingTop: insets.top }]}>
        <H5SecondaryHeader
          eyebrow="睡眠档案"
          title="录入睡眠"
          onBack={onClose}
          trailing={
            <Button label="保存" size="sm" disabled={!isEntryReady(form) || phase !== "editing"} onPress={save} />
          }
        />
        <ScrollView
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + Spacing.xl }]}
        >
          <H5Surface style={styles.card}>
            <AppText style={styles.intro}>记录昨晚的睡眠数据，让分析更精准</AppText>
            <Field label="日期" placeholder="如：6月8日" isText maxLength={20} {...bind("date")} />
            <View style={styles.field}>
              <AppText style={styles.label}>睡眠评分</AppText>
              <H5ChipGroup options={SCORES} value={form.score} onChange={bind("score").onChange} />
              <AppTextInput
                aria-label="睡眠评分"
                value={form.score}
                onChangeText={bind("score").onChange}
                placeholder="1-100"
                inputMode="numeric"
                maxLength={3}
                style={[styles.line, styles.input]}
              />
            </View>
            <View style={row}>
              <Field label="睡眠时长" placeholder="7.5" unit="小时" isHalf={!isStacked} {...bind("hours")} />
              <Field label="深睡比例" placeholder="25" unit="%" isHalf={!isStacked} {...bind("deep")} />
            </View>
            <View style={row}>
              <Field label="静息心率" placeholder="58" unit="bpm" isHalf={!isStacked} {...bind("heartRate")} />
              <Field label="入睡时间" placeholder="20" unit="分钟" isHalf={!isStacked} {...bind("latency")} />
            </View>
            <Field label="夜间觉醒次数" placeholder="1" unit="次" {...bind("awakenings")} />
            <View style={styles.field}>
              <AppText style={styles.label}>备注（可选）</AppText>
              <AppTextInput
                aria-label="备注（可选）"
                value={form.note}
                onChangeText={bind("note").onChange}
                placeholder="昨晚喝了咖啡、加班了、或者有什么特别的感受..."
                multiline
                numberOfLines={3}
                style={[styles.line, styles.input, styles.note]}
              />
            </View>
          </H5Surface>
        </ScrollView>
        {phase === "saved" ? <SavedNotice /> : null}
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: Colors.bg.deep },
  content: { padding: Spacing.lg, width: "100%", maxWidth: 640, alignSelf: "center" },
  card: { padding: Spacing.lg, gap: Spacing.lg },
  intro: { ...Typography.styles.secondary, color: Colors.text.secondary },
  row: { flexDirection: "row", gap: Spacing.md },
  stacked: { flexDirection: "column", gap: Spacing.lg },
  field: { minWidth: 0, gap: Spacing.sm },
  half: { flex: 1 },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  line: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 48,
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card2,
  },
  input: { ...Typography.styles.body, flex: 1, minWidth: 0, minHeight: 48, color: Colors.text.primary },
  note: { minHeight: 88, paddingVertical: Spacing.md, textAlignVertical: "top" },
  unit: { ...Typography.styles.secondary, marginLeft: Spacing.sm, color: Colors.text.muted },
  shade: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: "rgba(0,0,0,0.6)",
  },
  notice: {
    alignItems: "center",
    gap: Spacing.sm,
    padding: Spacing.xl,
    minWidth: 200,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  noticeTitle: { ...Typography.styles.cardTitle, color: Colors.text.primary },
});
