/*
 * Opens the consent sheet for binding a device; confirming and dismissing both close the page.
 */
import type { PageProps } from "@/ui/pages";
import PrivacyConsentSheet from "./PrivacyConsentSheet";

export default function DeviceConsentPage({ visible, onClose }: PageProps<"deviceConsent">) {
  return <PrivacyConsentSheet visible={visible} flow="device_bind" onClose={onClose} onComplete={onClose} />;
}
