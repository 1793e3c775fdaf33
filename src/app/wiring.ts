import { asRecord } from "@/core/read";
import { resetLocalAccountData, setResetSteps } from "@/features/account/accountReset";
import { API_BASE_URL } from "@/features/account/apiConfig";
import { removeLegacySleepInsightCaches } from "@/features/account/legacyInsightCaches";
import { tryRegisterPushDevice } from "@/features/account/pushRegistration";
import { joinSession } from "@/features/account/sessionHooks";
import { applyChatMessagesFromSync, chatMergeShape, getChatMessagesForSync } from "@/features/chat/model/chatStore";
import { writeDraft } from "@/features/companion/chat/composerDraft";
import {
  applyPrivacyConsentFromSync,
  getPrivacyConsentForSync,
  loadPrivacyConsent,
  resetCloudConsentForAccountSwitch,
} from "@/features/consent/consentStore";
import { registerConsentEffect } from "@/features/consent/revocation";
import {
  applyConsultSummariesFromSync,
  consultSummaryMergeShape,
  getConsultSummariesForSync,
} from "@/features/consult/summaryStore";
import { resetLiveSensor } from "@/features/devices/liveSensor";
import { applyUserDevicesFromSync, getUserDevicesForSync, subscribeUserDevices } from "@/features/devices/userDevices";
import { applyServerEnergyAccount } from "@/features/energy/energyClient";
import { resetEnergyMemory } from "@/features/energy/resetEnergy";
import { dropHeldIntents } from "@/features/intents";
import { invalidateMemoryScope, withMemoryClosed } from "@/features/memory/memoryScope";
import { applyMemoriesFromSync, getMemoriesForSync, loadMemoryStore } from "@/features/memory/memoryStore";
import { registerFactLedger } from "@/features/profile/personaFacts";
import { createEmptyPersona } from "@/features/profile/personaOptions";
import { applyPersonaFromSync, loadSleepPersona } from "@/features/profile/personaStore";
import {
  applyProfileFromSync,
  defaultProfile,
  loadUserProfile,
  mergeAuthProfileIntoLocal,
  subscribeSavedProfile,
} from "@/features/profile/profileStore";
import type { SleepPersona } from "@/features/profile/types";
import { loadSleepHistoryBoundary, sleepHistoryCloudPaused } from "@/features/sleep/historyBoundary";
import { emitFactsFromSleepNight } from "@/features/sleep/nightFacts";
import { applySleepNightsFromSync, getSleepNightsForSync } from "@/features/sleep/nightStore";
import { resynthesizeObservationNights, subscribeSynthesizedNights } from "@/features/sleep/nightSynthesizer";
import { reloadSleepConsumption } from "@/features/sleep/sleepRecords";
import { registerSyncDomain } from "@/features/sync/domains";
import { byField } from "@/features/sync/merge";
import { registerServerEnergy } from "@/features/sync/pull";
import { runWithoutSyncPush } from "@/features/sync/syncScope";
import { holdsUnsentEdit, startSyncService } from "@/features/sync/syncService";
import {
  applyAttributionsFromSync,
  attributionMergeShape,
  getAttributionHistory,
  isAttributionHistory,
} from "@/features/userFacts/attributionStore";
import { emitFactsFromProfile, emitUserFacts } from "@/features/userFacts/emitUserFacts";
import { drainFactBackfill } from "@/features/userFacts/factBackfill";
import { resetUserFactLedgerForAccountSwitch } from "@/features/userFacts/userFactLedger";
import { applyUserFactsFromSync, getUserFactsForSync } from "@/features/userFacts/userFactsSync";
import { followRecognitionConsent } from "@/features/voice/recognitionConsent";
import { followSpeechConsent } from "@/features/voice/speechConsent";
import { clearTtsRuntimeCache } from "@/features/voice/speechOrchestrator";
import { applyVoicePrefsFromSync, loadVoicePrefs, normalizeVoicePrefsForMigration } from "@/features/voice/voicePrefs";
import { setMediaServer } from "@/ui/mediaUrl";

/** Joins the features to each other, where one may not import the other. Read once, before anything is drawn. */

const isJsonRecord = (data: unknown) => asRecord(data) !== undefined;

setMediaServer(API_BASE_URL);

