import { asRecord, asText, parseJson } from "@/core/read";
import { secureGet, secureSet } from "@/platform/secureStore";
import type { WifiCredentials } from "./setups";

const KEY = "qel.wifi.creds.v1";

/** The Wi-Fi that a device last took, so that the next one needs no typing. */
export async function readWifi(): Promise<WifiCredentials | null> {
  const stored = asRecord(parseJson((await secureGet(KEY).catch(() => null)) ?? ""));
  return stored ? { ssid: asText(stored.ssid) ?? "", password: asText(stored.password) ?? "" } : null;
}

export const saveWifi = (wifi: WifiCredentials): Promise<void> => secureSet(KEY, JSON.stringify(wifi));
