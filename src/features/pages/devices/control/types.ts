import type { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type {
  DeviceAdapter,
  DeviceView,
  InstantMeasureKind,
  LiveSensorSnapshot,
  ScannedDevice,
} from "@/features/nights/deviceCore/contract/types";
import type { DeviceHubTab, TrendChart } from "@/features/nights/deviceKit/types";
import type { DeviceRef } from "@/features/nights/devices/types";

/** What the sheet is opened for: a saved device, a new one, or whatever was used last. */
export type DeviceControlIntent =
  | { mode: "auto" }
  | { mode: "scan" /** What somebody has found just now. */; found?: readonly ScannedDevice[] }
  | ({ mode: "device" /** When it was asked for. */; requestId: number } & DeviceRef);

/** The type of device that is being added. */
export type PairingKind =
  "coolwear" | "ring" | "bracelet" | "band" | "pillow" | "radar" | "br-mattress" | "qel-ib" | "qel-iswb" | "qel-ip";

export type ControlTab = DeviceHubTab;
export type { TrendChart };

/** What the screens set by themselves, with `actions.set`: it has no consequence beyond what is drawn. */
export interface ControlInputs {
  activeTab: ControlTab;
  /** The chart that the trends tab opens first. */
  initialExpandedChart: TrendChart;
  ecgFocused: boolean;
  measureSheetVisible: boolean;
  radarReportVisible: boolean;
  radarLocalNightVisible: boolean;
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
export interface ControlState extends Readonly<ControlInputs> {
  /** A device is open: its layout shows instead of the wizard. */
  readonly connected: boolean;
  /** Null for a moment when a link event came first. */
  readonly shownAdapter: DeviceAdapter | null;
  /** The open device as the store sees it: address, battery (0 while unknown), firmware. */
  readonly device: DeviceView;
  readonly capabilities: readonly DeviceCapability[];
  /** The live values of the active device. */
  readonly sensorData: LiveSensorSnapshot;
  /** Null while the open device isn't in the user's list. */
  readonly isPrimarySleepDevice: boolean | null;

  /** The open device takes commands. */
  readonly linkReady: boolean;
  /** Why it doesn't, once the check has ended: shown without a spinner, and a tap calls `actions.checkLinkAgain`. */
  readonly linkProblem: string | null;
  readonly dataLoading: boolean;
  readonly sleepSyncing: boolean;
  /** The ring's own sync after its link stands: it can't measure meanwhile. */
  readonly bandSyncing: boolean;
  /** The label of the measurement that runs. */
  readonly measuring: string | null;
  /** What the last measurement of this opening said; stays until the next one begins. */
  readonly measureResult: string | null;
  /** The radar's vital signs have arrived on this link. */
  readonly radarStreaming: boolean;

  /** False while the cloud can't be asked: what shows is what it told before. */
  readonly isReached: boolean;
  /** A cloud bed is being waited for. */
  readonly waitingLive: boolean;
  readonly cloudOnline: boolean;
  readonly provisionHint: string | null;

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
  /** Whose code is being scanned. */
  readonly codeKind: PairingKind | null;
  readonly wifiScanning: boolean;
  readonly wifiProvisioning: boolean;
  readonly wifiDevices: readonly ScannedDevice[];
  readonly wifiSelected: ScannedDevice | null;
  readonly wifiStatus: string | null;
}

/** None of them fails: what goes wrong is told by the sheet itself. */
export interface ControlActions {
  set(inputs: Partial<ControlInputs>): void;

  /** The open device. */
  checkLinkAgain(): void;
  handleRefreshData(): Promise<void>;
  runInstantMeasure(kind: InstantMeasureKind, label: string): Promise<void>;
  /** Asks which Wi-Fi the open bed is to get. */
  reprovisionQel(): Promise<void>;
  /** Gives it that one. */
  rewriteWifi(): Promise<void>;
  disconnectActiveDevice(): Promise<void>;
  /** Asks first. */
  removeActiveDevice(): void;

  /** Adding one. */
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
