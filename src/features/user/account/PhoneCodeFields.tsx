import { ActivityIndicator, Pressable, StyleSheet, View } from "react-native";
import { AppText, AppTextInput, Colors, Radius, Spacing, Typography, useStackedLayout } from "@/ui";

interface Props {
  phone: string;
  code: string;
  onPhone: (text: string) => void;
  onCode: (text: string) => void;
  onRequestCode: () => void;
  editable: boolean;
  isRequesting: boolean;
  secondsLeft: number;
}

/** What is pasted or filled in comes with spaces, dashes and the country's number. */
const phoneOf = (text: string) =>
  text
    .normalize("NFKC")
    .replace(/\D/g, "")
    .replace(/^(?:00)?86(?=1\d{10})/, "")
    .slice(0, 11);

/** Phone number and code, as the login and the binding of a phone ask for them. */
export function PhoneCodeFields(props: Props) {
  const { phone, code, editable, isRequesting, secondsLeft } = props;
  const isStacked = useStackedLayout();
  const isWaiting = secondsLeft > 0 || !editable;
  const field = { placeholderTextColor: Colors.text.muted, returnKeyType: "done", editable } as const;
  return (
    <View style={styles.fields}>
      <AppTextInput
        {...field}
        aria-label="手机号"
        value={phone}
        onChangeText={(text) => props.onPhone(phoneOf(text))}
        placeholder="请输入手机号"
        inputMode="tel"
        keyboardType="phone-pad"
        autoComplete="tel"
        textContentType="telephoneNumber"
        maxLength={24}
        style={styles.input}
      />
      <View style={[styles.codeRow, isStacked && styles.stacked]}>
        <AppTextInput
          {...field}
          aria-label="验证码"
          value={code}
          onChangeText={props.onCode}
          placeholder="请输入验证码"
          inputMode="numeric"
          keyboardType="number-pad"
          autoComplete="one-time-code"
          textContentType="oneTimeCode"
          maxLength={6}
          style={[styles.input, !isStacked && styles.codeInput]}
        />
        <Pressable
          role="button"
          aria-label={secondsLeft > 0 ? `${secondsLeft}s` : "获取验证码"}
          aria-disabled={isWaiting || isRequesting}
          disabled={isWaiting || isRequesting}
          onPress={props.onRequestCode}
          style={({ pressed }) => [styles.codeButton, pressed && styles.pressed, isWaiting && styles.waiting]}
        >
          {isRequesting ? (
            <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
          ) : (
            <AppText style={styles.codeLabel}>{secondsLeft > 0 ? `${secondsLeft}s` : "获取验证码"}</AppText>
          )}
        </Pressable>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: Spacing.md },
  input: {
    ...Typography.styles.input,
    fontFamily: Typography.fontFamily.body,
    minHeight: 50,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderWidth: 1,
    borderColor: "rgba(255,255,255,0.10)",
    borderRadius: Radius.input,
    color: Colors.text.primary,
    backgroundColor: Colors.bg.deep,
  },
  codeRow: { flexDirection: "row", gap: Spacing.sm },
  stacked: { flexDirection: "column" },
  codeInput: { flex: 1, minWidth: 0 },
  codeButton: {
    minWidth: 112,
    minHeight: 50,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.primaryGlow,
  },
  pressed: { opacity: 0.7 },
  waiting: { opacity: 0.5 },
  codeLabel: {
    ...Typography.styles.secondaryAction,
    fontFamily: Typography.fontFamily.bodyMedium,
    color: Colors.brand.primaryLight,
  },
});
