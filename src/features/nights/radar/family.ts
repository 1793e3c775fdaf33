import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import { createBrMattressAdapter, createRadarBioAdapter } from "./radarAdapter";
import { BR_MATTRESS_ADAPTER_ID, RADAR_BIO_ADAPTER_ID } from "./radarIds";
import { isRadarNativeAvailable, radarNative } from "./radarNative";

/** The bio-radar and the thin mattress. */
export const radarFamily: DeviceFamilySupport = {
  family: "radar",
  link: {
    isAvailable: isRadarNativeAvailable,
    isLinkUp: radarNative.isConnected,
    isLinkUpSync: radarNative.isConnectedSync,
    getLinkedMac: radarNative.getLinkedMac,
    stopScan: radarNative.stopScan,
    disconnect: radarNative.disconnect,
    setScanExcludeMacs: radarNative.setScanExcludeMacs,
    clearSessionCache: radarNative.clearSessionCache,
    onConnectionStateChange: radarNative.onConnectionStateChange,
    onVitalsUpdate: radarNative.onVitalsUpdate,
    // TODO(radar): ensureSession and noteUserDisconnect, of the night's watch
  },
  adapters: {
    [RADAR_BIO_ADAPTER_ID]: createRadarBioAdapter,
    [BR_MATTRESS_ADAPTER_ID]: createBrMattressAdapter,
  },
};
