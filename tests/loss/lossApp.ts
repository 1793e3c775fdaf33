/** What the loss test does with the app and sees of it. */

export { joinFeatures, startApp } from "@/app/start";
export { backfillFromLegacyStores } from "@/features/mind/memory/facts/factBackfill";
export { queryUserFacts } from "@/features/mind/memory/facts/ledgerState";
export { drainFactPersistence } from "@/features/mind/memory/facts/userFactLedger";
export {
  addMemory,
  deleteMemory,
  setMemoryAiEligible,
  updateMemoryText,
} from "@/features/mind/memory/memoryOperations";
export { loadMemoryStore } from "@/features/mind/memory/memoryStore";
export { addUserDevice, getUserDevices, removeUserDevice } from "@/features/nights/devices/userDevices";
export { ingestManualSleepRecord, ingestRingSleepSummary } from "@/features/nights/sleep/ingest/nights";
export { upsertSubjectiveCheckIn } from "@/features/nights/sleep/morningCheckIn";
export { areSleepNightsSaved, getSleepNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
export { loadVoicePrefs, saveVoicePrefs } from "@/features/sound/voice/voicePrefs";
export { appendChatMessages, loadChatMessages } from "@/features/talk/chat/model/chatStore";
export { logoutAccount } from "@/features/user/account/accountOperations";
export { loginWithPhoneSms, requestLoginSmsCode } from "@/features/user/account/loginActions";
export { getApiSubjectType } from "@/features/user/account/session";
export { isPrivacyConsentSaved, loadPrivacyConsent, updatePrivacyConsent } from "@/features/user/consent/consentStore";
export { getEnergyAccount } from "@/features/user/energy/energyStore";
export { createEmptyPersona } from "@/features/user/profile/personaOptions";
export { loadSleepPersona, saveSleepPersona } from "@/features/user/profile/personaStore";
export { loadUserProfile, saveUserProfile } from "@/features/user/profile/profileStore";
export { bootstrapSync, scheduleSyncPush } from "@/features/user/sync/syncService";
