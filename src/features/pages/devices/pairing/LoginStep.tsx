/*
 * Asks a guest to log in before pairing, and opens the login through the auth gate.
 */
import { StyleSheet, View } from "react-native";
import { useAuthGate } from "@/features/user/account/authGate";
import { AppText, Button, Colors, Spacing, Typography } from "@/ui";
import { LOGIN_FIRST } from "../control/login";
import { pairingStyles } from "./pieces";

/** In place of a set-up that a guest could only begin. */
export function LoginStep() {
  // Nothing navigates onward from here: the wizard swaps this card for the pairing step once
  // needsLogin is no longer set in its state.
  const { openLogin } = useAuthGate();
  return (
    <View style={styles.card}>
      <AppText style={styles.title}>{LOGIN_FIRST}</AppText>
      <AppText style={pairingStyles.hint}>这款设备的数据保存在你的账号里。登录后回到这里，就可以开始绑定。</AppText>
      <Button label="去登录" fullWidth onPress={openLogin} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  title: { ...Typography.styles.rowTitle, fontFamily: Typography.fontFamily.brand, color: Colors.text.primary },
});
