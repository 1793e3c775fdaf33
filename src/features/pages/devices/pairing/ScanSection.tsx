/*
 * Shows the scan for one kind of device, with its progress, results, errors and empty state, and
 * exports the card list that other steps reuse. Devices from the control state are filtered by
 * adapter, cleared of signals that merely repeat a saved value, and then drawn as cards. Starting,
 * stopping and connecting all go through the actions.
 */
import { StyleSheet, View } from "react-native";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { SCAN_TIMEOUT_MS } from "@/features/nights/deviceCore/scan/scan";
import { ScannedDeviceCard } from "@/features/nights/deviceKit/ScannedDeviceCard";
import { AppText, Button, EmptyState, H5SectionHeader, Spacing } from "@/ui";
import type { ControlProps } from "../control/types";
import { ErrorBox, pairingStyles } from "./pieces";

const SCAN_SECONDS = Math.round(SCAN_TIMEOUT_MS / 1000);

/**
 * The elapsed time is capped, so a late tick never reads beyond the limit: 17 seconds against a
 * limit of 15 shows 15 / 15.
 */
const scanLine = (elapsed: number, count: number): string =>
  `扫描中 ${Math.min(elapsed, SCAN_SECONDS)} / ${SCAN_SECONDS} 秒 · 发现 ${count} 个`;

/** Saved devices come with a signal that nobody has heard. */
const withoutGuesses = (devices: readonly ScannedDevice[], saved: readonly ScannedDevice[]): ScannedDevice[] =>
  devices.map((device) => {
    const { adapterId, deviceId, rssi } = device;
    // Adapter, id and signal must all match. With -60 saved, a listed -60 is dropped, while -72
    // for the same device is kept as a real reading.
    const isGuess = saved.some(
      (other) => other.adapterId === adapterId && other.deviceId === deviceId && other.rssi === rssi,
    );
    // The signal is cleared on a copy, which leaves the device in the shared state unchanged.
    return isGuess ? { ...device, rssi: undefined } : device;
  });

interface ListProps {
  title: string;
  devices: readonly ScannedDevice[];
  onConnect: (device: ScannedDevice) => void;
}

export const DeviceCards = ({ title, devices, onConnect }: ListProps) =>
  devices.length > 0 ? (
    <View>
      <H5SectionHeader title={title} />
      <View style={styles.list}>
        {devices.map((device) => (
          <ScannedDeviceCard
            key={`${device.adapterId}:${device.deviceId}`}
            device={device}
            onConnect={() => onConnect(device)}
          />
        ))}
      </View>
    </View>
  ) : null;

interface Props extends ControlProps {
  adapterId: string;
  /** What to do before the scan; the scan's progress takes its place. */
  idle: string;
  start: string;
  found: string;
  nothing: { title: string; subtitle: string };
}

/**
 * Looks for devices of one kind. There is one button at a time, and whatever stands above the found ones keeps its height:
 * nothing moves under the finger.
 */
export function ScanSection({ state, actions, adapterId, idle, start, found, nothing }: Props) {
  const { scanning, scanElapsed, scanError } = state;
  const ofKind = state.devices.filter((device) => device.adapterId === adapterId);
  const devices = withoutGuesses(ofKind, state.savedDevices);
  const scan = () => void actions.startPairingScan(adapterId);
  // This decides where the start button stands once no scan runs. With devices it is above the
  // cards and an error box gets no retry; without them it is the retry of the error box or, if
  // there is no error, the action of the empty state.
  const hasFound = devices.length > 0;
  return (
    <View style={pairingStyles.step}>
      <View>
        <AppText aria-hidden={scanning} style={[pairingStyles.task, scanning && styles.covered]}>
          {idle}
        </AppText>
        {scanning ? (
          <AppText style={[pairingStyles.task, styles.progress]}>{scanLine(scanElapsed, devices.length)}</AppText>
        ) : null}
      </View>
      {scanning ? <Button label="停止扫描" variant="danger" onPress={actions.stopPairingScan} /> : null}
      {!scanning && hasFound ? <Button label={start} variant="secondary" onPress={scan} /> : null}
      <DeviceCards title={found} devices={devices} onConnect={(device) => void actions.connectScannedDevice(device)} />
      {scanError && !scanning ? <ErrorBox text={scanError} onRetry={hasFound ? undefined : scan} /> : null}
      {scanError || scanning || hasFound ? null : (
        <EmptyState icon="search" {...nothing} actionLabel={start} onAction={scan} />
      )}
    </View>
  );
}

/**
 * The idle text turns transparent during a scan but still takes up its space, and the progress
 * line lies over it. Removing it instead would shift the cards below.
 */
const styles = StyleSheet.create({
  list: { gap: Spacing.sm },
  covered: { opacity: 0 },
  progress: { ...StyleSheet.absoluteFill, fontVariant: ["tabular-nums"] },
});
