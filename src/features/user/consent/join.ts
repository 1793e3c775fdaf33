/*
 * Joins the consent to the app: it is loaded at the start, exchanged with the cloud as the domain
 * privacy_consent, and its question about device data gets a page that is imported on demand.
 */
import type { Feature } from "@/core/feature";
import { asRecord } from "@/core/read";
import { applyPrivacyConsentFromSync, getPrivacyConsentForSync, loadPrivacyConsent } from "./consentStore";

declare module "@/ui/pages" {
  interface Pages {
    deviceConsent: undefined;
  }
}

export const consent: Feature = {
  start: loadPrivacyConsent,
  domains: {
    privacy_consent: {
      // Without the load, the defaults would be sent as if the user had chosen them.
      async collect() {
        await loadPrivacyConsent();
        return getPrivacyConsentForSync();
      },
      accepts: (data) => asRecord(data) !== undefined,
      apply: applyPrivacyConsentFromSync,
    },
  },
  pages: { deviceConsent: () => import("./DeviceConsentPage") },
};
