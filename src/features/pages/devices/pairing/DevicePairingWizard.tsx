/*
 * Leads through adding a device: the user picks a type, and the wizard shows the one step that
 * fits it. A guest whose login is needed sees the login step first; otherwise Bluetooth texts on
 * the type lead to the Bluetooth step, a radar pairing way to the radar step, and whatever remains
 * to the cloud step. The chosen type is local state, while scans and bindings run through the
 * shared actions.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { DeviceLinkStepBar } from "@/features/nights/deviceKit/DeviceLinkStepBar";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { AppText, h5Styles, Spacing, TextLink } from "@/ui";
import type { ControlProps } from "../control/types";
import { BluetoothStep } from "./BluetoothStep";
import { CloudStep } from "./CloudStep";
import { LoginStep } from "./LoginStep";
import type { PairingType } from "./pairingKinds";
import type { ShowField } from "./pieces";
import { RadarStep } from "./RadarStep";
import { TypeStep } from "./TypeStep";

interface Props extends ControlProps {
  /** A step begins at its top. */
  onNewStep?: () => void;
  /** Scrolls a focused field above the keyboard. */
  onEnsureFieldVisible?: ShowField;
}

/** Adding a device: its type, then the way that this type is paired. Once it is linked, the sheet shows it instead. */
export function DevicePairingWizard({ state, actions, onNewStep, onEnsureFieldVisible }: Props) {
  const [type, setType] = useState<PairingType | null>(null);

  // The scan starts with the choice itself, so the steps open with it already requested.
  function choose(chosen: PairingType) {
    setType(chosen);
    onNewStep?.();
    void actions.startPairingScan(chosen.adapterId);
  }
  // Both kinds of scan are stopped, whichever step was open, so that neither runs on behind the
  // type list.
  function chooseAgain() {
    setType(null);
    onNewStep?.();
    actions.stopPairingScan();
    actions.stopWifiDeviceScan();
  }

  const steps = [
    { key: "type", label: "选类型", done: type !== null, active: type === null },
    { key: "pair", label: "配对", done: false, active: type !== null },
    { key: "done", label: "完成", done: false, active: false },
  ];
  // These props are common to the pairing steps; each adds its type or adapter id.
  const step = { state, actions, onShow: onEnsureFieldVisible };
  return (
    <View style={styles.wizard}>
      <DeviceLinkStepBar steps={steps} />
      {type ? (
        <>
          <View style={styles.back}>
            <TextLink label="← 更换类型" onPress={chooseAgain} />
          </View>
          <AppText role="heading" style={h5Styles.longLead}>
            {(type.bluetooth ? "连接" : "绑定") + type.name}
          </AppText>
          {state.needsLogin ? (
            <LoginStep />
          ) : type.bluetooth ? (
            <BluetoothStep {...step} type={type} texts={type.bluetooth} />
          ) : kindOf(type.adapterId)?.pairing.way === "radar" ? (
            <RadarStep {...step} adapterId={type.adapterId} />
          ) : (
            <CloudStep {...step} type={type} />
          )}
        </>
      ) : (
        <TypeStep state={state} actions={actions} onChoose={choose} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  wizard: { gap: Spacing.md, paddingTop: Spacing.md },
  back: { flexDirection: "row", marginTop: Spacing.md },
});
