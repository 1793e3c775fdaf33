import { asRecord, asText, parseJson } from "@/core/read";
import type { QelWifiCreds } from "@/features/nights/beds/provisioning/types";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import { secureGet, secureRemove, secureSet } from "@/platform/secureStore";

const KEY = "qel.wifi.creds.v1";

/** The Wi-Fi that a device last took, so that the next one needs no typing. */
export async function readWifi(): Promise<QelWifiCreds | null> {
  const stored = asRecord(parseJson((await secureGet(KEY).catch(() => null)) ?? ""));
  return stored ? { ssid: asText(stored.ssid) ?? "", password: asText(stored.password) ?? "" } : null;
}

/** Answers how to keep it once the device has taken it, which may be after its user has left. */
export function holdWifi(wifi: QelWifiCreds): () => Promise<void> {
  const isSameAccount = holdAccount();
  return async () => {
    if (isSameAccount()) await secureSet(KEY, JSON.stringify(wifi));
  };
}

/** Forgets the Wi-Fi, with the account whose user typed it. */
export const forgetWifi = (): Promise<void> => secureRemove(KEY);
