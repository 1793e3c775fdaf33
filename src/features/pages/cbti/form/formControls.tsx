/*
 * The form controls shared by the diary's parts: chips, steppers for a time and a count, a check
 * row, and the notices, labels and texts around them. They are controlled, so the parent holds
 * each value and a press only reports the next one through a callback. Null stands for unanswered
 * and looks different from any answer, 0 included. Times are "HH:MM" text throughout, which lets
 * bounds be compared as strings.
 */
import type { ReactNode } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import { addMinutesHm } from "@/features/user/planMode/planClock";
import { AppText, Colors, Figure, H5ChipGroup, H5Lead, LiveText, Pressable, StepButton } from "@/ui";
import { Check } from "@/ui/lineIcons";
import { cbtiFormStyles as styles } from "./formStyles";

interface ChoiceProps<T extends string | number> {
  /**
   * Values must stay distinct as text: 1 and "1" in one list could not be told apart.
   */
  options: readonly { value: T; label: string }[];
  value: T | null;
  onChange: (value: T) => void;
  style?: StyleProp<ViewStyle>;
}

export function ChoiceChips<T extends string | number>({ options, value, onChange, style }: ChoiceProps<T>) {
  // The chip group deals in strings; looking up the option gives the caller back its value in the
  // original type.
  const find = (text: string) => options.find((option) => String(option.value) === text);
  // Searches the options instead of testing truthiness, so 0 counts as chosen while null and
  // unknown values don't.
  const chosen = options.some((option) => option.value === value) ? String(value) : "";
  return (
    <View style={style}>
      <H5ChipGroup
        options={options.map((option) => ({ value: String(option.value), label: option.label }))}
        value={chosen}
        onChange={(text) => {
          const option = find(text);
          if (option) onChange(option.value);
        }}
      />
    </View>
  );
}

/**
 * Checks the shape only, not the range of hours and minutes.
 */
const isHm = (text: string) => /^\d{2}:\d{2}$/.test(text);

interface HmStepperProps {
  value: string | null;
  onChange: (value: string) => void;
  /** In minutes. */
  step?: number;
  placeholder?: string;
  /**
   * Bounds work only as a pair; with one missing, every step is allowed. `min` must not be later
   * than `max`, as the range lies within one day.
   */
  min?: string;
  max?: string;
  /** For a page where nothing else is asked. */
  isLarge?: boolean;
}

/** A time in steps. An empty one begins at its placeholder, which a tap takes as it stands. */
export function HmStepper({ value, onChange, step = 15, placeholder = "未填", min, max, isLarge }: HmStepperProps) {
  function move(minutes: number) {
    // The first step from an empty field moves off the placeholder: 23:00 becomes 22:45 or 23:15.
    // The default placeholder is a word, not a time, so 23:00 takes its place.
    const base = value ?? placeholder;
    const next = addMinutesHm(isHm(base) ? base : "23:00", minutes);
    // A step beyond the bounds is dropped, not cut short: from 09:55 with a maximum of 10:00, a
    // step of 15 leaves the time as it is.
    if (!min || !max || (next >= min && next <= max)) onChange(next);
  }
  // Only a placeholder that is itself a time can be accepted with a tap; otherwise the middle is
  // plain text.
  const isOffer = value === null && isHm(placeholder);
  return (
    <View style={styles.stepper}>
      <StepButton label="提前" isBack onStep={() => move(-step)} />
      {isOffer ? (
        <Pressable
          role="button"
          aria-label={`未填，就是 ${placeholder}`}
          onPress={() => onChange(placeholder)}
          style={({ pressed }) => [styles.stepValue, styles.stepOffer, pressed && { opacity: 0.7 }]}
        >
          <AppText style={styles.stepOfferText}>{placeholder}</AppText>
          <AppText style={styles.stepOfferNote}>未填</AppText>
        </Pressable>
      ) : (
        <View style={styles.stepValue}>
          <LiveText standing style={[styles.stepText, isLarge && styles.stepLarge, value === null && styles.stepUnset]}>
            {value ?? placeholder}
          </LiveText>
        </View>
      )}
      <StepButton label="推后" onStep={() => move(step)} />
    </View>
  );
}

