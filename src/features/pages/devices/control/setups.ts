import type { ComponentType } from "react";
import type { QelWifiCreds } from "@/features/nights/beds/provisioning/types";
import type { DeviceRef, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import type { PairingKind } from "./types";

/** Brings a device near by into the user's Wi-Fi, over Bluetooth. */
export interface WifiSetup {
  /** Tells each device as it is found. `mac` is what the account binds it under, where it tells that. */
  scan(onFound: (device: ScannedDevice) => void): Promise<ScannedDevice[]>;
  stopScan(): Promise<void>;
  /** Answers what the account binds the device under, null when it can't tell. Fails with a message for the user. */
  provision(device: ScannedDevice, wifi: QelWifiCreds, onStatus: (text: string) => void): Promise<string | null>;
}

/** Reads the code that is printed on a device. Stands above the sheet while it is `visible`. */
export type CodeScanner = ComponentType<{ visible: boolean; onClose: () => void; onScanned: (text: string) => void }>;

/** What a family of devices adds to the ways of adding one. */
export interface DeviceSetup {
  kinds: readonly PairingKind[];
  wifi?: WifiSetup;
  /** Takes a device into the user's account, for those that are read through it. Fails with a message for the user. */
  bind?(device: DeviceRef): Promise<void>;
  CodeScanner?: CodeScanner;
}

declare module "@/core/feature" {
  interface Feature {
    deviceSetups?: readonly DeviceSetup[];
  }
}

let setups: readonly DeviceSetup[] = [];

/** Takes in the set-ups of the features that bring devices, at the start of the app. */
export function registerDeviceSetups(more: readonly DeviceSetup[]): void {
  setups = [...setups, ...more];
}

export const getDeviceSetups = (): readonly DeviceSetup[] => setups;
const setupWith = (part: keyof DeviceSetup, kind: string) =>
  setups.find((setup) => setup[part] && setup.kinds.some((own) => own === kind));
export const wifiSetupOf = (kind: string): WifiSetup | undefined => setupWith("wifi", kind)?.wifi;
/** Binds a device to the account; nothing for a device that needs no account. */
export const bindDevice = async (device: DeviceRef): Promise<void> =>
  setupWith("bind", device.adapterId)?.bind?.(device);

const kindsWith = (part: "wifi" | "CodeScanner") => setups.filter((setup) => setup[part]).flatMap(({ kinds }) => kinds);
export const wifiKinds = (): PairingKind[] => kindsWith("wifi");
export const codeKinds = (): PairingKind[] => kindsWith("CodeScanner");
