/*
 * Describes the ring family to the device layer by joining its static record, the link operations
 * of crpNative and the adapter factory. It holds no state of its own.
 */
import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import { createCrpSmartRingAdapter } from "./crpAdapter";
import { crpNative } from "./crpNative";
import { CRP_RING, crpKinds } from "./kinds";

/** The smart ring. */
export const crpFamily: DeviceFamilySupport = {
  ...crpKinds,
  link: {
    isAvailable: crpNative.isAvailable,
    isLinkUp: crpNative.isConnected,
    isLinkUpSync: crpNative.isConnectedSync,
    tellsEveryLoss: true,
    // The device layer gets null where no address is known.
    getLinkedMac: async () => crpNative.getVitals().mac ?? null,
    stopScan: crpNative.stopScan,
    disconnect: crpNative.disconnect,
    clearSessionCache: crpNative.clearSessionCache,
    getVitals: crpNative.getVitals,
    onConnectionStateChange: crpNative.onConnectionStateChange,
    onSilence: crpNative.onSilence,
    onVitalsUpdate: crpNative.onVitalsUpdate,
    onStepsUpdate: crpNative.onStepsUpdate,
    onSleepNightBatch: crpNative.onSleepNightBatch,
    queryBattery: crpNative.queryBattery,
    fetchTimingHistory: crpNative.fetchTimingHistory,
  },
  // A getter, so availability is checked on each access and not once at import. Without the SDK
  // the family offers no adapter.
  get adapters(): DeviceFamilySupport["adapters"] {
    return crpNative.isAvailable() ? { [CRP_RING]: createCrpSmartRingAdapter } : {};
  },
};
