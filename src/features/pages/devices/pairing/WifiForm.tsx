/*
 * Collects the network name and password for a bed and hands the writing to onProvision. Both
 * values live in the control state; the form itself remembers only whether the network list is
 * open. Callers mount it anew for another bed or another opening of the sheet, which is what lets
 * that choice be made again.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Button, Colors, h5Styles, LiveText, Pressable, Spacing } from "@/ui";
import { ChevronDown } from "@/ui/lineIcons";
import type { ControlProps } from "../control/types";
import { PairingField, pairingStyles, type ShowField } from "./pieces";
import { WifiNetworkPickerModal } from "./WifiNetworkPickerModal";

interface Props extends ControlProps {
  label?: string;
  onProvision: () => void;
  onShow?: ShowField;
}

/** The home's Wi-Fi for the selected bed. Begins with the choice of the network where none is known yet. */
export function WifiForm({ state, actions, label = "写入 Wi‑Fi 并绑定", onProvision, onShow }: Props) {
  const { wifiSsid, wifiPassword, wifiProvisioning, wifiStatus } = state;
  // A name of mere spaces counts as none, which keeps the submit button disabled. This also guards
  // the password: going from "旧" to "家" empties it, while a first choice leaves what was already
  // typed.
  const hasName = wifiSsid.trim() !== "";
  // Read at mounting only, so a name that arrives or vanishes later neither closes nor opens the
  // list.
  const [isPicking, setPicking] = useState(!hasName);
  return (
    <View style={styles.form}>
      <AppText style={pairingStyles.hint}>只支持 2.4GHz，不要用 5G 或访客网络</AppText>
      <Pressable
        role="button"
        aria-label={hasName ? `Wi‑Fi，${wifiSsid}` : "选择家里的 Wi‑Fi"}
        disabled={wifiProvisioning}
        onPress={() => setPicking(true)}
        style={({ pressed }) => [h5Styles.field, styles.name, pressed && h5Styles.pressed]}
      >
        <AppText style={[h5Styles.hubTitle, styles.nameText, !hasName && styles.unknown]}>
          {wifiSsid || "选择家里的 Wi‑Fi"}
        </AppText>
        <ChevronDown size={16} color={Colors.text.muted} />
      </Pressable>
      <PairingField
        placeholder="Wi‑Fi 密码"
        value={wifiPassword}
        onChangeText={(password) => actions.set({ wifiPassword: password })}
        secureTextEntry
        autoCapitalize="none"
        editable={!wifiProvisioning}
        onShow={onShow}
      />
      <Button label={label} fullWidth loading={wifiProvisioning} disabled={!hasName} onPress={onProvision} />
      {wifiStatus ? <LiveText style={pairingStyles.hint}>{wifiStatus}</LiveText> : null}
      <WifiNetworkPickerModal
        visible={isPicking}
        selectedSsid={wifiSsid}
        onClose={() => setPicking(false)}
        onSelect={(ssid) => actions.set({ wifiSsid: ssid, ...(hasName && ssid !== wifiSsid && { wifiPassword: "" }) })}
      />
    </View>
  );
}

/**
 * The zero minimum width lets a long network name shrink within the row, so the arrow beside it
 * keeps its place.
 */
const styles = StyleSheet.create({
  form: { gap: Spacing.md },
  name: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  nameText: { flex: 1, minWidth: 0 },
  unknown: { color: Colors.text.muted },
});
