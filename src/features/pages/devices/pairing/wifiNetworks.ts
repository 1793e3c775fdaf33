import { asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { requestWifiScanPermission } from "@/platform/permissions";
import { phoneWifiScan } from "@/platform/phoneWifi";

export interface PhoneWifiNetwork {
  ssid: string;
  /** Signal in dBm. */
  rssi: number;
  /** In MHz; 0 when the phone doesn't tell. */
  frequency: number;
  secure: boolean;
}

export interface PhoneWifiScanResult {
  networks: PhoneWifiNetwork[];
  /** The network that the phone is in. */
  currentSsid?: string;
  locationEnabled: boolean;
}

export const isWifi24g = (frequency: number): boolean => frequency > 0 && frequency < 5000;

/** How much better one is than the other for a bed, which hears 2.4 GHz alone. */
const compare = (a: PhoneWifiNetwork, b: PhoneWifiNetwork) =>
  Number(isWifi24g(a.frequency)) - Number(isWifi24g(b.frequency)) || a.rssi - b.rssi;

/** One entry for each name, the usable ones first. */
export function mergePhoneWifiNetworks(list: readonly PhoneWifiNetwork[]): PhoneWifiNetwork[] {
  const merged = new Map<string, PhoneWifiNetwork>();
  for (const { ssid, rssi, frequency, secure } of list) {
    const network = { ssid: ssid.trim(), rssi, frequency, secure };
    const held = merged.get(network.ssid);
    if (network.ssid && (!held || compare(network, held) > 0)) merged.set(network.ssid, network);
  }
  return [...merged.values()].sort((a, b) => compare(b, a));
}

function readNetwork(value: unknown): PhoneWifiNetwork | undefined {
  const heard = asRecord(value);
  return (
    heard && {
      ssid: asText(heard.ssid) ?? "",
      rssi: asNumber(heard.rssi) ?? -100,
      frequency: asNumber(heard.frequency) ?? 0,
      secure: asFlag(heard.secure) ?? true,
    }
  );
}

/** Fails with a message for the user, or with the phone's own. */
export async function scanPhoneWifiNetworks(): Promise<PhoneWifiScanResult> {
  const scan = phoneWifiScan();
  if (!scan) throw new Error("当前系统不支持扫描附近 Wi‑Fi，请手动输入名称");
  if (!(await requestWifiScanPermission())) throw new Error("扫描 Wi‑Fi 需要定位权限，请在系统设置中打开");
  const answer = asRecord(await scan()) ?? {};
  return {
    networks: mergePhoneWifiNetworks(asListOf(answer.networks, readNetwork) ?? []),
    currentSsid: asText(answer.currentSsid) || undefined,
    locationEnabled: asFlag(answer.locationEnabled) ?? true,
  };
}
