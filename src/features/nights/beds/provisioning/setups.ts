/*
 * Gives two kinds of bed the same shape of setup: a scan, a shared `stopScan`, and a `provision`
 * that takes a scanned device and the network's credentials. `provision` resolves to the MAC that
 * identifies the bed.
 */
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { brWifiStateLabel } from "./brFormat";
import { provisionBrMattress, scanBrMattressDevices } from "./brMattress";
import { stopScan } from "./central";
import { provisionQelWifi, scanQelWifiDevices } from "./qelWifi";
import type { QelWifiCreds } from "./types";

export const qelWifiSetup = {
  scan: scanQelWifiDevices,
  stopScan,
  async provision({ deviceId, mac }: ScannedDevice, wifi: QelWifiCreds): Promise<string> {
    // Nothing is read from the result: the MAC comes from the scan.
    await provisionQelWifi({ bleDeviceId: deviceId, ...wifi });
    return mac;
  },
};

export const brWifiSetup = {
  scan: scanBrMattressDevices,
  stopScan,
  async provision(device: ScannedDevice, wifi: QelWifiCreds, onStatus: (text: string) => void): Promise<string | null> {
    const request = { bleDeviceId: device.deviceId, ...wifi };
    const info = await provisionBrMattress(request, (state) => onStatus(brWifiStateLabel(state)));
    // Null when provisioning ends without device info, so a caller can't count on a MAC.
    return info?.wifiMac ?? null;
  },
};
