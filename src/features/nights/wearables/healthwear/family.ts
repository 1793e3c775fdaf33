/*
 * Joins the fixed description of the band with its live link, so that both can be used as one
 * family. The link's calls go to `healthwearNative`, which holds the state; nothing is kept here.
 */
import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import { createHealthWearBandAdapter } from "./bandAdapter";
import { healthwearNative } from "./healthwearNative";
import { HEALTHWEAR_BAND, healthwearKinds } from "./kinds";

/** The band. */
export const healthwearFamily: DeviceFamilySupport = {
  ...healthwearKinds,
  link: {
    isAvailable: healthwearNative.isAvailable,
    isLinkUp: healthwearNative.isConnected,
    isLinkUpSync: healthwearNative.isConnectedSync,
    getLinkedMac: async () => healthwearNative.getVitals().mac ?? null,
    stopScan: healthwearNative.stopScan,
    disconnect: healthwearNative.disconnect,
    clearSessionCache: healthwearNative.clearSessionCache,
    getVitals: healthwearNative.getVitals,
    onConnectionStateChange: healthwearNative.onConnectionStateChange,
    onSilence: healthwearNative.onSilence,
    onVitalsUpdate: healthwearNative.onVitalsUpdate,
  },
  // A getter, so that availability is asked at each read and not once at load. Spreading this
  // object would freeze the answer.
  get adapters(): DeviceFamilySupport["adapters"] {
    return healthwearNative.isAvailable() ? { [HEALTHWEAR_BAND]: createHealthWearBandAdapter } : {};
  },
};
