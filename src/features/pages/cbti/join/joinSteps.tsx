/*
 * Draws the bodies of the steps a user passes through when joining the plan. The steps hold no
 * state of their own: those that ask something take the current answers out of the flow and hand
 * back a patch through its set, after which the new answers come down again as props. Moving to
 * another step is left to whoever renders them, so a step can be redrawn or left and entered again
 * without losing an answer. The remaining steps only show text.
 */
import { View } from "react-native";
import { ARCHIVE_OPT_IN_TEXT, CONSENT_ITEMS, CRISIS_COPY } from "@/features/mind/cbti/copy/longTexts";
import {
  DURATION_OPTIONS,
  FREQUENCY_OPTIONS,
  SAFETY_QUESTIONS,
  SAFETY_RESULT_COPY,
  SELF_HARM_OPTION,
} from "@/features/mind/cbti/copy/options";
import { WAKE_ANCHOR_MAX, WAKE_ANCHOR_MIN } from "@/features/user/planMode/planEntryRules";
import { AppText, Spacing } from "@/ui";
import { CbtiLabel, CbtiLead, CbtiNotice, CbtiParagraph, CheckRow, ChoiceChips, HmStepper } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { answerSafety, flaggedItems } from "./joinRules";
import type { JoinFlow } from "./useJoinFlow";

/**
 * The chips work with words while the answers are held as booleans. toWord translates on the way
 * in, the comparison with "yes" on the way out, so these values must stay exactly "no" and "yes".
 */
const NO_YES = [
  { value: "no", label: "否" },
  { value: "yes", label: "是" },
] as const;
const IS_ADULT = [
  { value: "yes", label: "满了" },
  { value: "no", label: "还没有" },
] as const;
/**
 * Keeps "not answered yet" apart from "no": null and undefined both give null, which matches
 * neither chip, while false gives "no".
 */
const toWord = (isSo: boolean | null | undefined) => (isSo == null ? null : isSo ? "yes" : "no");
const spaced = { gap: Spacing.md };
/** A label keeps its distance from what stands above it; here that is only the title. */
const startsWithLabel = { marginTop: -Spacing.lg };

interface Props {
  flow: JoinFlow;
}

export const LoginStep = () => (
  <CbtiLead>计划和日记保存在你的账号里。登录后，从首页或设置里的“6 周睡眠节律计划”继续。</CbtiLead>
);

/**
 * A question counts as open while its answer is null, so a false for the age is an answer like any
 * other. Each patch names one field, and set leaves the other two as they are.
 */
export function IntakeStep({ flow: { answers, set } }: Props) {
  const { isAdult, frequency, duration } = answers;
  return (
    <View style={startsWithLabel}>
      <CbtiLabel isOpen={isAdult === null}>你满 18 岁了吗？</CbtiLabel>
      <ChoiceChips options={IS_ADULT} value={toWord(isAdult)} onChange={(word) => set({ isAdult: word === "yes" })} />
      <CbtiLabel isOpen={frequency === null}>最近一个月，每周有几晚很难入睡、夜里醒来难再睡或醒得太早？</CbtiLabel>
      <ChoiceChips options={FREQUENCY_OPTIONS} value={frequency} onChange={(value) => set({ frequency: value })} />
      <CbtiLabel isOpen={duration === null}>这种情况持续多久了？</CbtiLabel>
      <ChoiceChips options={DURATION_OPTIONS} value={duration} onChange={(value) => set({ duration: value })} />
    </View>
  );
}

/**
 * Unlike the intake answers, those given here start as undefined. Each goes through answerSafety
 * with the whole of the answers, because set replaces the safety object in one piece: what
 * answerSafety returns must still hold the answers to the other questions. The self-harm row hangs
 * below the low mood question and shows only while that one is answered with yes; an undefined
 * self_harm reads as unticked, and the first tap makes it true.
 */