interface CountStepperProps {
  value: number | null;
  onChange: (value: number) => void;
  max?: number;
}

/**
 * Null counts as 0, so the first press gives 0 or 1. Unlike HmStepper, the result is clamped and
 * reported even when it equals the current value. No press leads back to null.
 */
export function CountStepper({ value, onChange, max = 20 }: CountStepperProps) {
  return (
    <View style={styles.stepper}>
      <StepButton label="减少" isBack onStep={() => onChange(Math.max(0, (value ?? 0) - 1))} />
      <View style={styles.stepValue}>
        <LiveText standing style={[styles.stepText, value === null && styles.stepUnset]}>
          {value === null ? "未填" : `${value} 次`}
        </LiveText>
      </View>
      <StepButton label="增加" onStep={() => onChange(Math.min(max, (value ?? 0) + 1))} />
    </View>
  );
}

interface CheckRowProps {
  checked: boolean;
  onToggle: () => void;
  label: string;
  detail?: string;
}

/**
 * The whole row is the touch target and carries the checkbox role, so the box inside is only a
 * picture of `checked`.
 */
export function CheckRow({ checked, onToggle, label, detail }: CheckRowProps) {
  return (
    <Pressable role="checkbox" aria-checked={checked} aria-label={label} onPress={onToggle} style={styles.checkRow}>
      <View style={[styles.checkBox, checked && styles.checkBoxOn]}>
        {checked ? <Check size={15} strokeWidth={2.5} color={Colors.text.onPrimary} /> : null}
      </View>
      <View style={styles.checkTexts}>
        <AppText style={styles.paragraph}>{label}</AppText>
        {detail ? <AppText style={styles.hint}>{detail}</AppText> : null}
      </View>
    </Pressable>
  );
}

/**
 * The keys also define which tones CbtiNotice accepts.
 */
const TONES = { info: Colors.brand.primaryLight, warn: Colors.semantic.warning, danger: Colors.semantic.error };

export function CbtiNotice({ children, tone = "info" }: { children: ReactNode; tone?: keyof typeof TONES }) {
  // Appending "55" gives the border about a third of full opacity, so each tone must be a
  // six-digit hex colour.
  const color = TONES[tone];
  return (
    <View role={tone === "danger" ? "alert" : undefined} style={[styles.notice, { borderColor: `${color}55` }]}>
      <AppText style={[styles.noticeText, { color }]}>{children}</AppText>
    </View>
  );
}

interface LabelProps {
  children: ReactNode;
  hint?: string;
  /** The question must be answered, and isn't yet. */
  isOpen?: boolean;
}

/**
 * The mark and the hint are independent: a guessed value can carry a hint with nothing left open.
 */
export function CbtiLabel({ children, hint, isOpen }: LabelProps) {
  return (
    <View style={styles.labelBlock}>
      <View style={styles.labelRow}>
        <AppText role="heading" style={styles.label}>
          {children}
        </AppText>
        {isOpen ? <Figure label="还没回答" style={styles.openDot} /> : null}
      </View>
      {hint ? <AppText style={styles.hint}>{hint}</AppText> : null}
    </View>
  );
}

/**
 * The muted style comes last so that it wins over the paragraph's own.
 */
export const CbtiParagraph = ({ children, muted }: { children: ReactNode; muted?: boolean }) => (
  <AppText style={[styles.paragraph, muted && styles.muted]}>{children}</AppText>
);

/**
 * The lazy group stops at the first "。", and the `s` flag lets the text run over line breaks.
 * Something must follow that stop, so a single sentence doesn't match.
 */
const FIRST_SENTENCE = /^(.+?。)(.+)$/s;

/** A text whose first sentence says what it comes to. */
export function CbtiLead({ children }: { children: string }) {
  // "睡得不错。今晚照旧。" splits after the first stop. Without a match the whole text becomes the lead and
  // no paragraph follows.
  const [, first = children, rest] = FIRST_SENTENCE.exec(children) ?? [];
  return (
    <View style={styles.lead}>
      <H5Lead>{first}</H5Lead>
      {rest ? <CbtiParagraph>{rest}</CbtiParagraph> : null}
    </View>
  );
}
