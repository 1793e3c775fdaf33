import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { openPage } from "@/ui/pages";
import { loadPrivacyConsent } from "./consentStore";
import { hasDeviceHealthDecision } from "./gates";

/** Whether the question was put. That belongs to the phone, as the decision does. */
const wasAsked = createStoredState<boolean>({
  key: "@velmo_privacy_consent_device_asked",
  storage: kv,
  follows: "phone",
  empty: () => false,
  decode: (stored) => (typeof stored === "boolean" ? stored : undefined),
});

/** Asks after the user linked a device. Who leaves it open isn't asked again: the switch stands in the settings. */
export async function askAboutDeviceData(): Promise<void> {
  await loadPrivacyConsent();
  if (hasDeviceHealthDecision() || (await wasAsked.load())) return;
  void wasAsked.change(() => true);
  openPage("deviceConsent");
}