export function SafetyStep({ flow: { answers, set } }: Props) {
  const { safety } = answers;
  return (
    <>
      <CbtiParagraph muted>这几项会决定用哪种方式进行，只用于这个计划。</CbtiParagraph>
      {SAFETY_QUESTIONS.map(({ key, text }) => (
        <View key={key}>
          <CbtiLabel isOpen={safety[key] === undefined}>{text}</CbtiLabel>
          <ChoiceChips
            options={NO_YES}
            value={toWord(safety[key])}
            onChange={(word) => set({ safety: answerSafety(answers, key, word === "yes") })}
          />
          {key === "low_mood" && safety.low_mood ? (
            <CheckRow
              checked={safety.self_harm === true}
              onToggle={() => set({ safety: answerSafety(answers, "self_harm", !safety.self_harm) })}
              label={SELF_HARM_OPTION}
            />
          ) : null}
        </View>
      ))}
    </>
  );
}

export function SafetyResultStep({ flow: { answers } }: Props) {
  // The flagged keys are used twice: low_mood decides on the crisis notice, and each key looks up
  // its advice. Two keys with one text yield a single notice. The Set keeps the order of first
  // appearance, and it also keeps the texts unique, which they must be as React keys.
  const flagged = flaggedItems(answers);
  // Several answers may lead to the same advice.
  const advice = [...new Set(flagged.map((key) => SAFETY_RESULT_COPY[key]))];
  return (
    <View style={spaced}>
      {/* The question names thoughts of self-harm, too: a yes alone may have meant them. */}
      {flagged.includes("low_mood") ? <CbtiNotice tone="danger">{CRISIS_COPY}</CbtiNotice> : null}
      {advice.map((text) => (
        <CbtiNotice key={text} tone="warn">
          {text}
        </CbtiNotice>
      ))}
      <CbtiParagraph muted>温和方式只守起床时间、困了再上床，不压缩在床时间。</CbtiParagraph>
    </View>
  );
}

/**
 * The device row below the consents depends on the devices chosen at the moment, so it can come
 * and go while the user changes that choice.
 */
export function ConsentStep({ flow: { answers, set, devices } }: Props) {
  const { consents, archiveOptIn } = answers;
  // A consent is held as the moment it was ticked, not as true. Unticking stores undefined under
  // the key instead of removing it, which is why the rows test for undefined; ticking again
  // records a new time.
  const toggle = (key: string) =>
    set({ consents: { ...consents, [key]: consents[key] ? undefined : new Date().toISOString() } });
  return (
    <>
      {CONSENT_ITEMS.map(({ key, text }) => (
        <CheckRow key={key} checked={consents[key] !== undefined} onToggle={() => toggle(key)} label={text} />
      ))}
      {devices.isWatched ? (
        <CheckRow
          checked={archiveOptIn}
          onToggle={() => set({ archiveOptIn: !archiveOptIn })}
          label={ARCHIVE_OPT_IN_TEXT}
        />
      ) : null}
    </>
  );
}

export function AnchorStep({ flow: { answers, set, knowsWakeTimes } }: Props) {
  // Only the wording of the hint depends on knowsWakeTimes. The time itself already stands in the
  // answers when this step opens.
  const origin = knowsWakeTimes ? "默认取近 7 天最常见的醒来时间。" : "选一个平时也起得来的时间。";
  return (
    <View style={spaced}>
      <CbtiParagraph>6 周内每天包括周末都在这个时间起床。</CbtiParagraph>
      <HmStepper
        isLarge
        value={answers.wakeAnchor}
        onChange={(wakeAnchor) => set({ wakeAnchor })}
        min={WAKE_ANCHOR_MIN}
        max={WAKE_ANCHOR_MAX}
      />
      <AppText
        style={[cbtiFormStyles.hint, { textAlign: "center" }]}
      >{`可选 ${WAKE_ANCHOR_MIN}–${WAKE_ANCHOR_MAX}，${origin}`}</AppText>
    </View>
  );
}

export const CrisisStep = () => <CbtiNotice tone="danger">{CRISIS_COPY}</CbtiNotice>;

/**
 * Has one text for each reason a refusal can carry. A new reason needs its text here, or the
 * lookup in RefusedStep finds nothing to show.
 */
const REFUSALS = {
  age: "这个计划面向成年人。Velmo还会继续陪你，照常用原来的建议就好。",
  frequency: "每周睡不好不到 3 晚，暂时不需要这么强的计划。Velmo会继续用原来的方式陪你。",
  server: "这个计划现在不适合你的情况。Velmo会继续用原来的方式陪你。",
};
export const RefusedStep = ({ flow: { refusal } }: Props) => <CbtiLead>{REFUSALS[refusal]}</CbtiLead>;
