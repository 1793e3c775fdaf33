/*
 * Calls `onStep` once for a tap, and repeatedly while the button is held. A long press sets a flag
 * and letting go clears it; an effect turns that flag into one immediate step and then an
 * interval. Becoming disabled ends the interval too, so the caller sets the limit through
 * `disabled`.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet } from "react-native";
import { Minus, Plus } from "./lineIcons";
import { Pressable } from "./Pressable";
import { Colors, Radius } from "./theme";

const HELD_AFTER_MS = 350;
const REPEAT_MS = 130;

interface Props {
  label: string;
  isBack?: boolean;
  disabled?: boolean;
  onStep: () => void;
}

/** One end of a stepper. A tap is one step; held, it runs on. */
export function StepButton({ label, isBack, disabled = false, onStep }: Props) {
  const [isHeld, setHeld] = useState(false);
  // The interval outlives many renders. This makes each tick call the newest `onStep`; one
  // captured at the start, such as `setValue(value + 1)`, would set the same number again and
  // again.
  const step = useEffectEvent(onStep);
  const isRunning = isHeld && !disabled;
  // Held, the steps come at about 350, 480 and 610 ms. The effect depends on `isRunning` alone, so
  // the renders that a step causes don't restart the interval.
  useEffect(() => {
    if (!isRunning) return;
    step();
    const running = setInterval(() => step(), REPEAT_MS);
    return () => clearInterval(running);
  }, [isRunning]);
  const Icon = isBack ? Minus : Plus;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onStep}
      delayLongPress={HELD_AFTER_MS}
      onLongPress={() => setHeld(true)}
      onPressOut={() => setHeld(false)}
      style={({ pressed }) => [styles.button, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Icon size={18} color={Colors.text.primary} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card3,
  },
  pressed: { opacity: 0.7 },
  disabled: { opacity: 0.45 },
});
