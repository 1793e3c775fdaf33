/*
 * Lets the user type in one night by hand and stores it as a manual sleep record. The draft holds
 * the form as opened and as typed; bind ties each field to it, and save reads it, asks before a
 * longer night is replaced, stores the record and closes the page after a short notice. While the
 * page stays open, a change of date gives it a fresh draft unless something has been typed. Faults
 * found on saving stand at their fields until these are edited or the page turns to another night.
 */
import { type ReactNode, type Ref, useRef, useState } from "react";
import { StyleSheet, type TextInputProps, View } from "react-native";
import { wait } from "@/core/async";
import { hearNote } from "@/core/noteEar";
import { alert } from "@/platform/alert";
import {
  AppModal,
  AppText,
  AppTextInput,
  Button,
  Colors,
  H5ChipGroup,
  h5Styles,
  LiveText,
  PageFrame,
  type PageProps,
  Radius,
  Spacing,
  showToast,
  Typography,
  useLive,
  useStackedLayout,
} from "@/ui";
import { Check } from "@/ui/lineIcons";
import type { TextField } from "@/ui/reading/AppText";
import { ingestManualSleepRecord } from "./ingest/nights";
import {
  type EntryFaults,
  type EntryForm,
  isFormMeasured,
  newDraft,
  openEntryForm,
  readEntryForm,
  reopenDraft,
  replacesNight,
} from "./manualEntry";
import { isObjectiveNight } from "./reportMode";
import { useLastNightDate } from "./useLastNightDate";

/**
 * The chips fill the same text as the score field, so their values are strings.
 */
const SCORES = ["60", "70", "80", "90", "100"].map((value) => ({ value, label: value }));
/**
 * How long the notice of success stands before the page closes.
 */
const DONE_MS = 1200;

interface FieldProps extends Omit<TextInputProps, "style" | "onChange"> {
  label: string;
  value: string;
  onChange: (text: string) => void;
  ref: Ref<TextField>;
  /** What stands in the way of saving. */
  fault: string | undefined;
  unit?: string;
  /** Takes half of a row. */
  isHalf?: boolean;
  /** Stands above the line. */
  children?: ReactNode;
}

/**
 * The given input props come after the defaults and so replace them: the date takes 20 characters
 * instead of 5, and an explicit undefined lifts the limit for the note. The label and the change
 * handler come later still and can't be replaced. The ref isn't taken out here, so it travels with
 * the rest to the text input.
 */
function Field({ label, onChange, fault, unit, isHalf = false, children, ...input }: FieldProps) {
  return (
    <View style={[styles.field, isHalf && styles.half]}>
      <AppText style={styles.label}>{label}</AppText>
      {fault ? (
        <LiveText urgent style={styles.fault}>
          {fault}
        </LiveText>
      ) : null}
      {children}
      <View style={[h5Styles.field, styles.line, fault !== undefined && styles.wrong]}>
        <AppTextInput
          inputMode="decimal"
          maxLength={5}
          {...input}
          aria-label={label}
          onChangeText={onChange}
          style={[styles.input, input.multiline && styles.note]}
        />
        {unit ? <AppText style={styles.unit}>{unit}</AppText> : null}
      </View>
    </View>
  );
}

function SavedNotice({ text }: { text: string }) {
  return (
    <View style={styles.shade}>
      <View style={styles.notice}>
        <Check size={34} color={Colors.semantic.success} />
        <LiveText style={styles.noticeTitle}>保存成功</LiveText>
        <AppText style={styles.label}>{text}</AppText>
      </View>
    </View>
  );
}

