import { requireOptionalNativeModule } from "expo";

/** Looks for the Wi-Fi networks around the phone; null on phones that let no app do so. Its answer is not to be trusted. */
export function phoneWifiScan(): (() => Promise<unknown>) | null {
  const module = requireOptionalNativeModule<{ scanNetworks?(): Promise<unknown> }>("WifiScanNativeModule");
  return module?.scanNetworks ? async () => module.scanNetworks?.() : null;
}
