import { useStored } from "@/core/useStored";
import { privacyConsent } from "@/features/user/consent/consentStore";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";

/** False once the user has turned the devices' data off: their nights are then shown, but not kept. */
export const useNightsKept = (): boolean => useStored(privacyConsent, mayStoreDeviceNight);
