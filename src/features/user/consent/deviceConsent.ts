import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { openPage } from "@/ui/pages";
import { loadPrivacyConsent } from "./consentStore";
import { hasDeviceHealthDecision } from "./gates";

/** Belongs to the phone, as the decision does. */
const wasAsked = createStoredState<boolean>({
  key: "@velmo_privacy_consent_device_asked",
  storage: kv,
  follows: "phone",
  empty: () => false,
  decode: (stored) => (typeof stored === "boolean" ? stored : undefined),
});

/** After the user linked a device. Who leaves the question open is not asked again: the switch stands in the settings. */
export async function askAboutDeviceData(): Promise<void> {
  await loadPrivacyConsent();
  if (hasDeviceHealthDecision() || (await wasAsked.load())) return;
  void wasAsked.change(() => true);
  openPage("deviceConsent");
}
