import { asRecord } from "@/core/read";
import {
  applyAttributionsFromSync,
  attributionMergeShape,
  getAttributionHistory,
  isAttributionHistory,
} from "@/features/mind/memory/facts/attributionStore";
import { emitFactsFromSavedCheckIn } from "@/features/mind/memory/facts/checkInFacts";
import { emitFactsFromProfile, emitUserFacts } from "@/features/mind/memory/facts/emitUserFacts";
import { drainFactBackfill } from "@/features/mind/memory/facts/factBackfill";
import { emitFactsFromSleepNight } from "@/features/mind/memory/facts/nightFacts";
import { resetUserFactLedgerForAccountSwitch } from "@/features/mind/memory/facts/userFactLedger";
import { applyUserFactsFromSync, getUserFactsForSync } from "@/features/mind/memory/facts/userFactsSync";
import { invalidateMemoryScope, withMemoryClosed } from "@/features/mind/memory/memoryScope";
import { applyMemoriesFromSync, getMemoriesForSync, loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { resetLiveSensor } from "@/features/nights/devices/liveSensor";
import {
  applyUserDevicesFromSync,
  getUserDevicesForSync,
  subscribeUserDevices,
} from "@/features/nights/devices/userDevices";
import { loadSleepHistoryBoundary, sleepHistoryCloudPaused } from "@/features/nights/sleep/historyBoundary";
import { subscribeSavedCheckIns } from "@/features/nights/sleep/morningCheckIn";
import { applySleepNightsFromSync, getSleepNightsForSync } from "@/features/nights/sleep/nightStore";
import { resynthesizeObservationNights, subscribeSynthesizedNights } from "@/features/nights/sleep/nightSynthesizer";
import { reloadSleepConsumption } from "@/features/nights/sleep/sleepRecords";
import { followRecognitionConsent } from "@/features/sound/voice/recognitionConsent";
import { followSpeechConsent } from "@/features/sound/voice/speechConsent";
import { clearTtsRuntimeCache } from "@/features/sound/voice/speechOrchestrator";
import {
  applyVoicePrefsFromSync,
  loadVoicePrefs,
  normalizeVoicePrefsForMigration,
} from "@/features/sound/voice/voicePrefs";
import {
  applyChatMessagesFromSync,
  chatMergeShape,
  getChatMessagesForSync,
} from "@/features/talk/chat/model/chatStore";
import { writeDraft } from "@/features/talk/companion/chat/composerDraft";
import {
  applyConsultSummariesFromSync,
  consultSummaryMergeShape,
  getConsultSummariesForSync,
} from "@/features/talk/consult/summaryStore";
import { dropHeldIntents } from "@/features/talk/intents";
import { resetLocalAccountData, setResetSteps } from "@/features/user/account/accountReset";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import { removeLegacySleepInsightCaches } from "@/features/user/account/legacyInsightCaches";
import { tryRegisterPushDevice } from "@/features/user/account/pushRegistration";
import { joinSession } from "@/features/user/account/sessionHooks";
import {
  applyPrivacyConsentFromSync,
  getPrivacyConsentForSync,
  loadPrivacyConsent,
  resetCloudConsentForAccountSwitch,
} from "@/features/user/consent/consentStore";
import { registerConsentEffect } from "@/features/user/consent/revocation";
import { applyServerEnergyAccount } from "@/features/user/energy/energyClient";
import { resetEnergyMemory } from "@/features/user/energy/resetEnergy";
import { registerFactLedger } from "@/features/user/profile/personaFacts";
import { createEmptyPersona } from "@/features/user/profile/personaOptions";
import { applyPersonaFromSync, loadSleepPersona } from "@/features/user/profile/personaStore";
import {
  applyProfileFromSync,
  defaultProfile,
  loadUserProfile,
  mergeAuthProfileIntoLocal,
  subscribeSavedProfile,
} from "@/features/user/profile/profileStore";
import type { SleepPersona } from "@/features/user/profile/types";
import { registerSyncDomain } from "@/features/user/sync/domains";
import { byField } from "@/features/user/sync/merge";
import { registerServerEnergy } from "@/features/user/sync/pull";
import { runWithoutSyncPush } from "@/features/user/sync/syncScope";
import { holdsUnsentEdit, startSyncService } from "@/features/user/sync/syncService";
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
subscribeSavedCheckIns((night, answers) => void emitFactsFromSavedCheckIn(night, answers).catch(() => undefined));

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
