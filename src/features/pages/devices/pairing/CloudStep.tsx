/*
 * Pairs a device that reaches the app through the cloud. Kinds listed in wifiKinds first get a
 * part that scans for nearby beds, lets the user select one and writes a Wi-Fi to it. Below stand
 * the devices already bound to the account, then the ways to bind by a scanned code or a typed
 * number. The parts share the control state, so a binding or a Wi-Fi set-up in one part also locks
 * buttons in the other.
 */
import { StyleSheet, View } from "react-native";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { AppText, Borders, BusyRow, Button, H5SectionHeader, h5Styles, Pressable, Spacing } from "@/ui";
import type { ControlProps } from "../control/types";
import { accountWayOf } from "./accountWays";
import type { PairingType } from "./pairingKinds";
import { ErrorBox, NumberEntry, OtherWays, pairingStyles, type ShowField } from "./pieces";
import { DeviceCards } from "./ScanSection";
import { WifiForm } from "./WifiForm";

interface Props extends ControlProps {
  type: PairingType;
  onShow?: ShowField;
}

interface FoundProps {
  device: ScannedDevice;
  isSelected: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** A bed that waits for a Wi-Fi. */
function WaitingBed({ device, isSelected, disabled, onPress }: FoundProps) {
  // The signal is compared with undefined, so that a reading of 0 would still be shown. Empty
  // facts are filtered out before joining: a bed with a name, no mac and -60 reads "name · -60
  // dBm", without a stray separator.
  const facts = [
    getAdapter(device.adapterId)?.name ?? "云端设备",
    device.mac,
    device.rssi === undefined ? "" : `${device.rssi} dBm`,
  ];
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      aria-label={device.name}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        h5Styles.hubRow,
        pairingStyles.choice,
        isSelected && Borders.selected,
        pressed && h5Styles.pressed,
      ]}
    >
      <View style={h5Styles.hubTexts}>
        <AppText style={h5Styles.hubTitle}>{device.name}</AppText>
        <AppText style={h5Styles.hubCaption}>{facts.filter(Boolean).join(" · ")}</AppText>
      </View>
    </Pressable>
  );
}

/** Brings a bed into the home's Wi-Fi, and with that to the account. */
function Provisioning({ state, actions, type, onShow }: Props) {
  const { wifiScanning, wifiProvisioning, bindingIot, wifiDevices, wifiSelected } = state;
  // Either task blocks starting and stopping the scan. The rows of beds lock only during
  // provisioning, when a change of selection would no longer match the bed being written to. The
  // form below is keyed by the selected bed, so another bed gets a newly mounted form that decides
  // again whether to ask for a network.
  const isBusy = wifiProvisioning || bindingIot;
  return (
    <>
      <AppText style={pairingStyles.task}>{accountWayOf(type.adapterId).joining}</AppText>
      {wifiScanning ? (
        <Button label="停止扫描" variant="danger" fullWidth disabled={isBusy} onPress={actions.stopWifiDeviceScan} />
      ) : (
        <Button
          label="扫描附近设备"
          variant={wifiDevices.length > 0 ? "secondary" : "primary"}
          fullWidth
          disabled={isBusy}
          onPress={() => void actions.startWifiDeviceScan(type.adapterId)}
        />
      )}
      {wifiDevices.length > 0 ? (
        <View role="radiogroup">
          <H5SectionHeader title="附近可配网设备" />
          <View style={styles.list}>
            {wifiDevices.map((device) => (
              <WaitingBed
                key={device.deviceId}
                device={device}
                isSelected={device.deviceId === wifiSelected?.deviceId}
                disabled={wifiProvisioning}
                onPress={() => actions.selectWifiDevice(device)}
              />
            ))}
          </View>
        </View>
      ) : null}
      {wifiScanning ? <BusyRow text="正在搜索蓝牙广播…" /> : null}
      {wifiSelected ? (
        <WifiForm
          key={wifiSelected.deviceId}
          state={state}
          actions={actions}
          onProvision={() => void actions.provisionWifi(type.adapterId)}
          onShow={onShow}
        />
      ) : null}
    </>
  );
}

export function CloudStep(props: Props) {
  // The props are also kept whole, because Provisioning takes the same set.
  const { state, actions, type, onShow } = props;
  const { adapterId, name } = type;
  // Here the scanning flag stands for loading the bound devices. The wizard has already started
  // that when the type was chosen, so this step offers a start only as the retry after an error,
  // and hides an old error while a new attempt runs.
  const { scanning, scanError, bindingIot, wifiProvisioning } = state;
  // The hint and placeholder of the number field depend on the adapter, as does the joining text
  // above.
  const { hint, placeholder } = accountWayOf(adapterId);
  // This locks the code button. The number entry gets the two flags apart, since bindingIot is its
  // own work and shows as busy, while provisioning merely disables it.
  const isBusy = bindingIot || wifiProvisioning;
  return (
    <View style={pairingStyles.step}>
      {state.wifiKinds.includes(adapterId) ? <Provisioning {...props} /> : null}
      <DeviceCards
        title={`已绑定的${name}`}
        devices={state.devices.filter((device) => device.adapterId === adapterId)}
        onConnect={(device) => void actions.connectScannedDevice(device)}
      />
      {scanning ? <BusyRow text="正在加载已绑定设备…" /> : null}
      {scanError && !scanning ? (
        <ErrorBox text={scanError} onRetry={() => void actions.startPairingScan(adapterId)} />
      ) : null}
      <OtherWays title="设备已在网上？直接绑账号" />
      {state.codeKinds.includes(adapterId) ? (
        <Button
          label="扫描机身二维码"
          variant="secondary"
          fullWidth
          disabled={isBusy}
          onPress={() => actions.scanCode(adapterId)}
        />
      ) : null}
      <NumberEntry
        hint={hint}
        placeholder={placeholder}
        value={state.iotSnInput}
        onChange={(iotSnInput) => actions.set({ iotSnInput })}
        label="绑定到当前账号"
        onSubmit={() => void actions.bindIotBySn(adapterId)}
        isBusy={bindingIot}
        disabled={wifiProvisioning}
        onShow={onShow}
      />
      {bindingIot ? <BusyRow text="正在绑定…" /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: Spacing.sm },
});
