import { StyleSheet, View } from "react-native";
import { AppTextInput, Button, Colors, h5Styles, Spacing, useStackedLayout } from "@/ui";
import { phoneOf } from "./phoneOf";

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
        style={h5Styles.field}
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
          style={[h5Styles.field, !isStacked && styles.codeInput]}
        />
        <Button
          label={secondsLeft > 0 ? `${secondsLeft}s` : "获取验证码"}
          variant="secondary"
          size="sm"
          loading={isRequesting}
          disabled={isWaiting}
          onPress={props.onRequestCode}
          style={styles.codeButton}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: Spacing.md },
  codeRow: { flexDirection: "row", gap: Spacing.sm },
  stacked: { flexDirection: "column" },
  codeInput: { flex: 1 },
  codeButton: { minWidth: 112 },
});
