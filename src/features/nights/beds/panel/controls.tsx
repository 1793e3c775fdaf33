/*
 * Draws the building blocks of the bed panel's tabs: captions, sections, a chip choice, a stepper,
 * a weekday row and a command button. The inputs keep no state of their own: each shows the value
 * it is given and hands a press to its callback, so nothing moves on screen until the caller
 * passes the new value back. Commands leave through CommandButton, which gives an action to the
 * panel's runner and reads the busy state from there.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import {
  AppText,
  Button,
  type ButtonProps,
  Colors,
  choiceState,
  H5ChipGroup,
  h5Styles,
  LiveText,
  Pressable,
  Radius,
  Spacing,
  StepButton,
  showToast,
  Typography,
} from "@/ui";
import { clampPressure, IB_WEEKDAY_LABELS } from "../qel/commandTables";
import type { Action, Panel } from "./types";

export const Hint = ({ text }: { text: string }) => <AppText style={styles.hint}>{text}</AppText>;

export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.section}>
    <AppText role="heading" style={h5Styles.cardTitle}>
      {title}
    </AppText>
    {children}
  </View>
);

/** What belongs to one tab, its button last. */
export const Controls = ({ children }: { children: ReactNode }) => <View style={styles.controls}>{children}</View>;

interface ChoiceProps<T extends number | string> {
  label?: string;
  options: readonly { value: T; label: string }[];
  /**
   * Wider than T, and compared as text, so the number 1 and the text "1" mark the same chip.
   */
  value: number | string;
  onChange: (value: T) => void;
}

/** A choice of one value among a few; none is marked when the bed tells another value. */
export function Choice<T extends number | string>({ label, options, value, onChange }: ChoiceProps<T>) {
  // The chip group deals in strings, so the pressed text is looked up among the options and the
  // option's own value is passed on: "1" comes back as the number 1. A text that no option has is
  // dropped.
  const choose = (text: string) => {
    const chosen = options.find((option) => String(option.value) === text);
    if (chosen) onChange(chosen.value);
  };
  return (
    <View role="group" aria-label={label} style={styles.choice}>
      {label ? <Hint text={label} /> : null}
      <H5ChipGroup
        options={options.map((option) => ({ value: String(option.value), label: option.label }))}
        value={String(value)}
        onChange={choose}
      />
    </View>
  );
}

interface StepperProps {
  /** What screen readers call the stepper, where several stand together. */
  label: string;
  /** The text above the stepper. */
  caption?: string;
  /** Not known yet: there is nothing to step from. */
  value: number | undefined;
  min: number;
  max: number;
  step: number;
  unit?: string;
  onChange: (value: number) => void;
  disabled: boolean;
}

export function Stepper({ label, caption, value, min, max, step, unit = "", onChange, disabled }: StepperProps) {
  const isFixed = disabled || value === undefined;
  // The sum is brought back into range and onto the grid before it is reported: 1550 with a step
  // of 50 gives 1600. The check for undefined stands here as well because move doesn't look at
  // isFixed.
  const move = (by: number) => value !== undefined && onChange(clampPressure(value + by, min, max, step));
  return (
    <View role="group" aria-label={label} style={styles.choice}>
      {caption ? <Hint text={caption} /> : null}
      <View style={styles.stepper}>
        <StepButton label="减少" isBack disabled={isFixed || value <= min} onStep={() => move(-step)} />
        <LiveText standing style={styles.value}>
          {value === undefined ? "--" : unit ? `${value} ${unit}` : String(value)}
        </LiveText>
        <StepButton label="增加" disabled={isFixed || value >= max} onStep={() => move(step)} />
      </View>
    </View>
  );
}

interface WeekdayProps {
  /** 1 for each chosen day, Sunday first. */
  days: readonly number[];
  disabled: boolean;
  onToggle: (day: number) => void;
}

export const WeekdayRow = ({ days, disabled, onToggle }: WeekdayProps) => (
  <View style={styles.days}>
    {IB_WEEKDAY_LABELS.map((label, day) => {
      // The index counts from Sunday, so [0, 1, 1, 1, 1, 1, 0] marks Monday to Friday. A missing
      // entry is not 1 and reads as not chosen.
      const isSelected = days[day] === 1;
      return (
        <Pressable
          key={label}
          role="button"
          aria-label={`周${label}`}
          {...choiceState(isSelected)}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={() => onToggle(day)}
          style={({ pressed }) => [
            styles.day,
            isSelected && h5Styles.chipSelected,
            pressed && h5Styles.pressed,
            disabled && styles.disabled,
          ]}
        >
          <AppText style={[h5Styles.chipLabel, isSelected && h5Styles.chipLabelSelected]}>{label}</AppText>
        </Pressable>
      );
    })}
  </View>
);

const NOT_KNOWN = "还不知道设备现在的设置，请先调好再保存";

interface CommandProps extends Pick<ButtonProps, "label" | "variant" | "style"> {
  panel: Panel;
  /**
   * Compared with the panel's busyKey to decide which button spins, so two buttons on one screen
   * need different keys.
   */
  busyKey: string;
  action: Action;
  done: string;
  /** False while the controls only show where they began: that is never sent. */
  isKnown?: boolean;
  /** What the user is told then. */
  notKnown?: string;
}

export function CommandButton(props: CommandProps) {
  const { panel, busyKey, action, done, isKnown = true, notKnown = NOT_KNOWN, ...look } = props;
  const press = () => {
    // Without a serial number the check for known values is passed over and the action runs: one
    // that sends through sendIotService then says that no bed is bound, which helps more than
    // advice to set the controls.
    if (panel.sn && !isKnown) showToast(notKnown);
    else void panel.runPanelCommand(busyKey, action, done);
  };
  // Only the button whose key is running spins, but a running command disables all command buttons
  // of the panel.
  return (
    <Button {...look} fullWidth loading={panel.busyKey === busyKey} disabled={panel.busyKey !== null} onPress={press} />
  );
}

/**
 * The days stand without a gap. Their border in the card's colour draws one, and a press on it
 * still counts for the day.
 */
const styles = StyleSheet.create({
  controls: { gap: Spacing.lg },
  section: { gap: Spacing.md },
  hint: { ...Typography.styles.secondary, color: Colors.text.muted },
  choice: { gap: Spacing.sm },
  stepper: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  value: {
    ...Typography.styles.sectionTitle,
    flex: 1,
    color: Colors.text.primary,
    fontVariant: ["tabular-nums"],
    textAlign: "center",
  },
  disabled: { opacity: 0.45 },
  /** The row reaches into the card's edge, or seven days would be too narrow for a finger. */
  days: { flexDirection: "row", marginHorizontal: -Spacing.sm },
  day: {
    flex: 1,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 2,
    borderColor: Colors.bg.card,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card3,
  },
});