joinSession({
  invalidateMemoryScope,
  registerPushDevice: tryRegisterPushDevice,
  removeLegacyInsightCaches: removeLegacySleepInsightCaches,
  resetLocalAccountData,
  resetCloudConsentForAccountSwitch,
  async mergeAuthProfileIntoLocal(hints) {
    // What the server says of the user is older than an edit that it has not seen.
    if (!(await holdsUnsentEdit("profile"))) await mergeAuthProfileIntoLocal(hints);
  },
});

// The domains of features that are still to come stand open in the table of domains.
registerSyncDomain("privacy_consent", {
  async collect() {
    await loadPrivacyConsent();
    return getPrivacyConsentForSync();
  },
  accepts: isJsonRecord,
  apply: applyPrivacyConsentFromSync,
});
registerSyncDomain("profile", {
  collect: loadUserProfile,
  accepts: isJsonRecord,
  shape: byField(defaultProfile),
  apply: applyProfileFromSync,
});
registerSyncDomain("persona", {
  collect: loadSleepPersona,
  accepts: (data) => data === null || isJsonRecord(data),
  shape: byField<SleepPersona | null>(createEmptyPersona()),
  apply: applyPersonaFromSync,
});
registerSyncDomain("sleep_nights", {
  collect: getSleepNightsForSync,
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
registerSyncDomain("chat_messages", {
  collect: getChatMessagesForSync,
  accepts: Array.isArray,
  shape: chatMergeShape,
  apply: applyChatMessagesFromSync,
});
registerSyncDomain("user_memory", {
  async collect() {
    await loadMemoryStore();
    return getMemoriesForSync();
  },
  accepts: isJsonRecord,
  apply: applyMemoriesFromSync,
});
registerSyncDomain("user_facts", {
  collect: getUserFactsForSync,
  accepts: isJsonRecord,
  apply: applyUserFactsFromSync,
});
registerSyncDomain("attributions", {
  collect: getAttributionHistory,
  accepts: isAttributionHistory,
  shape: attributionMergeShape,
  apply: applyAttributionsFromSync,
});
registerSyncDomain("device_registry", {
  collect: getUserDevicesForSync,
  accepts: Array.isArray,
  apply: applyUserDevicesFromSync,
});

registerSyncDomain("voice_prefs", {
  collect: loadVoicePrefs,
  accepts: isJsonRecord,
  shape: byField(normalizeVoicePrefsForMigration({})),
  apply: applyVoicePrefsFromSync,
});

registerSyncDomain("consult_summaries", {
  collect: getConsultSummariesForSync,
  accepts: Array.isArray,
  shape: consultSummaryMergeShape,
  apply: applyConsultSummariesFromSync,
});

registerConsentEffect(followSpeechConsent);
registerConsentEffect(followRecognitionConsent);

registerFactLedger(emitUserFacts);
subscribeSavedProfile((profile) => void emitFactsFromProfile(profile).catch(() => undefined));
subscribeSynthesizedNights((night) => void emitFactsFromSleepNight(night).catch(() => undefined));

registerServerEnergy(applyServerEnergyAccount);

// Another main device may have measured the same nights.
subscribeUserDevices(() => void resynthesizeObservationNights().catch(() => undefined));

// What an account leaves behind beyond its stores, which forget by themselves.
setResetSteps(
  [
    { name: "fact backfill", phase: "stop", run: drainFactBackfill },
    { name: "facts", phase: "clear", run: resetUserFactLedgerForAccountSwitch },
    // TODO(radar, devices): "stop" ends their links
    // TODO(wearables): "clear" deletes the files of heart curves
    // TODO(notifications, tasks): "forget" drops the day's counters and the evidence of tasks
    { name: "speech", phase: "forget", run: clearTtsRuntimeCache },
    { name: "energy", phase: "forget", run: resetEnergyMemory },
    { name: "live sensor", phase: "forget", run: resetLiveSensor },
    { name: "draft", phase: "forget", run: () => writeDraft("") },
    { name: "held requests", phase: "forget", run: dropHeldIntents },
    { name: "sleep records", phase: "forget", run: reloadSleepConsumption },
  ],
  (task) => withMemoryClosed(() => runWithoutSyncPush(task)),
);

startSyncService();
