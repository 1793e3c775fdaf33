/**
 * The home's network, as a bed takes it. The panel of an open bed asks for another one by its `onReprovision`, after its
 * own question: the device's page then shows the form, filled with the network that is known.
 */
export interface QelWifiCreds {
  ssid: string;
  /** Empty for an open network. */
  password: string;
}

export interface WifiRequest extends QelWifiCreds {
  /** By what the phone knows the device. */
  bleDeviceId: string;
}

/** Where a bed hears its commands and where it answers. */
export interface WriteNotifyChars {
  serviceUuid: string;
  writeUuid: string;
  notifyUuid: string;
  writeWithResponse: boolean;
}

export type SetWifiVerdict = { status: "pending" | "ok" } | { status: "fail"; result: number };

/** What a thin mattress says of its way into the network. */
export type BrWifiState = "idle" | "pairing" | "success" | "fail" | "written" | "connected" | "disconnected";

export interface BrDeviceInfo {
  /** Twelve upper-case hex digits. */
  wifiMac: string;
  firmware: string | null;
}
