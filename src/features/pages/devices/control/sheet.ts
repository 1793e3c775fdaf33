import { createEmitter } from "@/core/emitter";
import type { DeviceRef, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { getActiveCapabilities, getDevice } from "@/features/nights/deviceCore/live/deviceView";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { dedupeScannedDevices, scannedDeviceKey } from "@/features/nights/deviceCore/scan/results";
import { sensorDeviceKey } from "@/features/nights/deviceCore/session";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { currentUserDevices } from "@/features/nights/devices/userDevices";
import { alert } from "@/platform/alert";
import type { ShowAlert } from "@/platform/alert.types";
import { showToast } from "@/ui/Toast";
import { activity } from "./jobs";
import { codeKinds, wifiKinds } from "./setups";
import type { ControlState } from "./types";

/** What is worked out anew for each drawing, from the device store and the jobs. */
type Derived =
  | "shownAdapter"
  | "device"
  | "capabilities"
  | "sensorData"
  | "isPrimarySleepDevice"
  | "isReached"
  | "devices"
  | "wifiKinds"
  | "codeKinds"
  | keyof ReturnType<typeof activity>;

interface Held extends Omit<ControlState, Derived> {
  /** The device that is open, or is being opened. */
  readonly target: DeviceRef | null;
  readonly found: readonly ScannedDevice[];
  /** The target's page closed because its link broke: it opens again with the link. */
  readonly isLost: boolean;
}

const WIZARD: Held = {
  target: null,
  found: [],
  isLost: false,
  connected: false,
  linkReady: false,
  linkProblem: null,
  radarStreaming: false,
  measureResult: null,
  waitingLive: false,
  cloudOnline: false,
  provisionHint: null,
  connectingName: null,
  restoring: false,
  savedDevices: [],
  scanning: false,
  scanElapsed: 0,
  scanError: null,
  needsLogin: false,
  bindingRadar: false,
  bindingPillow: false,
  bindingIot: false,
  codeKind: null,
  wifiScanning: false,
  wifiProvisioning: false,
  wifiDevices: [],
  wifiSelected: null,
  wifiStatus: null,
  activeTab: "overview",
  initialExpandedChart: "heartRate",
  ecgFocused: false,
  measureSheetVisible: false,
  radarReportVisible: false,
  radarLocalNightVisible: false,
  radarMacInput: "",
  pillowMacInput: "",
  iotSnInput: "",
  wifiSsid: "",
  wifiPassword: "",
  wifiFormVisible: false,
};

const changes = createEmitter();
let held = WIZARD;
let drawn: ControlState | undefined;

/** The devices in the order in which they turned up: nothing jumps under the finger. */
function listDevices(): ScannedDevice[] {
  const all = [...held.savedDevices, ...held.found];
  const order = all.map(scannedDeviceKey);
  const placeOf = (device: ScannedDevice) => order.indexOf(scannedDeviceKey(device));
  return dedupeScannedDevices(all).sort((a, b) => placeOf(a) - placeOf(b));
}

function isPrimary(device: DeviceRef | null): boolean | null {
  const key = device && sensorDeviceKey(device);
  const saved = currentUserDevices().find((other) => sensorDeviceKey(other) === key);
  return saved ? saved.roles.includes("primary_sleep") : null;
}

function draw(): ControlState {
  const { target, found: _found, isLost: _isLost, ...shown } = held;
  const { connected } = held;
  const adapter = connected ? deviceManager.getActiveAdapter() : target && getAdapter(target.adapterId);
  const device = getDevice();
  return {
    ...shown,
    ...activity(),
    shownAdapter: adapter,
    // Some adapters forget the address with the link.
    device: { ...device, mac: device.mac || target?.deviceId || "" },
    capabilities: connected ? getActiveCapabilities() : [],
    sensorData: currentLiveSensor().snapshot,
    isPrimarySleepDevice: connected ? isPrimary(target) : null,
    isReached: adapter?.wasReached?.() ?? true,
    devices: listDevices(),
    wifiKinds: wifiKinds(),
    codeKinds: codeKinds(),
  };
}

export const subscribeSheet = changes.subscribe;
export const heldState = (): Held => held;
export function getSheet(): ControlState {
  drawn ??= draw();
  return drawn;
}

/** Draws the sheet anew after a change of what the sheet doesn't hold itself. */
export function redraw(): void {
  drawn = undefined;
  changes.emit();
}

export function change(patch: Partial<Held>): void {
  held = { ...held, ...patch };
  redraw();
}

/** What is in view: the wizard, one opening device, one open device. Null while the sheet is closed. */
let view: object | null = null;

/** Work that waits may be outlived by what it was for: from then on it writes nothing and stays silent. */
export interface Hold {
  isCurrent(): boolean;
  change(patch: Partial<Held>): void;
  say(text: string): void;
  alert: ShowAlert;
}

function holdWhile(isCurrent: () => boolean): Hold {
  const ifCurrent =
    <Args extends unknown[]>(act: (...args: Args) => void) =>
    (...args: Args): void => {
      if (isCurrent()) act(...args);
    };
  return { isCurrent, change: ifCurrent(change), say: ifCurrent(showToast), alert: ifCurrent(alert) };
}

export function holdView(): Hold {
  const mine = view;
  return holdWhile(() => mine !== null && mine === view);
}

type Matter = "link" | "scan" | "wifi" | "cloud";
const latest = new Map<Matter, object>();

/** A hold within the view, for a matter of which only the latest word counts: voids the hold before. */
export function takeOver(matter: Matter): Hold {
  const mine = {};
  const inView = holdView();
  latest.set(matter, mine);
  return holdWhile(() => inView.isCurrent() && latest.get(matter) === mine);
}

export const release = (matter: Matter): void => void latest.delete(matter);

/** Something else comes into view, unless the sheet is closed. What was typed and what the user owns stays. */
export function turnTo(next: Partial<Held>): Hold {
  if (!view) return holdView();
  view = {};
  const { savedDevices, radarMacInput, pillowMacInput, wifiSsid, wifiPassword } = held;
  change({ ...WIZARD, savedDevices, radarMacInput, pillowMacInput, wifiSsid, wifiPassword, ...next });
  return holdView();
}

export function openView(): void {
  view = {};
}

export function closeView(): void {
  view = null;
  const { radarMacInput, pillowMacInput } = held;
  change({ ...WIZARD, radarMacInput, pillowMacInput });
}

/** Forgets what was typed, with the account whose user typed it. */
export const forgetSheet = (): void => change(WIZARD);
