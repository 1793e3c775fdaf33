import type { InstantMeasureKind, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import type { PanelActions, PanelInputs, PanelState } from "@/features/nights/deviceKit/familyPanels";
import type { DeviceHubTab, TrendChart } from "@/features/nights/deviceKit/types";
import type { DeviceRef } from "@/features/nights/devices/types";

/** What the sheet is opened for: a saved device, a new one, or whatever was used last. */
export type DeviceControlIntent =
  | { mode: "auto" }
  | { mode: "scan" /** What somebody has found just now. */; found?: readonly ScannedDevice[] }
  | ({ mode: "device" /** When it was asked for. */; requestId: number } & DeviceRef);

/** The kind of device that is being added, by its adapter's id. */
export type PairingKind = string;

export type ControlTab = DeviceHubTab;
export type { TrendChart };

/** What the screens set by themselves, with `actions.set`: it has no consequence beyond what is drawn. */
export interface ControlInputs extends PanelInputs {
  activeTab: ControlTab;
  measureSheetVisible: boolean;
  radarMacInput: string;
  pillowMacInput: string;
  /** A serial number, or a thin mattress's Wi-Fi address. */
  iotSnInput: string;
  wifiSsid: string;
  wifiPassword: string;
  /** The open bed is to get another Wi-Fi. */
  wifiFormVisible: boolean;
}

/**
 * All that the control sheet shows, another record after each change. Screens draw from it alone and ask no store: what
 * they read elsewhere while drawing may be kept from an earlier drawing.
 */
export interface ControlState extends Readonly<ControlInputs>, PanelState {
  /** A device is open: its layout shows instead of the wizard. */
  readonly connected: boolean;
  /** Null while the open device isn't in the user's list. */
  readonly isPrimarySleepDevice: boolean | null;

  /** The label of the measurement that runs. */
  readonly measuring: string | null;
  /** What the last measurement of this opening said; stays until the next one begins. */
  readonly measureResult: string | null;

  /** The device that is being linked at the user's wish: an overlay hides the rest. */
  readonly connectingName: string | null;
  /** The asked-for device is being opened. */
  readonly restoring: boolean;

  /** The user's devices, for "已配对设备" above the types. */
  readonly savedDevices: readonly ScannedDevice[];
  /** The saved ones with what the scan has found. */
  readonly devices: readonly ScannedDevice[];
  readonly scanning: boolean;
  /** Whole seconds. */
  readonly scanElapsed: number;
  readonly scanError: string | null;
  /** The chosen type is read through the account, and the user is a guest. */
  readonly needsLogin: boolean;
  readonly bindingRadar: boolean;
  readonly bindingPillow: boolean;
  readonly bindingIot: boolean;

  /** The kinds that this build can bring into a Wi-Fi; the others are only bound by their number. */
  readonly wifiKinds: readonly PairingKind[];
  /** The kinds whose printed code this build can scan. */
  readonly codeKinds: readonly PairingKind[];
  /** The kind whose code is being scanned. */
  readonly codeKind: PairingKind | null;
  readonly wifiScanning: boolean;
  readonly wifiProvisioning: boolean;
  readonly wifiDevices: readonly ScannedDevice[];
  readonly wifiSelected: ScannedDevice | null;
  readonly wifiStatus: string | null;
}

/** None of them fails: what goes wrong is told by the sheet itself. */
export interface ControlActions extends PanelActions {
  set(inputs: Partial<ControlInputs>): void;

  /** The open device. */
  checkLinkAgain(): void;
  runInstantMeasure(kind: InstantMeasureKind, label: string): Promise<void>;
  /** Gives the open bed the Wi-Fi that was asked for. */
  rewriteWifi(): Promise<void>;
  disconnectActiveDevice(): Promise<void>;
  /** Removes the open device, but asks first. */
  removeActiveDevice(): void;

  /** For adding a device. */
  startPairingScan(kind: PairingKind): Promise<void>;
  stopPairingScan(): void;
  connectScannedDevice(device: ScannedDevice): Promise<void>;
  bindRadarByMac(text?: string): Promise<void>;
  bindPillowByMac(text?: string): Promise<void>;
  bindIotBySn(kind: PairingKind, text?: string): Promise<boolean>;
  /** Opens the camera on the code that is printed on the device. */
  scanCode(kind: PairingKind): void;
  startWifiDeviceScan(kind: PairingKind): Promise<void>;
  stopWifiDeviceScan(): void;
  selectWifiDevice(device: ScannedDevice): void;
  provisionWifi(kind: PairingKind): Promise<void>;
}

/** What the sheet hands to `ConnectedLayout` and `DevicePairingWizard`. */
export interface ControlProps {
  state: ControlState;
  actions: ControlActions;
}
