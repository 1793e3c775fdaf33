import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { Button, H5HubRow, H5SectionHeader, Spacing } from "@/ui";
import type { ControlProps } from "../control/types";
import { isSameDevice } from "../myDevices/deviceLink";
import { type PairingType, pairingTypes } from "./pairingKinds";
import { DeviceCards } from "./ScanSection";

/** More would push the types out of sight. */
const MOST_SAVED = 3;

interface RowsProps {
  title: string;
  types: readonly PairingType[];
  onChoose: (type: PairingType) => void;
}

function TypeRows({ title, types, onChoose }: RowsProps) {
  if (types.length === 0) return null;
  return (
    <View>
      <H5SectionHeader title={title} />
      {types.map((type) => (
        <H5HubRow
          key={type.adapterId}
          Icon={type.Icon}
          title={type.name}
          caption={type.caption}
          onPress={() => onChoose(type)}
        />
      ))}
    </View>
  );
}

/** The devices that the user has, to link one again, and below them the types that he can add. */
export function TypeStep({ state, actions, onChoose }: ControlProps & Pick<RowsProps, "onChoose">) {
  const [isWhole, setWhole] = useState(false);
  const { savedDevices, devices } = state;
  const types = pairingTypes();
  const placeOf = ({ adapterId }: ScannedDevice) => types.findIndex((type) => type.adapterId === adapterId);
  // What is worn loses its link most often. No scan has heard them: what stands for their signal is not to be read.
  const saved = savedDevices.map((device) => ({ ...device, rssi: undefined })).sort((a, b) => placeOf(a) - placeOf(b));
  return (
    <View>
      <DeviceCards
        title="已配对设备"
        devices={isWhole ? saved : saved.slice(0, MOST_SAVED)}
        onConnect={(device) => void actions.connectScannedDevice(device)}
      />
      {saved.length > MOST_SAVED && !isWhole ? (
        <Button
          label={`全部 ${saved.length} 台`}
          variant="ghost"
          size="sm"
          onPress={() => setWhole(true)}
          style={styles.more}
        />
      ) : null}
      <DeviceCards
        title="发现的设备"
        devices={devices.filter((device) => !savedDevices.some((other) => isSameDevice(other, device)))}
        onConnect={(device) => void actions.connectScannedDevice(device)}
      />
      <TypeRows title="穿戴设备" types={types.filter(({ isWorn }) => isWorn)} onChoose={onChoose} />
      <TypeRows title="床边设备" types={types.filter(({ isWorn }) => !isWorn)} onChoose={onChoose} />
    </View>
  );
}

const styles = StyleSheet.create({
  more: { marginTop: Spacing.sm },
});
