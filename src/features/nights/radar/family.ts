import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import { createBrMattressAdapter, createRadarBioAdapter } from "./radarAdapter";
import { BR_MATTRESS_ADAPTER_ID, RADAR_BIO_ADAPTER_ID } from "./radarIds";
import { isRadarNativeAvailable, radarNative } from "./radarNative";
import { askForRadarAlerts } from "./watch/localAlerts";
import { ensureRadarBleSession, noteRadarUserDisconnect } from "./watch/session";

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
    ensureSession() {
      ensureRadarBleSession();
      askForRadarAlerts().catch(() => undefined);
    },
    noteUserDisconnect: noteRadarUserDisconnect,
    seesSomebody: radarNative.seesSomebody,
  },
  adapters: {
    [RADAR_BIO_ADAPTER_ID]: createRadarBioAdapter,
    [BR_MATTRESS_ADAPTER_ID]: createBrMattressAdapter,
  },
};
