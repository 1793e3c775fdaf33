/** What the loss test does with the app and sees of it. */

export { phone } from "@simulator/phone";
export { joinFeatures, startApp } from "@/app/start";
export { registeredStores } from "@/core/storeRegistry";
export { buildInterpretFallback } from "@/features/mind/ai/dreamInterpret";
export { keepDiaryNights } from "@/features/mind/cbti/store/diaryNights";
export { saveCbtiDiary } from "@/features/mind/cbti/store/outbox";
export { joinCbti, loadCbtiState, refreshCbti } from "@/features/mind/cbti/store/planStore";
export { addWorry, loadWorries } from "@/features/mind/cbti/store/worries";
export { dreamBottles, throwBottle } from "@/features/mind/dreams/diary/bottles";
export { addDreamEntry, dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
export {
  changeInterpretSession,
  dreamInterprets,
  saveInterpretSession,
} from "@/features/mind/dreams/interpret/interpretStore";
export { createStandinDispatch } from "@/features/mind/dreams/proxy/dispatch";
export { generateAndRevealReport } from "@/features/mind/dreams/proxy/reveal";
export {
  changeReport,
  loadDreamStandin,
  standinMissions,
  standinProfile,
  standinReports,
} from "@/features/mind/dreams/proxy/standinStore";
export { buildHomeAdviceDetail } from "@/features/mind/insights/advice/adviceDetail";
export {
  loadSleepExperimentHistory,
  recordExperimentResponse,
  startExperimentFromHomeAdvice,
} from "@/features/mind/insights/experiments/experimentStore";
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
export {
  completeNightActAndGainSeed,
  inventoryEntries,
  loadSeedInventory,
  nightActs,
  seedInventory,
} from "@/features/mind/seeds/bag";
export { payEarnings } from "@/features/mind/seeds/earnings";
export { addUserDevice, getUserDevices, removeUserDevice } from "@/features/nights/devices/userDevices";
export { isOfAge } from "@/features/nights/health/age";
export { getEcgHistory, getEcgSummariesForSync, persistEcgSession } from "@/features/nights/health/ecgStore";
export {
  getMeasureHistory,
  getMeasureSummariesForSync,
  persistMeasureSession,
} from "@/features/nights/health/measureStore";
export { ingestManualSleepRecord, ingestRingSleepSummary } from "@/features/nights/sleep/ingest/nights";
export { upsertSubjectiveCheckIn } from "@/features/nights/sleep/morningCheckIn";
export { areSleepNightsSaved, getSleepNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
export { resynthesizeObservationNights } from "@/features/nights/sleep/nightSynthesizer";
export { dreamWords, write } from "@/features/pages/discover/bottles/dreamWords";
export { bottleEchoes, registerThrownBottle } from "@/features/pages/discover/bottles/echoStore";
export { drafts, startDraft } from "@/features/pages/discover/feed/publish/drafts";
export { completeNightSchoolSession } from "@/features/pages/nightSchool/completion";
export { plantFromInventory } from "@/features/play/garden/store/deeds";
export { dreamGarden } from "@/features/play/garden/store/dreamGarden";
export { loadNightLabState, saveExperiment } from "@/features/play/nightSchool/lab/store";
export { loadNightSchoolState } from "@/features/play/nightSchool/store/state";
export { saveDiagnosisCard } from "@/features/play/nightSchool/trend/cards";
export { loadPetInviteSpeakRecord, trySpeakPetInvite } from "@/features/play/pet/invites/speakRecord";
export { hasEverPeeked, loadPeekDailyRecord, recordPeekEvent } from "@/features/play/pet/presence/peekRecord";
export { loadPressureSmashCounts, recordPressureMonsterSmash } from "@/features/play/pressure/smashRecord";
export { chapter7Session, saveChapter7Session } from "@/features/play/ritual/tonight/session";
export { addToCart, calcOrderTotals, getCartItems, resolveCartProducts } from "@/features/play/shop/cart";
export { pay, settlePayment } from "@/features/play/shop/pay";
export { fetchShopProducts } from "@/features/play/shop/shopClient";
export { loadShopStore } from "@/features/play/shop/shopState";
export { loadPublishedNights, markNightPublishedOnDiscover } from "@/features/play/social/nights/publishedNights";
export {
  joinSleepSquad,
  loadSleepSquadState,
  recordSquadUserCheckIn,
  sleepSquad,
} from "@/features/play/social/squad/squadStore";
export { claimTask } from "@/features/play/tasks/taskClaims";
export { submitTaskEvidence } from "@/features/play/tasks/taskEvidence";
export { keepClip, loadSleepAudioClips, saveClips } from "@/features/sound/sleepMonitor/clipStore";
export { describeNight } from "@/features/sound/sleepMonitor/measuredNight";
export { isNightSaved, nightRecords } from "@/features/sound/sleepMonitor/nightRecords";
export {
  recoverNight,
  startSleepMonitoring,
  stopSleepMonitoring,
} from "@/features/sound/sleepMonitor/phoneMonitor";
export { loadCustomRecipes, saveCustomRecipe } from "@/features/sound/sound/mixRecipes";
export { loadVoicePrefs, saveVoicePrefs } from "@/features/sound/voice/voicePrefs";
export { loadBedtimeStory, upsertStoryEpisode } from "@/features/talk/bedtimeStory/store";
export { appendChatMessages, loadChatMessages } from "@/features/talk/chat/model/chatStore";
export { logoutAccount } from "@/features/user/account/accountOperations";
export { loginWithPhoneSms, requestLoginSmsCode } from "@/features/user/account/loginActions";
export { ensureApiSession, getApiSubjectId, getApiSubjectType } from "@/features/user/account/session";
export { isPrivacyConsentSaved, loadPrivacyConsent, updatePrivacyConsent } from "@/features/user/consent/consentStore";
export { sendClaims } from "@/features/user/energy/claims";
export { earnEnergy } from "@/features/user/energy/energyAccount";
export { getEnergyAccount } from "@/features/user/energy/energyStore";
export { inboxItemFromNotification, ingestInboxItem, loadInbox } from "@/features/user/notifications/inbox";
export {
  areNotificationPrefsSaved,
  loadNotificationPrefs,
  updateNotificationPrefs,
} from "@/features/user/notifications/prefs";
export { createEmptyPersona } from "@/features/user/profile/personaOptions";
export { loadSleepPersona, saveSleepPersona } from "@/features/user/profile/personaStore";
export { loadUserProfile, saveUserProfile } from "@/features/user/profile/profileStore";
export { bootstrapSync, scheduleSyncPush } from "@/features/user/sync/syncService";
