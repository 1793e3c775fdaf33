/*
 * Asks for the times of the night and the stretches lying awake, with the device's guesses marked
 * as such. Values come from `night.form`, and each change goes back through `answer`, which also
 * marks the field as touched so that a later guess won't replace it. The prefill is read beside
 * the form, for the notice, the hints and the doubts shown when an answer lies far from the guess.
 */
import { StyleSheet, View } from "react-native";
import { BUCKET_LABELS, SOL_BUCKET_LABELS } from "@/features/mind/cbti/copy/options";
import { type AwakeBucket, BUCKET_ORDER } from "@/features/user/planMode/diaryRules";
import { AppText, Colors, Spacing, useStackedLayout } from "@/ui";
import { CbtiLabel, CbtiNotice, ChoiceChips, CountStepper, HmStepper } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { isFarFrom } from "./diaryInput";
import type { DiaryNight } from "./useDiaryForm";

/**
 * Chips follow BUCKET_ORDER, and the Record type makes the compiler demand a label for each
 * bucket.
 */
const buckets = (labels: Readonly<Record<AwakeBucket, string>>) =>
  BUCKET_ORDER.map((value) => ({ value, label: labels[value] }));
export const BUCKETS = buckets(BUCKET_LABELS);
/**
 * Only the wording differs from BUCKETS. The values are the same, so isFarFrom can compare either
 * kind of answer with the device.
 */
const SOL_BUCKETS = buckets(SOL_BUCKET_LABELS);

/** When the user slept, and how long he lay awake. Of a night that a device measured none of it is asked. */
export function DiaryFields({ night }: { night: DiaryNight }) {
  // `prefill.solBucket` is never filled into the form; it only raises the doubt under the chips.
  // `wasoBucket` does both.
  const { form, prefill, open, answer } = night;
  // Looks at the guess, not at the form, so the hint stays after the user changes the value. The
  // bucket "none" still counts as a guess, being a non-empty string. A count of 0 would not, which
  // is why `leaveCount` is tested by its type below.
  const estimated = (guess: unknown) => (guess ? "设备估计" : undefined);
  // Changes the notice only; withPrefill fills in the guesses either way.
  const isIncomplete = prefill?.lowConfidence;
  // The hook is the left operand, so it runs on every render. `wholeRow` comes last to override
  // the flex basis of `time`.
  const timeStyle = [styles.time, useStackedLayout() && styles.wholeRow];
  return (
    <>
      {prefill ? (
        <CbtiNotice>
          {isIncomplete ? "设备这晚数据不完整，下面的时间仅供参考，" : "上床、起床和夜醒已按设备估计预填，"}
          请确认或修改。
        </CbtiNotice>
      ) : null}
      <View style={styles.times}>
        <View style={timeStyle}>
          <CbtiLabel hint={estimated(prefill?.bedTime)} isOpen={open.includes("bedTime")}>
            几点上床
          </CbtiLabel>
          <HmStepper value={form.bedTime} placeholder="23:00" onChange={(bedTime) => answer({ bedTime })} />
        </View>
        <View style={timeStyle}>
          <CbtiLabel hint={estimated(prefill?.wakeTime)} isOpen={open.includes("wakeTime")}>
            几点起床（离开床）
          </CbtiLabel>
          <HmStepper value={form.wakeTime} placeholder="07:00" onChange={(wakeTime) => answer({ wakeTime })} />
        </View>
      </View>
      <CbtiLabel isOpen={open.includes("sol")}>关灯后多久睡着</CbtiLabel>
      <ChoiceChips options={SOL_BUCKETS} value={form.sol} onChange={(sol) => answer({ sol })} />
      {isFarFrom(form.sol, prefill?.solBucket) ? (
        <AppText style={styles.doubt}>设备看到的入睡和你选的差得有点多，要不要再想想？不改也没关系。</AppText>
      ) : null}
      <CbtiLabel hint={estimated(prefill?.wasoBucket)} isOpen={open.includes("waso")}>
        夜里醒着一共多久
      </CbtiLabel>
      <ChoiceChips options={BUCKETS} value={form.waso} onChange={(waso) => answer({ waso })} />
      {isFarFrom(form.waso, prefill?.wasoBucket) ? (
        <AppText style={styles.doubt}>设备记的夜醒和你选的差得有点多，要不要改一下？</AppText>
      ) : null}
      <CbtiLabel isOpen={open.includes("ema")}>比想起的时间早醒多久</CbtiLabel>
      <ChoiceChips options={BUCKETS} value={form.ema} onChange={(ema) => answer({ ema })} />
      <CbtiLabel hint={typeof prefill?.leaveCount === "number" ? "设备记录" : "没起来就不用填"}>
        夜里起来了几次
      </CbtiLabel>
      <View style={styles.count}>
        <CountStepper value={form.leaveCount} onChange={(leaveCount) => answer({ leaveCount })} />
      </View>
    </>
  );
}

/**
 * Two times share a row while it has room for 156 + 156 plus the gap; otherwise the second wraps.
 */
const styles = StyleSheet.create({
  times: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg },
  time: { flexGrow: 1, flexBasis: 156, justifyContent: "flex-end" },
  wholeRow: { flexBasis: "100%" },
  count: { maxWidth: 200 },
  /** The doubt blocks nothing: the user knows his night better than the device. */
  doubt: { ...cbtiFormStyles.hint, marginTop: Spacing.sm, color: Colors.semantic.warning },
});