/** A night, typed in by hand: last night, unless another date is typed. Says "saved" only when it is. */
export default function SleepEntryScreen({ visible, onClose, ...times }: PageProps<"sleepEntry">) {
  const isStacked = useStackedLayout();
  const [draft, setDraft] = useState(newDraft);
  const lastNight = useLastNightDate();
  // The night that the page was last opened on, or an empty string while it is closed.
  const [openedOn, setOpenedOn] = useState("");
  const [faults, setFaults] = useState<EntryFaults>({});
  const [isSaving, setSaving] = useState(false);
  const [savedText, setSavedText] = useState("");
  // The mounted inputs by form key, so that save can move the focus to a faulty one.
  const fields = useRef<{ [field in keyof EntryForm]?: TextField | null }>({});
  const { form } = draft;
  const isMeasured = useLive(() => isFormMeasured(form));
  // Compares the typed date with the one that a fresh form would hold, so the heading changes as
  // soon as another date is typed.
  const isLastNight = useLive(() => form.date === openEntryForm().date);

  // A closed page counts as no night, so each opening is a change, even on the same day.
  const night = visible ? lastNight : "";
  // State is set during rendering here, so React renders again before anything stale is shown.
  // Setting openedOn to night makes the condition false the next time; without that it would loop.
  // Take a page opened on June 8 and still open on June 9: with a note typed the draft stays,
  // untouched it is reopened.
  if (openedOn !== night) {
    // A new morning finds the page open: it is about its own night, unless something is typed of the one before.
    const isTyped = openedOn !== "" && draft.form !== draft.opened;
    setOpenedOn(night);
    // Closing leaves the draft alone. On the next opening openedOn is empty, so the draft goes
    // through reopenDraft whether or not something was typed.
    if (visible && !isTyped) setDraft(reopenDraft(draft, times));
    setFaults({});
  }

  const bind = (key: keyof EntryForm) => ({
    value: form[key],
    onChange(text: string) {
      // Each edit builds a new form object, which is how a draft is known to be typed in: it no
      // longer is the object it was opened with. That holds even when the text is deleted again.
      // Working from the current draft keeps edits to other fields that came just before.
      setDraft((current) => ({ ...current, form: { ...current.form, [key]: text } }));
      // Only the fault of the edited field goes; the others stand until they are edited or saving
      // is tried again.
      setFaults((current) => ({ ...current, [key]: undefined }));
    },
    fault: key === "note" ? undefined : faults[key],
    ref(field: TextField | null) {
      fields.current[key] = field;
    },
  });

  // isMeant is true only when the user has confirmed that a longer night may be replaced.
  async function save(isMeant = false) {
    const read = readEntryForm(form);
    if ("faults" in read) {
      setFaults(read.faults);
      // The focus goes to the first fault in the order in which readEntryForm lists them.
      const [first] = Object.keys(read.faults) as (keyof EntryForm)[];
      return first && fields.current[first]?.focus();
    }
    // Nothing is stored before the user answers. Cancelling leaves the form as it is, and
    // confirming calls save again past this question.
    if (!isMeant && replacesNight(read.record)) {
      return alert("这是白天的小睡吗？", "这一晚已经记过更长的一觉，保存会换掉它。小睡答在晨间打卡里就好。", [
        { text: "先不保存", style: "cancel" },
        { text: "换掉这一晚", onPress: () => void save(true) },
      ]);
    }
    // Reached only with a readable form and, where needed, a confirmed replacement, so a note
    // isn't heard on a try that was turned down.
    hearNote(form.note);
    setSaving(true);
    // A failure becomes null and is met like a record that gave no night: the toast is shown and
    // the form keeps its text for another try.
    const night = await ingestManualSleepRecord(read.record).catch(() => null);
    setSaving(false);
    if (!night) return showToast("没有保存成功，请再试一次");
    // Even after a successful save the night may still rest on measured data, and then the notice
    // says so.
    setSavedText(isObjectiveNight(night) ? "这一晚仍以测得的数据为准" : "睡眠数据已更新");
    // While the notice stands, savedText keeps the save button disabled, so the same night can't
    // be sent twice.
    await wait(DONE_MS);
    setSavedText("");
    // The draft is emptied before closing, so that the next opening doesn't start from the night
    // just saved.
    setDraft(newDraft());
    onClose();
  }

  // The stacked style comes last, so its column direction and wider gap win. The fields in such a
  // row drop isHalf at the same time and take the full width.
  const row = [styles.row, isStacked && styles.stacked];
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="录入睡眠">
      <PageFrame
        eyebrow="睡眠档案"
        title="录入睡眠"
        onBack={onClose}
        trailing={<Button label="保存" size="sm" disabled={isSaving || savedText !== ""} onPress={() => void save()} />}
      >
        <View style={styles.form}>
          <View>
            <AppText
              style={h5Styles.cardTitle}
            >{`记录${isLastNight ? "昨晚" : "这一晚"}的睡眠数据，让分析更精准`}</AppText>
            <AppText style={styles.hint}>只填睡眠时长也可以，其余可以空着</AppText>
          </View>
          <Field label="日期" placeholder="如：6月8日" inputMode="text" maxLength={20} {...bind("date")} />
          {isMeasured ? (
            <AppText style={styles.hint}>这一晚已有测得的数据，会继续以它为准；你填的备注会保留。</AppText>
          ) : null}
          <Field label="睡眠评分" placeholder="1-100" inputMode="numeric" maxLength={3} {...bind("score")}>
            <H5ChipGroup options={SCORES} value={form.score} onChange={bind("score").onChange} />
          </Field>
          <View style={row}>
            <Field
              label="睡眠时长"
              placeholder="7.5"
              unit="小时"
              maxLength={10}
              isHalf={!isStacked}
              {...bind("hours")}
            />
            <Field label="深睡比例" placeholder="25" unit="%" isHalf={!isStacked} {...bind("deep")} />
          </View>
          <View style={row}>
            <Field label="静息心率" placeholder="58" unit="bpm" isHalf={!isStacked} {...bind("heartRate")} />
            <Field label="入睡时间" placeholder="20" unit="分钟" isHalf={!isStacked} {...bind("latency")} />
          </View>
          <Field label="夜间觉醒次数" placeholder="1" unit="次" {...bind("awakenings")} />
          <Field
            label="备注（可选）"
            placeholder="昨晚喝了咖啡、加班了、或者有什么特别的感受..."
            inputMode="text"
            maxLength={undefined}
            multiline
            numberOfLines={3}
            {...bind("note")}
          />
        </View>
      </PageFrame>
      {savedText ? <SavedNotice text={savedText} /> : null}
    </AppModal>
  );
}

/**
 * On the web a flex item doesn't shrink below its content unless minWidth is 0. Fields and inputs
 * set it so that two of them fit in a row with their units.
 */
const styles = StyleSheet.create({
  form: { gap: Spacing.xl },
  hint: { ...Typography.styles.secondary, color: Colors.text.muted },
  row: { flexDirection: "row", gap: Spacing.md },
  stacked: { flexDirection: "column", gap: Spacing.xl },
  field: { minWidth: 0, gap: Spacing.sm },
  /** The lines of a row stand level, also beside a fault. */
  half: { flex: 1, justifyContent: "space-between" },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  /** The unit stands within the field's line. */
  line: { flexDirection: "row", alignItems: "center", paddingVertical: 0 },
  wrong: { borderColor: Colors.semantic.error },
  fault: { ...Typography.styles.secondary, color: Colors.semantic.error },
  input: { ...Typography.styles.input, flex: 1, minWidth: 0, minHeight: 46, color: Colors.text.primary },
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
