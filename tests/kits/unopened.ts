/**
 * Two registers of exports that may stay although no code of the app asks for them: a settled one
 * sorted by reason, and a passing one for what is under construction. Both go by file path, with
 * the names in one string, parted by single spaces, so a reader has to split them. A file may
 * stand in both registers, as `src/ui/theme.ts` does, and its names are then the sum of the two.
 * The two expressions are anchored at the start alone, so they match a path with a name behind it
 * as well. Use by a test doesn't count: `lossApp.ts` takes `addUserDevice`, which is listed here
 * all the same.
 */
type Names = Readonly<Record<string, string>>;

/** Whole, though nothing in the app asks for it: by file, under the reason why it may stay. */
export const UNOPENED: Readonly<Record<string, Names>> = {
  "Texts that the server could write: the pages show those made by rules.": {
    "src/features/mind/ai/adviceWording.ts":
      "generateAdviceFromInsight generateAdviceFromReasoning tieBreakAdviceLevers",
    "src/features/mind/ai/aiClient.ts": "postAiChatWithTools postAiCompanionSemanticPlan postAiDreamImage",
    "src/features/mind/ai/creativeTexts.ts": "generateBedtimeStory generateMeditation",
    "src/features/mind/ai/dreamInterpret.ts": "interpretDream",
    "src/features/mind/ai/dreamProxy.ts": "generateDreamStandin",
    "src/features/mind/ai/homeDaily.ts": "generateHomeDailyBundle generateHomeDailyInsight",
    "src/features/mind/ai/nightTexts.ts": "generateSleepNarrative",
    "src/features/mind/ai/reportInsight.ts": "generateReportAiAnalysis",
    "src/features/mind/velmo/content/bedtimeTexts.ts":
      "bedtimeStoryOutputs dreamInterpretOutputs dreamStandinOutputs meditationScripts",
    "src/features/mind/velmo/content/sharedLists.ts": "getLastNightRecord",
    "src/features/nights/sleepCharts/stageTrends.ts": "formatTrendsForAi",
    "src/features/talk/chat/routing/replyChecks.ts": "CONSULT_RETRY_NUDGE resolveConsultReply",
    "src/features/talk/chat/routing/semanticPlan.ts": "resolveCompanionSemanticPlan",
  },
  "Asked for by the test of the features' order.": { "src/app/features.ts": "FEATURE_ORDER" },
  "A line for a restless moment.": {
    "src/features/sound/guardian/SleepInterventionOverlay.tsx": "SleepInterventionOverlay",
    "src/features/sound/guardian/engine.ts":
      "aiEvaluateEvent getInterventionSummaryForMorning getTonightsInterventions logIntervention resetConfig",
  },
  "For developers: what was kept, what fails, another hour, a pillow that isn't there.": {
    "src/features/mind/cbti/store/outbox.ts":
      "discardCbtiOutboxFailure flushCbtiOutbox listCbtiOutboxFailures pendingOutboxCount retryCbtiOutboxFailure",
    "src/features/mind/memory/facts/factKeys.ts": "listRegisteredFactKeys",
    "src/features/mind/velmo/persona/circadian.ts": "getDebugHour setDebugHour",
    "src/features/sound/bridge/pillowSimulation.ts": "simulatePillowScenario",
    "src/features/sound/guardian/InterventionTestPanel.tsx": "InterventionTestPanel",
    "src/features/sound/sound/soundCache.ts": "clearSoundCache isSoundCached",
    "src/features/talk/cbti/nightChat/keywords.ts": "setNightChatKeywordTable",
    "src/features/talk/consult/analytics.ts": "readConsultAnalytics summarizeConsultAnalytics",
    "src/features/user/planMode/planMode.ts": "setPlanModeForTests",
  },
  "What devices understand beyond that: an iPhone's own way to the radar, more of the necklace's commands.": {
    "src/features/nights/beds/qel/liveness.ts": "shouldProvisionQelLink",
    "src/features/nights/deviceCore/contract/vitals.ts": "overlaySessionVitals",
    "src/features/nights/deviceCore/store/deviceView.ts": "getActiveDeviceBattery isBleConnected",
    "src/features/nights/deviceCore/store/morningSync.ts": "markMorningSleepSyncDone shouldRunMorningSleepSync",
    "src/features/nights/radar/ble/directLink.ts": "createRadarIosBleBridge",
    "src/features/nights/wearables/coolwear/ble/requests.ts":
      "rebootDevice requestSteps sendAck setAutoMeasureSwitch shutdownDevice syncTime syncUserInfo",
    "src/features/nights/wearables/coolwear/names.ts": "isCoolWearK6BandName",
  },
  "The account and the shop by ways that no screen takes.": {
    "src/features/play/shop/addresses.ts": "getDefaultAddress",
    "src/features/play/shop/cart.ts":
      "clearCart createOrder getCartCount getCartItems getOrders removeOrderedItemsFromCart resolveCartProducts",
    "src/features/user/account/login.ts": "loginApi",
    "src/features/user/account/pushRegistration.ts": "storePushToken unregisterPushDevice",
    "src/features/user/energy/energyClient.ts": "apiPurchaseProduct",
    "src/features/user/legal/legalConstants.ts": "USER_AGREEMENT_URL",
  },
  "Drawings of which the app shows another form.": {
    "src/features/pages/sound/soundArt.ts": "DEFAULT_HERO_ART missingSceneArtIds",
    "src/features/talk/companion/tools/RadialToolPanel.tsx": "RadialToolPanel",
    "src/features/talk/creativeTools/meditation/bodyScanPath.ts": "BODY_CURVE_PATH_D",
    "src/features/talk/creativeTools/meditation/bodySilhouette.ts": "BODY_SILHOUETTE_D",
    "src/features/talk/creativeTools/meditation/breathTimeline.ts": "breathCue",
    "src/platform/viewCapture.ts": "captureAndSharePortrait",
    "src/ui/character/VelmoCharacter.tsx": "VelmoCharacter",
    "src/ui/launchLayout.ts": "launchIconPngBoxSize launchIconSize",
    "src/ui/mediaUrl.ts": "resolveMediaUrls",
    "src/ui/theme.ts": "AvatarGradients NavHeight",
  },
  "Beside their like, which are in use: a whole store can be read, changed, followed and forgotten.": {
    "src/features/mind/cbti/api/cbtiClient.ts": "fetchCbtiNightSummaries",
    "src/features/mind/memory/facts/attributionStore.ts": "deleteAttribution saveAttribution",
    "src/features/mind/memory/facts/emitUserFacts.ts": "emitUserFact",
    "src/features/mind/memory/facts/userFactLedger.ts": "archiveExpiredFacts drainFactPersistence upsertUserFact",
    "src/features/mind/seeds/atlas.ts": "subscribeSleepAtlas",
    "src/features/mind/seeds/bag.ts": "subscribeSeedInventory",
    "src/features/mind/seeds/events.ts": "listNightEventPool",
    "src/features/nights/devices/roles.ts": "formatRoleBadges",
    "src/features/nights/devices/userDevices.ts": "addUserDevice isDeviceRemovedByUser resetUserDevicesMemory",
    "src/features/nights/sleep/deviceRingSleep.ts": "getLatestDeviceSleepNight",
    "src/features/nights/sleep/displayNight.ts": "getLiveRingSleepNight",
    "src/features/nights/sleep/homeNight.ts": "formatAdviceEvidence",
    "src/features/nights/sleep/ingest/nights.ts": "ingestPhoneSleepSession",
    "src/features/nights/sleep/morningCheckIn.ts": "isSubjectiveNight",
    "src/features/nights/sleep/nightDate.ts": "formatLegacyRecordDate",
    "src/features/nights/sleep/observationStore.ts": "getObservationsSync",
    "src/features/nights/sleep/ringSleepDate.ts": "sleepStageSum",
    "src/features/nights/sleep/sleepRecords.ts":
      "getLastNightRecordFromNights getRecentRecordsFromNights recordToMinimalNight",
    "src/features/nights/sleepWording/format.ts": "formatSleepTotalMinutes",
    "src/features/pages/home/homeSurface.ts": "emitOpenHomeSurface",
    "src/features/play/tasks/evidenceGuard.ts": "getTrustPenaltyMultiplier",
    "src/features/play/tasks/taskRecommender.ts": "getRecommendationHint",
    "src/features/play/tasks/taskWitness.ts": "getTaskWitnesses",
    "src/features/sound/sound/mixRecipes.ts": "deleteCustomRecipe loadCustomRecipes saveCustomRecipe",
    "src/features/sound/sound/sleepMediaFocus.ts": "subscribeSleepMediaFocus",
    "src/features/sound/sound/soundScenes.ts": "getNoiseSource resolveNoiseAsset",
    "src/features/sound/voice/voiceConsent.ts": "completeVoiceConsentPrompt",
    "src/features/sound/voice/voicePrefs.ts": "VOICE_PROFILE_PROMPT_VERSION",
    "src/features/talk/chat/routing/styleModeStore.ts": "getLastResolvedAutoStyleSync subscribeLastResolvedAutoStyle",
    "src/features/talk/companion/tools/quickToolPins.ts": "loadPinnedQuickTools",
    "src/features/talk/consult/continuation.ts": "shouldParkAndRestart",
    "src/features/talk/creativeTools/toolTiers.ts": "getPhaseQuickTools",
    "src/features/talk/intents/companionIntent.ts":
      "openBedtimeStoryIntent openInterpretIntent openSleepWeatherIntent openStandinIntent peekCompanionIntent",
    "src/features/talk/intents/discoverIntent.ts": "peekDiscoverIntent",
    "src/features/user/notifications/inbox.ts": "resetInboxMemory subscribeInbox",
    "src/features/user/notifications/prefs.ts": "saveNotificationPrefs",
    "src/features/user/planMode/planCalendar.ts": "isRelapseSignal isSettlementDay",
    "src/features/user/planMode/planRules.ts": "sameSettlement",
    "src/features/user/planMode/planText.ts": "PLAN_NAP_TITLE",
    "src/features/user/profile/personaOptions.ts": "getPersonaSummary",
    "src/features/user/profile/personaStore.ts": "drainSleepPersonaPersistence",
    "src/features/user/profile/profileStore.ts": "drainProfilePersistence subscribeUserProfile",
    "src/ui/Toast.tsx": "useToast",
    "src/ui/reading/readingStore.ts": "getReadingPreferences subscribeReadingPreferences",
  },
};

