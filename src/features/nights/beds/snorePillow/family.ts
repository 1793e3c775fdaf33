/*
 * Joins what the kinds record says of the pillow with the functions of its native wrapper, so that
 * the shared device code can scan for it, link it and ask after the sleeper through one object.
 */
import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import { pillowKinds, SNORE_PILLOW } from "./kinds";
import { pillowNative } from "./pillowNative";
import { createSnorePillowAdapter } from "./snorePillowAdapter";

/** The snore pillow. */
export const pillowFamily: DeviceFamilySupport = {
  ...pillowKinds,
  link: {
    isAvailable: pillowNative.isAvailable,
    isLinkUp: pillowNative.isConnected,
    isLinkUpSync: pillowNative.isConnectedSync,
    getLinkedMac: pillowNative.getConnectedMac,
    stopScan: pillowNative.stopScan,
    disconnect: pillowNative.disconnect,
    setScanExcludeMacs: pillowNative.setScanExcludeMacs,
    clearSessionCache: pillowNative.clearSessionCache,
    onConnectionStateChange: pillowNative.onConnectionStateChange,
    seesSomebody: pillowNative.isLainOn,
    isHelpOn: pillowNative.isInterventionWanted,
  },
  // Asked anew at each read, unlike the link functions above, which are picked once at load. While
  // the native part is unavailable the map is empty.
  get adapters(): DeviceFamilySupport["adapters"] {
    return pillowNative.isAvailable() ? { [SNORE_PILLOW]: createSnorePillowAdapter } : {};
  },
};
