/*
 * Joins the kinds of this family with a link and with adapters, and so decides how the app reaches
 * the devices. Both are chosen by the same flag, so that adapters and link go the same way.
 */
import type { DeviceFamilySupport, NativeLink } from "@/features/nights/deviceCore/contract/link";
import { bleLink, createBleNecklaceAdapter } from "./ble/bleAdapter";
import { BRACELET, coolwearKinds, NECKLACE } from "./kinds";
import { coolwearNative } from "./native/coolwearNative";
import { createNativeBraceletAdapter, createNativeNecklaceAdapter } from "./native/nativeAdapter";

/**
 * The functions are handed over detached from `coolwearNative`, so none of them may rely on
 * `this`. `getVitals` gives battery, charging and firmware only, and `onVitalsUpdate` follows
 * battery news, not body values.
 */
const sdkLink: NativeLink = {
  isAvailable: coolwearNative.isAvailable,
  isLinkUp: coolwearNative.checkConnected,
  isLinkUpSync: coolwearNative.isConnected,
  getLinkedMac: coolwearNative.getLinkedMac,
  stopScan: coolwearNative.stopScan,
  disconnect: coolwearNative.disconnect,
  forceDisconnect: coolwearNative.forceDisconnect,
  clearSessionCache: coolwearNative.clearSessionCache,
  getVitals: coolwearNative.held.getFacts,
  onConnectionStateChange: coolwearNative.onConnectionStateChange,
  onVitalsUpdate: coolwearNative.onBattery,
  onSleepNightBatch: coolwearNative.onSleepNightBatch,
  onScanHint: coolwearNative.onScanHint,
  ensureSleepMonitoring: coolwearNative.ensureSleepMonitoring,
};

/**
 * Asked once, at load: an SDK that turns up later changes nothing.
 */
const hasSdk = coolwearNative.isAvailable();

/** Necklace and bracelet. Without their maker's SDK the app talks to the necklace by itself. */
export const coolwearFamily: DeviceFamilySupport = {
  ...coolwearKinds,
  link: hasSdk ? sdkLink : bleLink,
  adapters: hasSdk
    ? { [NECKLACE]: createNativeNecklaceAdapter, [BRACELET]: createNativeBraceletAdapter }
    : { [NECKLACE]: createBleNecklaceAdapter },
};
