import { type ReactNode, useRef, useState } from "react";
import { StyleSheet, type TextInputProps, View } from "react-native";
import { wait } from "@/core/async";
import {
  AppText,
  AppTextInput,
  BorderWidth,
  Button,
  Colors,
  h5Styles,
  LiveText,
  Pressable,
  Radius,
  Spacing,
  type TextField,
  Typography,
} from "@/ui";

/** So long a keyboard takes to rise. */
const KEYBOARD_MS = 280;

/** Where a focused field stands in the window. */
export type ShowField = (field: { windowY: number; height: number }) => void;

interface FieldProps extends TextInputProps {
  /** Brings the field above the keyboard. */
  onShow?: ShowField;
}

export function PairingField({ onShow, style, ...input }: FieldProps) {
  const field = useRef<TextField>(null);
  async function reveal() {
    await wait(KEYBOARD_MS);
    field.current?.measureInWindow((_x, windowY, _width, height) => {
      if (height > 0) onShow?.({ windowY, height });
    });
  }
  return (
    <AppTextInput
      aria-label={input.placeholder}
      autoCorrect={false}
      {...input}
      ref={field}
      onFocus={() => void reveal()}
      style={[h5Styles.field, style]}
    />
  );
}

/** What went wrong, with the one way to go on where nothing else on screen offers it. */
export const ErrorBox = ({ text, onRetry }: { text: string; onRetry?: () => void }) => (
  <View style={styles.error}>
    <LiveText urgent style={styles.errorText}>
      {text}
    </LiveText>
    {onRetry ? <Button label="重试" size="sm" variant="secondary" onPress={onRetry} /> : null}
  </View>
);

export const OtherWays = ({ title }: { title: string }) => (
  <AppText role="heading" style={[h5Styles.cardTitle, styles.otherWays]}>
    {title}
  </AppText>
);

interface ToggleProps {
  label: string;
  isOpen: boolean;
  onPress: () => void;
}

export const ToggleLink = ({ label, isOpen, onPress }: ToggleProps) => (
  <Pressable
    role="button"
    aria-expanded={isOpen}
    onPress={onPress}
    style={({ pressed }) => [styles.toggle, pressed && h5Styles.pressed]}
  >
    <AppText style={h5Styles.sectionAction}>{label}</AppText>
  </Pressable>
);

/** A way for the few who need it, closed at first. */
export function Foldable({ open, close, children }: { open: string; close: string; children: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <ToggleLink label={isOpen ? close : open} isOpen={isOpen} onPress={() => setOpen(!isOpen)} />
      {isOpen ? children : null}
    </>
  );
}

interface EntryProps {
  hint: string;
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
  label: string;
  onSubmit: () => void;
  isBusy: boolean;
  disabled?: boolean;
  onShow?: ShowField;
}

/** An address or a number that is typed in by hand. */
export const NumberEntry = ({ hint, label, onSubmit, isBusy, disabled, onChange, ...field }: EntryProps) => (
  <View style={styles.entry}>
    <AppText style={pairingStyles.hint}>{hint}</AppText>
    <PairingField {...field} autoCapitalize="characters" onChangeText={onChange} />
    <Button label={label} variant="secondary" fullWidth loading={isBusy} disabled={disabled} onPress={onSubmit} />
  </View>
);

const { body } = Typography.fontFamily;

export const pairingStyles = StyleSheet.create({
  hint: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  /** What is to be done in this step. */
  task: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary },
  step: { gap: Spacing.md },
  /** One of several, which takes a frame when it is chosen. */
  choice: {
    marginHorizontal: -10,
    paddingHorizontal: 8,
    borderWidth: BorderWidth.emphasis,
    borderColor: "transparent",
    borderRadius: Radius.card,
  },
});

const styles = StyleSheet.create({
  error: {
    alignItems: "flex-start",
    gap: Spacing.sm,
    padding: 14,
    borderRadius: Radius.card,
    backgroundColor: "rgba(251,191,36,0.08)",
  },
  errorText: { ...Typography.styles.secondary, fontFamily: body, color: Colors.semantic.warning },
  otherWays: { marginTop: Spacing["2xl"] },
  toggle: { minHeight: 44, justifyContent: "center" },
  entry: { gap: Spacing.md },
});
