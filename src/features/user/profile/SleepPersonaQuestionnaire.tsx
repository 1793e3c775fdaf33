/*
 * Shows the questionnaire about the user as a sheet of three steps, followed by a closing line
 * once the answers are kept. The answers live in one persona object in the main component;
 * StepQuestions shows the part for the current step and sends back patches that are merged into
 * it. Each opening starts again from the first step, with the finished answers of a known user or
 * with blank ones. Saving is left to onComplete, and the closing line appears unless that answers
 * false.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { hearNote } from "@/core/noteEar";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Button,
  Colors,
  h5Styles,
  Pressable,
  Radius,
  Spacing,
  Typography,
} from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import {
  AGE_RANGE_OPTIONS,
  BEDTIME_MOOD_OPTIONS,
  COMPANION_STYLE_OPTIONS,
  createEmptyPersona,
  GENDER_OPTIONS,
  getClosingLine,
  isPersonaComplete,
  MAIN_CONCERN_OPTIONS,
  type Option,
  PERSONALITY_OPTIONS,
} from "./personaOptions";
import { SLEEP_TYPE_OPTIONS, type SleepPersona } from "./types";

/**
 * The dots in the footer and the branches of StepQuestions are written out for three steps, so
 * they must change together with this number.
 */
const STEPS = 3;
const PRIVACY_HINT = "选保密也可以，Velmo不会问第二遍";

/**
 * T ties the options, the current value and the callback to the same set of answers, so an option
 * of another question does not compile.
 */
interface QuestionProps<T extends string> {
  title: string;
  hint?: string;
  options: readonly Option<T>[];
  value: T;
  onChange: (value: T) => void;
}

/**
 * Holds no state of its own: the chosen chip is the one whose value equals the value passed in.
 * Pressing the chosen chip again reports the same value, so an answer can be changed but not
 * cleared.
 */
