import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { Button, H5IconTile, H5SectionHeader, Spacing, useStackedLayout } from "@/ui";
import type { ControlProps } from "../control/types";
import { isSameDevice } from "../myDevices/deviceLink";
import { type PairingType, pairingTypes } from "./pairingKinds";
import { DeviceCards } from "./ScanSection";

/** More would push the types out of sight. */
const MOST_SAVED = 3;

interface TilesProps {
  title: string;
  types: readonly PairingType[];
  onChoose: (type: PairingType) => void;
}

function TypeTiles({ title, types, onChoose }: TilesProps) {
  const isStacked = useStackedLayout();
  if (types.length === 0) return null;
  return (
    <View>
      <H5SectionHeader title={title} />
      <View style={styles.grid}>
        {types.map((type) => (
          <H5IconTile
            key={type.adapterId}
            Icon={type.Icon}
            title={type.name}
            caption={type.caption}
            onPress={() => onChoose(type)}
            style={isStacked ? styles.row : styles.half}
          />
        ))}
      </View>
    </View>
  );
}

/** The devices that the user has, to link one again, and below them the types that he can add. */
export function TypeStep({ state, actions, onChoose }: ControlProps & Pick<TilesProps, "onChoose">) {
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
      <TypeTiles title="穿戴设备" types={types.filter(({ isWorn }) => isWorn)} onChoose={onChoose} />
      <TypeTiles title="床边设备" types={types.filter(({ isWorn }) => !isWorn)} onChoose={onChoose} />
    </View>
  );
}

const styles = StyleSheet.create({
  more: { marginTop: Spacing.sm },
  grid: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", rowGap: Spacing.md },
  half: { width: "48.5%" },
  row: { width: "100%" },
});
