/*
 * Draws the questions that only the user can answer: sleepiness, verdicts on last night's prompts,
 * a special circumstance and a foldable optional part. It keeps no answers of its own. Each chip
 * group shows a value from `night` and hands a choice back through `answer` or `judge`, so the
 * form itself lives in useDiaryForm. Null and boolean answers are translated into chip values here
 * and back again on a choice.
 */
import { useState } from "react";
import { View } from "react-native";
import { BUCKET_LABELS, SLEEPINESS_OPTIONS, SPECIAL_LABELS } from "@/features/mind/cbti/copy/options";
import { TextLink } from "@/ui";
import { CbtiLabel, ChoiceChips } from "../form/formControls";
import { BUCKETS } from "./DiaryFields";
import type { DiaryNight, PromptVerdict } from "./useDiaryForm";

/**
 * Same values and order as BUCKETS; only "none" is reworded, because for a nap it means not having
 * slept.
 */
const NAPS = BUCKETS.map(({ value }) => ({ value, label: value === "none" ? "没睡" : BUCKET_LABELS[value] }));
/**
 * "none" exists only as a chip. The form holds null for it, and the handler below turns it back,
 * since openFields takes a set `special` as an answer.
 */
const SPECIALS = [
  { value: "none", label: "没有" },
  ...Object.entries(SPECIAL_LABELS).map(([value, label]) => ({ value, label })),
];
const DRINKS = [
  { value: "no", label: "没有" },
  { value: "yes", label: "喝了" },
] as const;
const VERDICTS: readonly { value: PromptVerdict; label: string }[] = [
  { value: "accurate", label: "准，我确实醒着" },
  { value: "woke_me", label: "把我吵醒了" },
  { value: "late", label: "来得太晚" },
];
/**
 * Null stays null, so an unanswered question lights neither chip and isn't mistaken for a "no".
 */
const asDrink = (value: boolean | null) => (value === null ? null : value ? "yes" : "no");

/** The questions about what no device knows. */
export function DiaryFeelings({ night }: { night: DiaryNight }) {
  const { form, open, prefill, verdicts, isDeviceNight, isKnown, answer, judge } = night;
  // Folding only hides the questions. Answers already given stay in the form and are saved with
  // it.
  const [isMore, setMore] = useState(false);
  return (
    <>
      <CbtiLabel isOpen={open.includes("sleepiness")}>今天白天有多困</CbtiLabel>
      <ChoiceChips
        options={SLEEPINESS_OPTIONS}
        value={form.sleepiness}
        onChange={(sleepiness) => answer({ sleepiness })}
      />
      {prefill?.soundPromptsToReview.length ? <CbtiLabel>昨晚的提醒准吗</CbtiLabel> : null}
      {prefill?.soundPromptsToReview.map(({ eventId, atHm }) => (
        <View key={eventId}>
          <CbtiLabel>{`${atHm} 的提醒`}</CbtiLabel>
          <ChoiceChips
            options={VERDICTS}
            value={verdicts[eventId] ?? null}
            onChange={(verdict) => judge(eventId, verdict)}
          />
        </View>
      ))}
      <CbtiLabel>特殊的一晚</CbtiLabel>
      <ChoiceChips
        options={SPECIALS}
        value={form.special ?? "none"}
        onChange={(special) => answer({ special: special === "none" ? null : special })}
      />
      <View style={{ marginTop: 20, alignItems: "flex-start" }}>
        <TextLink label={isMore ? "收起选填" : "更多（选填）"} onPress={() => setMore(!isMore)} />
      </View>
      {isMore ? (
        <>
          {isKnown && !isDeviceNight ? (
            <>
              <CbtiLabel>上床后多久关灯</CbtiLabel>
              <ChoiceChips options={BUCKETS} value={form.preLights} onChange={(preLights) => answer({ preLights })} />
            </>
          ) : null}
          <CbtiLabel>白天小睡</CbtiLabel>
          <ChoiceChips options={NAPS} value={form.nap} onChange={(nap) => answer({ nap })} />
          <CbtiLabel>下午或晚上喝了咖啡或茶</CbtiLabel>
          <ChoiceChips
            options={DRINKS}
            value={asDrink(form.caffeine)}
            onChange={(drink) => answer({ caffeine: drink === "yes" })}
          />
          <CbtiLabel>喝了酒</CbtiLabel>
          <ChoiceChips
            options={DRINKS}
            value={asDrink(form.alcohol)}
            onChange={(drink) => answer({ alcohol: drink === "yes" })}
          />
        </>
      ) : null}
    </>
  );
}