function Question<T extends string>({ title, hint, options, value, onChange }: QuestionProps<T>) {
  return (
    <View style={styles.question}>
      <AppText style={styles.questionTitle}>{title}</AppText>
      {hint ? <AppText style={styles.hint}>{hint}</AppText> : null}
      <View role="radiogroup" aria-label={title} style={styles.chips}>
        {options.map((option) => {
          // Drives both the look and aria-checked, so that a screen reader and the eye are told
          // the same.
          const isSelected = option.value === value;
          return (
            <Pressable
              key={option.value}
              role="radio"
              aria-checked={isSelected}
              onPress={() => onChange(option.value)}
              style={({ pressed }) => [
                h5Styles.chip,
                styles.chip,
                option.isPrivate && styles.private,
                isSelected && h5Styles.chipSelected,
                pressed && h5Styles.pressed,
              ]}
            >
              <AppText style={[h5Styles.chipLabel, isSelected && h5Styles.chipLabelSelected]}>{option.label}</AppText>
              {option.hint ? <AppText style={styles.chipHint}>{option.hint}</AppText> : null}
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

/**
 * For the sleep type the stored value is also the text on show, so rewording an option changes
 * what is saved.
 */
const sleepTypes = SLEEP_TYPE_OPTIONS.map((value) => ({ value, label: value }));

/**
 * Any step other than 0 and 1 shows the last group of questions.
 */
function StepQuestions({
  step,
  persona,
  set,
}: {
  step: number;
  persona: SleepPersona;
  /**
   * Takes just the fields that changed; the parent spreads them over the present answers.
   */
  set: (patch: Partial<SleepPersona>) => void;
}) {
  // The name is stored as typed, spaces included, and is trimmed when the questionnaire is
  // completed.
  if (step === 0) {
    return (
      <>
        <View style={styles.question}>
          <AppText style={styles.questionTitle}>Velmo该怎么称呼你？</AppText>
          <AppTextInput
            aria-label="昵称"
            value={persona.nickname}
            onChangeText={(nickname) => set({ nickname })}
            placeholder="昵称"
            placeholderTextColor={Colors.text.muted}
            maxLength={12}
            returnKeyType="done"
            style={h5Styles.field}
          />
        </View>
        <Question
          title="你的睡眠，更像哪一种？"
          options={sleepTypes}
          value={persona.sleepType}
          onChange={(sleepType) => set({ sleepType })}
        />
      </>
    );
  }
  // Gender and age may be kept private. That is an answer with a value of its own, so these
  // questions do not hold up completion.
  if (step === 1) {
    return (
      <>
        <Question
          title="性别"
          hint={PRIVACY_HINT}
          options={GENDER_OPTIONS}
          value={persona.gender}
          onChange={(gender) => set({ gender })}
        />
        <Question
          title="年龄范围"
          hint={PRIVACY_HINT}
          options={AGE_RANGE_OPTIONS}
          value={persona.ageRange}
          onChange={(ageRange) => set({ ageRange })}
        />
        <Question
          title="你觉得自己偏哪种性格？"
          options={PERSONALITY_OPTIONS}
          value={persona.personalityTone}
          onChange={(personalityTone) => set({ personalityTone })}
        />
      </>
    );
  }
  return (
    <>
      <Question
        title="躺下后，最困扰你的是？"
        options={MAIN_CONCERN_OPTIONS}
        value={persona.mainConcern}
        onChange={(mainConcern) => set({ mainConcern })}
      />
      <Question
        title="睡前你通常是什么状态？"
        options={BEDTIME_MOOD_OPTIONS}
        value={persona.bedtimeMood}
        onChange={(bedtimeMood) => set({ bedtimeMood })}
      />
      <Question
        title="夜晚，你希望Velmo怎么陪你？"
        options={COMPANION_STYLE_OPTIONS}
        value={persona.companionStyle}
        onChange={(companionStyle) => set({ companionStyle })}
      />
    </>
  );
}

/**
 * onSkip and onClose are separate, because putting the questions off is something the owner may
 * want to remember, while closing is not. Here onSkip does not close the sheet; the owner has to
 * do that.
 */
interface Props {
  visible: boolean;
  initial: SleepPersona | null;
  onClose: () => void;
  onSkip: () => void;
  /** Answers false when they could not be kept. */
  onComplete: (persona: SleepPersona) => unknown;
}

export default function SleepPersonaQuestionnaire({ visible, initial, onClose, onSkip, onComplete }: Props) {
  const [step, setStep] = useState(0);
  // Null while questions are being asked. Any string, even an empty one, switches the sheet to the
  // closing view.
  const [closingLine, setClosingLine] = useState<string | null>(null);
  // The function itself is passed, so React calls it for the first state and not at every render.
  const [persona, setPersona] = useState(createEmptyPersona);
  /** The blank answers of this opening: as long as they are the ones on show, the user has touched nothing. */
  const [blank, setBlank] = useState<SleepPersona | null>(null);
  // Disables the button while saving, so a second press cannot send the answers twice.
  const [isSaving, setSaving] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the answers are taken over at each opening, not while it is open
  useEffect(() => {
    // Nothing is reset on hiding, so the sheet keeps its content while it goes away; the next
    // opening does the clearing.
    if (!visible) return;
    setStep(0);
    setClosingLine(null);
    const empty = createEmptyPersona();
    // The same empty object goes into persona and blank, because the check for an untouched form
    // compares identity and not content. Answers without completedAt, as after a skip, are not
    // taken over. When finished answers are taken over, persona differs from blank and the sheet
    // stays open for editing.
    setPersona(initial?.completedAt ? initial : empty);
    setBlank(empty);
  }, [visible]);

  // On a new phone a known user's answers may come after the question.
  const isKnown = Boolean(initial?.completedAt);
  // An effect event sees the latest persona, blank and onClose without making them dependencies,
  // so typing does not set off the effect below. Every edit makes a new persona object, so a user
  // who typed a letter and deleted it again counts as having begun and is not interrupted.
  const leaveKnownUser = useEffectEvent(() => {
    if (visible && persona === blank) onClose();
  });
  // Runs when finished answers turn up, for instance while the sheet is already open. On the first
  // mount blank is still null, so a user known from the start is not sent away.
  useEffect(() => {
    if (isKnown) leaveKnownUser();
  }, [isKnown]);

  // Serves the button on every step: it moves on until the last step, and there it completes and
  // saves.
  async function goOn() {
    // Velmo would call him by it.
    const isNewName = step === 0 && persona.nickname !== initial?.nickname;
    // When hearNote answers truthy for the name, the field is emptied and the step stays. A name
    // equal to the saved one is not handed over again, so a known user can pass with it.
    if (isNewName && hearNote(persona.nickname)) return setPersona({ ...persona, nickname: "" });
    if (step < STEPS - 1) return setStep(step + 1);
    if (!isPersonaComplete(persona)) return;
    // A copy is completed and the state is left alone, so after a failed save the form still shows
    // what the user entered. The same copy goes to onComplete and to the closing line.
    const completed = { ...persona, nickname: persona.nickname.trim(), completedAt: new Date().toISOString() };
    setSaving(true);
    // Compared with false on purpose: a handler that returns nothing counts as having kept the
    // answers.
    const isKept = (await onComplete(completed)) !== false;
    setSaving(false);
    // Otherwise the sheet stays on the last step with the answers in place and the button enabled,
    // ready for another try.
    if (isKept) setClosingLine(getClosingLine(completed));
  }

  // Comes after all the hooks, since React needs them to run in the same order at every render.
  if (closingLine !== null) {
    return (
      <AppSheet visible={visible} onClose={onClose} keyboardAvoiding maxHeight="88%">
        <View style={styles.done}>
          <VelmoAnimated expression="happy" size={88} />
          <AppText role="heading" style={styles.doneTitle}>
            记住了
          </AppText>
          <AppText style={styles.closingLine}>{closingLine}</AppText>
          <Button label="好的" onPress={onClose} style={styles.pill} />
        </View>
      </AppSheet>
    );
  }

  // The button is held back on the first step until the name has more than spaces in it. This is
  // the one question without a preset answer, so the later steps can be passed untouched.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      keyboardAvoiding
      maxHeight="88%"
      page={step}
      visual={<VelmoAnimated expression="peeking" size={56} />}
      title="我想更懂你一点点"
      subtitle={`约 3 分钟 · 第 ${step + 1} / ${STEPS} 步`}
      footer={
        <View>
          <View style={styles.dots} aria-hidden>
            {[0, 1, 2].map((dot) => (
              <View key={dot} style={[styles.dot, dot === step && styles.currentDot]} />
            ))}
          </View>
          <View style={styles.actions}>
            <Pressable role="button" onPress={onSkip} style={styles.later}>
              <AppText style={styles.laterLabel}>稍后再说</AppText>
            </Pressable>
            <Button
              label={step < STEPS - 1 ? "下一步" : "完成"}
              onPress={goOn}
              disabled={isSaving || (step === 0 && !persona.nickname.trim())}
              style={styles.pill}
            />
          </View>
        </View>
      }
    >
      <StepQuestions step={step} persona={persona} set={(patch) => setPersona({ ...persona, ...patch })} />
    </AppSheet>
  );
}

const { body, brandBold } = Typography.fontFamily;
/**
 * The chip styles here are laid over the shared h5Styles, and later entries in a style list win.
 * The selected and pressed looks therefore come last in Question, above the dashed private one.
 */
const styles = StyleSheet.create({
  question: { marginBottom: Spacing["2xl"], gap: Spacing.sm },
  questionTitle: { ...h5Styles.cardTitle },
  hint: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
  chips: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  /** A hint stands below the label. */
  chip: { flexDirection: "column", alignItems: "flex-start", gap: 2, paddingVertical: 9 },
  private: { borderStyle: "dashed", opacity: 0.85 },
  chipHint: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
  dots: { flexDirection: "row", alignSelf: "center", gap: 6, marginBottom: Spacing.md },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: Colors.bg.card3 },
  currentDot: { width: 18, backgroundColor: Colors.brand.primary },
  actions: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: Spacing.md },
  later: { minHeight: 44, justifyContent: "center", paddingHorizontal: Spacing.sm },
  laterLabel: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  pill: { minWidth: 120, paddingHorizontal: Spacing["2xl"], borderRadius: Radius.pill },
  done: { alignItems: "center", gap: Spacing.lg, paddingVertical: Spacing.xl },
  doneTitle: { ...Typography.styles.screenTitle, fontFamily: brandBold, color: Colors.text.primary },
  closingLine: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary, textAlign: "center" },
});