/** One drawing a name, whichever of them the screens show today. */
export const WHOLE_SETS = /^src\/ui\/icons\/named\.ts/;

/** Being built at this moment: these places, and what they are about to use. Goes as soon as they stand. */
export const BEING_BUILT =
  /^src\/features\/(play\/(social|garden|ritual|nightSchool|pet)|pages\/(discover|nightSchool)|mind\/dreams)\//;

/**
 * The second half of what is under construction: names in files that `BEING_BUILT` does not match,
 * so the expression alone would not cover them. The paths lead straight to the names, without a
 * reason above them as in `UNOPENED`. Six files stand in both lists with different names; for
 * `bag.ts` it is `subscribeSeedInventory` there and `getInventoryTotalSync seedInventory` here, so
 * moving a name means taking it out of one string and adding it to the other. `copyText` is listed
 * twice because `findUnused` judges each file by its own path, and the web form of the clipboard
 * is a file of its own.
 */
export const SOON_OPENED: Names = {
  "src/features/mind/ai/nightTexts.ts": "generateNightSchoolEpisode",
  "src/features/mind/memory/messageCounter.ts": "getCompanionMessageCount isCompanionBadgeUnlocked",
  "src/features/mind/notices/discoverNotices.ts": "notifyBottleEcho parseDiscoverNotificationAction",
  "src/features/mind/seeds/atlas.ts": "atlasEntries",
  "src/features/mind/seeds/bag.ts": "getInventoryTotalSync seedInventory",
  "src/features/mind/velmo/persona/expressions.ts": "petStateToExpression",
  "src/features/mind/velmo/persona/forcedWake.ts": "canOfferForcedWake",
  "src/features/mind/velmo/persona/petConfig.ts": "msUntilNextPeekSlot pickPeekCorner randomPeekDelayMs",
  "src/features/mind/velmo/persona/petReactions.ts": "getPetReaction resolveTapBehavior shouldAllowPeek",
  "src/features/sound/voice/presynthesis.ts": "warmupSpeechCache",
  "src/features/talk/chat/text/drowsy.ts": "wrapDrowsyReply",
  "src/features/talk/creativeTools/quickChips.ts": "getContextualQuickChips",
  "src/features/talk/intents/discoverIntent.ts": "emitDiscoverIntent subscribeDiscoverIntent",
  "src/features/talk/intents/shareDrafts.ts": "buildLastNightStoryIntent buildMomentsDraft buildSleepReportShareIntent",
  "src/features/user/notifications/inbox.ts": "loadInbox",
  "src/platform/clipboard.ts": "copyText",
  "src/platform/clipboard.web.ts": "copyText",
  "src/ui/FeedSkeleton.tsx": "FeedSkeleton",
  "src/ui/WeChatShareSheet.tsx": "WeChatShareSheet",
  "src/ui/theme.ts": "CoverGradients",
};
