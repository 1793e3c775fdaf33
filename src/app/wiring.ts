import { removeLegacySleepInsightCaches, resetLocalAccountData, setResetSteps } from "@/features/account/accountReset";
import { API_BASE_URL } from "@/features/account/apiConfig";
import { tryRegisterPushDevice } from "@/features/account/pushRegistration";
import { joinSession } from "@/features/account/sessionHooks";
import {
  applyPrivacyConsentFromSync,
  getPrivacyConsentForSync,
  loadPrivacyConsent,
  resetCloudConsentForAccountSwitch,
} from "@/features/consent/consentStore";
import { resetLiveSensor } from "@/features/devices/liveSensor";
import { applyUserDevicesFromSync, getUserDevicesForSync } from "@/features/devices/userDevices";
import { dropHeldIntents } from "@/features/intents";
import { applyPersonaFromSync, loadSleepPersona, readPersona } from "@/features/profile/personaStore";
import {
  applyProfileFromSync,
  isProfileRecord,
  loadUserProfile,
  mergeAuthProfileIntoLocal,
} from "@/features/profile/profileStore";
import { loadSleepHistoryBoundary, sleepHistoryCloudPaused } from "@/features/sleep/historyBoundary";
import { applySleepNightsFromSync, loadSleepNights } from "@/features/sleep/nightStore";
import { reloadSleepConsumption } from "@/features/sleep/sleepRecords";
import { registerSyncDomain } from "@/features/sync/domains";
import { runWithoutSyncPush } from "@/features/sync/syncScope";
import { startSyncService } from "@/features/sync/syncService";
import { setMediaServer } from "@/ui/mediaUrl";

/** Joins the features to each other, where one may not import the other. Read once, before anything is drawn. */

setMediaServer(API_BASE_URL);

joinSession({
  registerPushDevice: tryRegisterPushDevice,
  removeLegacyInsightCaches: removeLegacySleepInsightCaches,
  resetLocalAccountData,
  resetCloudConsentForAccountSwitch,
  mergeAuthProfileIntoLocal,
});

// TODO(dreams, chat, voice, memory, insights, sound, wearables, garden, consult): their domains
registerSyncDomain("privacy_consent", {
  async collect() {
    await loadPrivacyConsent();
    return getPrivacyConsentForSync();
  },
  accepts: isProfileRecord,
  apply: applyPrivacyConsentFromSync,
});
registerSyncDomain("profile", { collect: loadUserProfile, accepts: isProfileRecord, apply: applyProfileFromSync });
registerSyncDomain("persona", {
  collect: loadSleepPersona,
  accepts: (data) => readPersona(data) !== undefined,
  apply: applyPersonaFromSync,
});
registerSyncDomain("sleep_nights", {
  collect: loadSleepNights,
  accepts: Array.isArray,
  async apply(data) {
    await applySleepNightsFromSync(data);
    await reloadSleepConsumption();
  },
  async isPaused() {
    await loadSleepHistoryBoundary();
    return sleepHistoryCloudPaused();
  },
});
registerSyncDomain("device_registry", {
  collect: getUserDevicesForSync,
  accepts: Array.isArray,
  apply: applyUserDevicesFromSync,
});

// What an account leaves behind beyond its stores, which forget by themselves.
// TODO(radar, devices): end their links before anything is removed
setResetSteps(
  [
    { name: "live sensor", phase: "forget", run: resetLiveSensor },
    { name: "held requests", phase: "forget", run: dropHeldIntents },
    { name: "sleep records", phase: "forget", run: reloadSleepConsumption },
  ],
  runWithoutSyncPush,
);

startSyncService();
