/*
 * Ties the radar's kinds to the code that serves them, as one record for the device layer. Link
 * questions go straight to radarNative, the session parts to the watch code, and adapters maps
 * each adapter id to its factory.
 */
import type { DeviceFamilySupport } from "@/features/nights/deviceCore/contract/link";
import { BR_MATTRESS_ADAPTER_ID, RADAR_BIO_ADAPTER_ID, radarKinds } from "./kinds";
import { createBrMattressAdapter, createRadarBioAdapter } from "./radarAdapter";
import { isRadarNativeAvailable, radarNative } from "./radarNative";
import { askForRadarAlerts } from "./watch/localAlerts";
import { ensureRadarBleSession, noteRadarUserDisconnect } from "./watch/session";

/** The bio-radar and the thin mattress. */
export const radarFamily: DeviceFamilySupport = {
  ...radarKinds,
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
    // The alerts are asked for without waiting, and a failure there is swallowed, because the
    // session must go on without them.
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
